#include "kestrimor_bindings/values/to_script.h"

#include <algorithm>

#include "QMX/publ/Values/Containers/I_ValueCompound.h"
#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/Texts/TextViews.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/documents/json/JsonDocument.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Value;
using Category = qmx::VALUE_CATEGORY;

Any from_text(I_Value const& value, turn& at_value) {
    String text = String::fromEngineText(qmx::WideText(value).view());
    if (value.get_Type() != qmx::kTypeJSON) return text;

    at_value = {};  // A text that is no JSON gives an Error.
    JsonDocument const document = JsonDocument::cast(internal::unless_out_of_memory(JsonDocument::fromString(text)));
    if (!document) return text;
    return document.array() ? Any(document.array()) : Any(document.object());
}

/// A constant that belongs to no particular enumeration.
Any from_enumerator(I_Value const& value) {
    String const name = value.get_String();
    return internal::make_object<internal::object_value_enum_value>(&I_Enum::definition.object(), value.get_LLong(),
                                                                    name, name);
}

/// None when every member is NULL. `get_IsNull` of a compound is true as soon as one member is.
Any from_compound(qmx::I_ValueCompound const* compound) {
    List<Any> const items;
    bool holds_datum = false;
    if (auto const members = compound ? compound->get_SubValues() : nullptr) {
        for (qmx::I_Value_Ptr const& member : *members) {
            Any const item = Value::toScriptValue(member);
            holds_datum = holds_datum || item;
            items.appendUnsafe(item);
        }
    }
    return holds_datum || items.isEmpty() ? Tuple_Generic::make(items) : Any();
}

}  // namespace

Any to_script_value(I_Value* value, turn at_value) {
    if (!value) return {};

    Category const category = value->get_Category();
    if (category == Category::Compound) {
        at_value = {};  // Each member has its own.
        return from_compound(qmx::query<qmx::I_ValueCompound>(value));
    }
    if (value->get_IsNull()) return {};

    switch (category) {
        case Category::Undefined: return {};
        case Category::Integer: return value->get_LLong();
        case Category::UInteger:
            return value->get_Type() == qmx::kTypeBoolean ? Any(value->get_Boolean()) : Any(value->get_ULLong());
        case Category::Real:
        case Category::Money: return value->get_Double();
        case Category::String: return from_text(*value, at_value);
        case Category::Binary: return bytes_of(*value);
        case Category::Enum: return from_enumerator(*value);
        case Category::Date:
            if (auto const* date = qmx::query<qmx::I_ValueDate>(value)) return date_of(*date);
            break;
        case Category::Time:
            if (auto const* time = qmx::query<qmx::I_ValueTime>(value)) return time_of(*time);
            break;
        case Category::DateTime:
            if (auto const* both = qmx::query<qmx::I_ValueDateTime>(value))
                return DateTime(date_of(*both), time_of(*both));
            break;
        case Category::Variant:
            if (auto const* variant = qmx::query<qmx::I_ValueVariant>(value))
                return to_script_value(variant->get_VariantValue().get());
            break;
        default: break;
    }
    return Value(qmx::I_Value_Ptr(value));
}

ByteArray bytes_of(I_Value const& value, int limit) {
    char const* const begin = value.begin();
    if (!begin) return {};
    int64_t const size = value.end() - begin;
    return {reinterpret_cast<unsigned char const*>(begin), limit < 0 ? size : std::min<int64_t>(size, limit)};
}

}  // namespace quor::kestrimor
