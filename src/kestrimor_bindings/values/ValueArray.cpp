#include "kestrimor_bindings/values/ValueArray.h"

#include <algorithm>
#include <limits>

#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "kestrimor_bindings/frame/sequences.h"
#include "kestrimor_bindings/values/examples.h"
#include "kestrimor_bindings/values/to_script.h"
#include "kestrimor_bindings/values/xException.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Value_Ptr;
using qmx::I_ValueArray;

/// The first length that the engine refuses.
constexpr unsigned kTooLong = std::numeric_limits<unsigned>::max();

I_Value_Ptr create_array(qmx::VALUE_TYPE type, unsigned length) {
    I_Value_Ptr value = qmx::CreateValueArray(true);
    value->put_IsNull(false);
    auto* const array = qmx::query<I_ValueArray>(value);
    array->put_ItemsType(type);
    if (length > 0) array->put_DimSize(length);
    return value;
}

I_Value_Ptr value_side(qmx::smart_ptr<I_ValueArray> const& array) {
    I_Value_Ptr const value = qmx::query<qmx::I_Value>(array);
    return value ? value : create_array(qmx::kTypeString, 0);
}

/// Adds all of the items or none.
void append_items(I_ValueArray& array, std::span<I_Value_Ptr const> items) {
    if (items.empty()) return;
    if (auto* const own = dynamic_cast<qmx::Value_Array_imp*>(&array)) return own->AppendValues(items);

    // A host may register an array class of its own.
    unsigned const length = array.get_DimSize();
    array.put_DimSize(static_cast<unsigned>(std::min<uint64_t>(length + items.size(), kTooLong)));
    try {
        unsigned position = length;
        for (I_Value_Ptr const& item : items) array.put_ValueAt(++position, item);
    } catch (...) {
        array.put_DimSize(length);
        throw;
    }
}

/// A copy of the item, or null when the array has no such item.
I_Value_Ptr item_at(I_ValueArray const& array, script_index const& index) {
    return index ? array.get_ValueAt(index.position()) : nullptr;
}

/// An array within an array is a copy, so it is frozen: a change of it would be lost.
Any lent(Any const& item) { return ValueArray::cast(item) ? freeze(item) : item; }

struct ValueArray_Impl {
    static Any create_instance_type_length(qmx::VALUE_TYPE type, unsigned length) { return ValueArray(type, length); }
    static quor::String display(ValueArray const& self) { return display_items(self, u'[', u']'); }
    static Option<ValueArray> tryFrom(Any const& value, Option<Class_Generic> const&) {
        return ValueArray::tryFrom(value);
    }
};

void define_class(internal::class_builder& c) {
    using Sequence = I_Sequence<Any>;
    using MutableSequence = I_MutableSequence<Any>;
    std::string const make = "a = kestrimor.ValueArray(kestrimor.VALUE_TYPE.String)";
    auto const after = [&](char const* statements) { return make + '\n' + statements; };

    c.parent_module(kModule).extends<Value, MutableSequence>().doc("Interface to Array value.");
    with_examples(c, "const ValueArray va(VALUE_TYPE::LLong);\nva.append(123);", after("a.extend(['ABC', 'DEF'])"),
                  "a");
    delete_scalar_methods(c);
    c.methods_delete<MutableSequence>({"appendAt", "pop", "removeAt", "removeOne"});

    c.method<&ValueArray_Impl::display>(Any::$__display__).overrides<Value>();
    with_examples(c.method<&ValueArray_Impl::create_instance_type_length>(Any::$__init__, "type, length"),
                  "const ValueArray va(VALUE_TYPE::LLong, 3);", "kestrimor.ValueArray(kestrimor.VALUE_TYPE.String, 3)")
        .overrides<Value>()
        .independent()
        .defaults(VALUE_TYPE(qmx::kTypeVariant), 0)
        .doc("Constructs new array value with specified items type and length.");
    with_examples(c.method<&ValueArray_Impl::tryFrom>(Any::$__tryFrom__),
                  "const auto a = ValueArray::tryFrom(List<Any>({1, 2}));", "kestrimor.ValueArray.tryFrom([1, 2])")
        .overrides<Value>()
        .independent()
        .defaults(None());

    with_examples(c.method<&ValueArray::at>("at").overrides<Sequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong)\nva.setLength(1);\nva.at(0);", after("a.append('ABC')"),
                  "a[0]");
    with_examples(c.method<&ValueArray::atOr>("atOr").overrides<Sequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.atOr(0, 123);", make, "a.atOr(0, 'ABC')");
    with_examples(c.method<&ValueArray::append>("append").overrides<MutableSequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.append(1);", after("a.append('ABC')"), "a");
    with_examples(c.method<&ValueArray::clear>("clear").overrides<MutableSequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.setLength(1)\nva.clear();",
                  after("a.append('ABC')\na.clear()"), "a.length");
    with_examples(c.method<&ValueArray::extend>("extend").overrides<MutableSequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.extend({1, 2, 3});", after("a.extend(['ABC', 'DEF'])"),
                  "a");
    with_examples(c.method<&ValueArray::set>("set").overrides<MutableSequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.setLength(1);\nva.set(0, 123);",
                  after("a.length = 1\na[0] = 'ABC'"), "a");

    with_examples(c.property<&ValueArray::length, &ValueArray::setLength>("__len__").overrides<Sequence>(),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.extend({1, 2, 3});\nva.setLength(2);\nva.length();",
                  after("a.extend(['ABC', 'DEF'])\na.length = 1"), "a.length");
    with_examples(c.property<&ValueArray::itemsType>("itemsType").doc("Type of array items."),
                  "const ValueArray va(VALUE_TYPE::LLong);\nva.itemsType();", make, "a.itemsType");
}

internal::class_registration const registration(ValueArray::definition);

}  // namespace

