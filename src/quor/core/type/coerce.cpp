#include "quor/core/type/coerce.h"

#include <optional>

#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

// The classes' own failures are dropped: only the last word, that nothing worked, reaches the caller.

std::optional<Any> convert_by(Any const& part, Any const& value) {
    if (!part.is(object_kind::class_)) return std::nullopt;
    Any converted = as_handle<Class_Generic>(part).coerce(value);
    return is_error_result(converted) ? std::nullopt : std::optional(std::move(converted));
}

std::optional<Any> coerce_to_alternative(Any const& value, Type const& type, value_vector const& parts) {
    for (Any const& part : parts) {
        if (auto const* cls = part.object_if<object_value_class>(); cls && is_absence_class(*cls)) continue;
        if (auto converted = convert_by(part, value)) return converted;
    }
    if (String const text = String::cast(value); text && text.isEmpty() && type.matches(Any())) return Any();
    return std::nullopt;
}

std::optional<Any> try_coerce(Any const& value, Type const& type) {
    if (type.matches(value)) return value;
    if (auto const own = I_Callable_Generic::cast(type ? type.get()->dynamic_method(Any::$__tryFrom__) : Any())) {
        Any converted = unless_out_of_memory(own(value));
        return type.matches(converted) ? std::optional(std::move(converted)) : std::nullopt;
    }

    value_vector const parts = type_parts_unsafe(type);
    if (parts.size() == 1 || type.isUnion()) return coerce_to_alternative(value, type, parts);

    if (type.isIntersection()) {
        for (Any const& part : parts)
            if (auto converted = convert_by(part, value); converted && type.matches(*converted)) return converted;
    } else if (type.isDifference() && !parts.empty()) {
        recursion_guard const guard(recursive_operation::conversion, type.get(), value.get());
        if (guard.refused()) return std::nullopt;
        if (auto converted = try_coerce(value, type_single_unsafe(parts.front()));
            converted && type.matches(*converted))
            return converted;
    }
    return std::nullopt;
}

}  // namespace

Result<Any> coerce(Any const& value, Type const& type) {
    if (auto converted = try_coerce(value, type)) return *std::move(converted);
    return Error("Unable to coerce value '{}' to type '{}'."_string.arg(quoted(value), type));
}

}  // namespace quor
