#include "kestrimor_bindings/values/ValueCompound.h"

#include <limits>

#include "QMX/publ/Values/Containers/Value_Compound.h"
#include "kestrimor_bindings/frame/sequences.h"
#include "kestrimor_bindings/values/examples.h"
#include "kestrimor_bindings/values/xException.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Value_Ptr;
using qmx::I_ValueCompound;

/// The engine counts a compound's members in 16 bits.
constexpr unsigned kMaxMembers = std::numeric_limits<unsigned short>::max();

I_Value_Ptr create_compound(std::span<Any const> items) {
    if (items.size() > kMaxMembers) throw Error("Too many items: {}."_string.arg(items.size()));
    auto const values = qmx::make_smart<qmx::ArrayOfValues>();
    for (Any const& item : items) {
        check_moment(item);
        I_Value_Ptr const value = to_engine_item(item);
        if (!value) throw invalid_argument(item);
        values->AddItem(value);
    }
    turn const at_items = take_turn<qmx::I_Value>();
    return qmx::MakeFilledCompound(values);
}

I_Value_Ptr value_side(qmx::smart_ptr<I_ValueCompound> const& compound) {
    I_Value_Ptr const value = qmx::query<qmx::I_Value>(compound);
    return value ? value : create_compound({});
}

I_Value_Ptr member_at(I_ValueCompound& compound, script_index const& index) {
    if (!index || index.position() > kMaxMembers) return nullptr;
    return compound.get_SubValue(static_cast<unsigned short>(index.position()));
}

struct ValueCompound_Impl {
    static Any create_instance_items(I_Iterable<Any> const& items) { return ValueCompound(items); }
    static quor::String display(ValueCompound const& self) { return display_items(self, u'(', u')'); }
    static Option<ValueCompound> tryFrom(Any const& value, Option<Class_Generic> const&) {
        return ValueCompound::tryFrom(value);
    }
};

void define_class(internal::class_builder& c) {
    using Sequence = I_Sequence<Any>;
    c.parent_module(kModule).extends<Value, Sequence>().doc(
        "Interface that defines specific API to work with a compound value.");
    with_examples(c, "const ValueCompound v({1, true, u\"ABC\"_string);",
                  "a = kestrimor.ValueCompound(['ABC', 2, true])", "a");
    delete_scalar_methods(c);

    c.method<&ValueCompound_Impl::display>(Any::$__display__).overrides<Value>();
    with_examples(c.method<&ValueCompound_Impl::create_instance_items>(Any::$__init__, "items"),
                  "const ValueCompound v({1, true});", "kestrimor.ValueCompound([1, true])")
        .overrides<Value>()
        .independent()
        .doc("Constructs new compound value from items.");
    with_examples(c.method<&ValueCompound_Impl::tryFrom>(Any::$__tryFrom__),
                  "const auto a = ValueCompound::tryFrom(List<Any>({1, 2}));",
                  "kestrimor.ValueCompound.tryFrom([1, 2])")
        .overrides<Value>()
        .independent()
        .defaults(None());

    with_examples(c.method<&ValueCompound::at>("at").overrides<Sequence>(),
                  "const ValueCompound v({1, true});\nv.at(0);", "a = kestrimor.ValueCompound([1, true])", "a[0]");
    with_examples(c.method<&ValueCompound::atOr>("atOr").overrides<Sequence>(),
                  "const ValueCompound v({1, true})\nva.atOr(3, 123);", "a = kestrimor.ValueCompound([1, true])",
                  "a.atOr(2, 'ABC')");
    with_examples(c.property<&ValueCompound::length>("__len__").overrides<Sequence>(),
                  "const ValueCompound v({1, 2, 3});\nva.setLength(2);\nva.length();",
                  "a = kestrimor.ValueCompound(['ABC', 'DEF'])", "a.length");
}

internal::class_registration const registration(ValueCompound::definition);

}  // namespace

constinit internal::native_class ValueCompound::definition{kCast, {.name = "ValueCompound", .define = define_class}};

ValueCompound::ValueCompound(I_Iterable<Any> const& items)
    : handle(internal::unchecked,
             Value(throwing_errors([&] { return create_compound(items.collect().unwrap().copyItems()); }))) {}

ValueCompound::ValueCompound(qmx::smart_ptr<I_ValueCompound> const& compound)
    : handle(internal::unchecked, Value(value_side(compound))) {}

Option<ValueCompound> ValueCompound::tryFrom(Any const& value) {
    if (ValueCompound compound = cast(value)) return compound;
    if (auto const boxed = unbox_engine_value(value)) {
        if (auto* const compound = qmx::query<I_ValueCompound>(*boxed)) return ValueCompound(qmx::smart_ptr(compound));
    } else if (auto const items = I_Iterable<Any>::cast(value)) {
        return ValueCompound(items);
    }
    return {};
}

qmx::smart_ptr<I_ValueCompound> ValueCompound::getValueCompoundPtr() const {
    return non_null<I_ValueCompound>(qmx::query<I_ValueCompound>(pointer()));
}

Result<Any> ValueCompound::at(int64_t index) const {
    return with_engine_text([&]() -> Result<Any> {
        auto const compound = getValueCompoundPtr();
        script_index const wanted(index, compound->get_SubValueCount());
        I_Value_Ptr const member = member_at(*compound, wanted);
        return member ? Value::toScriptValue(member) : wanted.outOfRange(*this, "at");
    });
}

Any ValueCompound::atOr(int64_t index, Any const& def) const noexcept {
    return result_or(def, [&] {
        auto const compound = getValueCompoundPtr();
        I_Value_Ptr const member = member_at(*compound, {index, compound->get_SubValueCount()});
        return member ? Value::toScriptValue(member) : def;
    });
}

}  // namespace quor::kestrimor