constinit internal::native_class ValueArray::definition{kCast, {.name = "ValueArray", .define = define_class}};

ValueArray::ValueArray(qmx::VALUE_TYPE type, unsigned length)
    : handle(internal::unchecked, Value(throwing_errors([&] { return create_array(type, length); }))) {}

ValueArray::ValueArray(qmx::smart_ptr<I_ValueArray> const& array)
    : handle(internal::unchecked, Value(value_side(array))) {}

Option<ValueArray> ValueArray::tryFrom(Any const& value) {
    if (ValueArray array = cast(value)) return array;
    if (auto const boxed = unbox_engine_value(value)) {
        if (auto* const array = qmx::query<I_ValueArray>(*boxed)) return ValueArray(array);
    } else if (auto const items = I_Sequence_Generic::cast(value)) {
        return internal::as_handle<ValueArray>(
            Value(throwing_errors([&] { return makeEngineArray(to_engine_items(items)); })));
    }
    return {};
}

I_Value_Ptr ValueArray::makeEngineArray(std::span<I_Value_Ptr const> items) {
    I_Value_Ptr value = create_array(qmx::kTypeVariant, 0);
    turn const at_items = take_turn<qmx::I_Value>();
    append_items(*qmx::query<I_ValueArray>(value), items);
    return value;
}

qmx::smart_ptr<I_ValueArray> ValueArray::getValueArrayPtr() const {
    return non_null<I_ValueArray>(qmx::query<I_ValueArray>(pointer()));
}

Result<Any> ValueArray::at(int64_t index) const {
    return with_engine_text([&]() -> Result<Any> {
        auto array = arrayInTurn();
        script_index const wanted(index, array->get_DimSize());
        I_Value_Ptr const item = item_at(*array, wanted);
        array.end();
        return item ? lent(to_script_value(item.get())) : wanted.outOfRange(*this, "at");
    });
}

Any ValueArray::atOr(int64_t index, Any const& def) const noexcept {
    return result_or(def, [&] {
        auto array = arrayInTurn();
        I_Value_Ptr const item = item_at(*array, {index, array->get_DimSize()});
        array.end();
        return item ? lent(to_script_value(item.get())) : def;
    });
}

Result<None> ValueArray::append(Any const& item) const {
    if (get()->is_frozen()) return Error::frozen();
    return with_engine_text([&]() -> Result<None> {
        I_Value_Ptr const value = to_engine_item(item);
        if (!value) return invalid_argument(item);
        append_items(*arrayInTurn(), {&value, 1});
        return None();
    });
}

Result<None> ValueArray::extend(I_Iterable<Any> const& items) const {
    if (get()->is_frozen()) return Error::frozen();
    return with_engine_text([&]() -> Result<None> {
        std::vector<I_Value_Ptr> values;
        try {
            values = to_engine_items(items);
        } catch (Error const& error) {
            return error;
        }
        append_items(*arrayInTurn(), values);
        return None();
    });
}

Result<None> ValueArray::set(int64_t index, Any const& item) const {
    if (get()->is_frozen()) return Error::frozen();
    return with_engine_text([&]() -> Result<None> {
        I_Value_Ptr const value = to_engine_item(item);
        if (!value) return Error("Unable to use the argument as value: {}."_string.arg(internal::quoted(item)));
        auto array = arrayInTurn();

        // A position beyond the length is the engine's to refuse.
        script_index const wanted(index, array->get_DimSize());
        if (wanted.value() < 0 || wanted.value() >= kTooLong) {
            array.end();
            return wanted.outOfRange(*this, "set");
        }
        array->put_ValueAt(wanted.position(), value);
        return None();
    });
}

Result<None> ValueArray::setLength(unsigned length) const {
    if (get()->is_frozen()) return Error::frozen();
    return with_engine_text([&]() -> Result<None> {
        arrayInTurn()->put_DimSize(length);
        return None();
    });
}

}  // namespace quor::kestrimor
