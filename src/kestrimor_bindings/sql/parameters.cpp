#include "kestrimor_bindings/sql/parameters.h"

#include "kestrimor_bindings/values/to_engine.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/coerce.h"

namespace quor::kestrimor {
namespace {

/// Whether the number has a fraction and, as a double, the same text in SQL, which text columns store: that has at most
/// 15 digits, and an exponent for less than 0.0001.
bool is_short_fraction(String const& number) {
    std::u16string_view const text = number.view();
    size_t const point = text.find(u'.'), first = text.find_first_of(u"123456789");
    return point != text.npos && first <= point + 4 && text.size() - first - (first < point) <= 15;
}

/// The number that a decimal is in SQL; empty for one that is a text or an integer there, and for any other value.
Any to_number(Any const& value) {
    Decimal const decimal = Decimal::cast(value);
    return decimal && is_short_fraction(decimal.toString()) ? Any(decimal.toFloat()) : Any();
}

/// The same for a decimal in a list, which is copied then; empty where nothing changes.
Any with_numbers(Any const& value) {
    if (Any number = to_number(value)) return number;
    auto const* const sequence = internal::object_value_sequence::of(value);
    if (!sequence) return {};
    internal::recursion_guard const guard(internal::recursive_operation::conversion, sequence);
    if (guard.refused()) return {};
    bool has_changed = false;
    internal::value_vector items = sequence->copy_and_load_items();
    for (Any& item : items) {
        Any changed = with_numbers(item);
        if (!changed) continue;
        item = std::move(changed);
        has_changed = true;
    }
    return has_changed ? Any(List_Generic(items)) : Any();
}

qmx::I_Value_Ptr to_parameter(Any const& item) {
    if (Value const object = Value::cast(item)) return object.pointer();
    if (Any const number = to_number(item)) return to_engine_value(number);
    if (qmx::I_Value_Ptr value = to_engine_value(item)) return value;
    throw invalid_argument(item);
}

/// The tuple, or list of anything, that `items` is; else null. Its items can be taken without an iterator.
internal::object_value_sequence const* untyped_sequence(Any const& items) {
    auto const* list = items.object_if<internal::object_value_list>();
    if (list && list->elements_type().get() != Any::getType().get()) return nullptr;
    return internal::object_value_sequence::of(items);
}

}  // namespace

bool SqlValue::accept(Any const& value, Any& out) {
    if (internal::try_cast<Value>(value, out)) return true;
    Any const numbers = with_numbers(value);
    return numbers && internal::try_cast<Value>(coerce(numbers, Value::getType()), out);
}

qmx::smart_ptr<qmx::ArrayOfValues> to_parameters(I_Iterable_Generic const& items) {
    auto parameters = qmx::make_smart<qmx::ArrayOfValues>();
    if (auto const* sequence = untyped_sequence(items)) {
        for (Any const& item : sequence->copy_and_load_items()) {
            if (Error const error = Error::cast(item)) internal::throw_error(error);
            parameters->AddItem(to_parameter(item));
        }
    } else {
        // Its items would be the numbers of its characters.
        if (quor::String::cast(items).get() || ByteArray::cast(items).get()) throw invalid_argument(items);
        if (I_Map_Generic const map = I_Map_Generic::cast(items); map && !map.isEmpty().unwrap().isTrue())
            throw Error("Values go by position: give them in a list."_string);
        for (Any const& item : items) parameters->AddItem(to_parameter(item));
    }
    return parameters;
}

}  // namespace quor::kestrimor
