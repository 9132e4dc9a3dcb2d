#pragma once

#include "quor/builtins/enums/JsonFormat.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/error/access_errors.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/documents/conversion_hooks.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/json/json_conversion.h"
#include "quor/documents/json/json_print.h"

// What the definitions of the three JSON classes share.

namespace quor::internal {

/// The `from` of a constructor. It has the Type of `Declared`, but takes every map as it is: coercing one to the
/// declared key and value types would lose what the deep conversion keeps.
template <class Declared>
class json_source : public Any {
public:
    json_source(unchecked_t, Any value) noexcept : Any(std::move(value)) {}

    static Type const& getType() { return Declared::getType(); }
    static bool accept(Any const& value, Any& out) {
        return try_cast<I_Map_Generic>(value, out) || try_cast<Declared>(value, out);
    }
};

/// What `Self::tryFrom` makes of the argument of a constructor. Throws an Error that shows what it cannot convert.
template <class Self>
Self constructed_from(Any const& argument) {
    if (Option<Self> const converted = Self::tryFrom(argument).unwrap()) return converted.unwrap();
    throw error_unusable_argument(Self::getType(), Self::definition.name(), unconvertible_part_of(argument));
}

/// The `__compare__` of a `Container`, whose content `storage_of` gives. A document stands for its container.
template <class Container, auto storage_of>
Ordering compare_json_container(Container const& self, Any const& given) {
    JsonDocument const document = JsonDocument::cast(given);
    Container const other = Container::cast(document ? document.container() : given);
    if (other) return compare_objects(storage_of(self), storage_of(other));
    return Ordering(compare_identities(self, document ? Any() : given));
}

/// A `__display__` that takes no options.
template <class Self>
String display_json(Self const& self) {
    return self.toString();
}

/// The same as far as an Error's message quotes it.
inline String print_json_beginning(Any const& self, size_t limit) {
    JsonDocument const document = JsonDocument::cast(self);
    Any const printed = document ? Any(document.container()) : self;
    return is_none(printed) ? String() : json_print_value(printed, JsonFormat::NONE, limit);
}

/// The methods that turn a JSON value into another one and back, for its class to document.
struct json_conversions {
    method_builder& convert;
    method_builder& from;
    method_builder& parse;
    method_builder& print;
};

/// Declares them, and the constants that name the options of `toString`.
template <class Self, auto tryConvertTo = &convert_to_text<Self>>
json_conversions define_conversions(class_builder& c) {
    c.enums_expose(JsonFormat::getClass());
    return {
        .convert = c.method<tryConvertTo>(Any::$__tryConvertTo__),
        .from = c.method<&try_from_hook<Self>>(Any::$__tryFrom__).independent().defaults(None()),
        .parse = c.method<&Self::fromString>("fromString", "text").independent(),
        .print = c.method<&Self::toString>("toString", "self, options").defaults(JsonFormat(JsonFormat::NONE)),
    };
}

}  // namespace quor::internal
