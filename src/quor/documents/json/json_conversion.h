#pragma once

#include <optional>

#include "quor/documents/json/JsonDocument.h"

// The deep conversion of runtime values. JSON containers are shared, and other containers are rebuilt. One value that
// cannot be converted, at any depth, fails the whole; so do a cycle and too deep a nesting.

namespace quor::internal {

/// Every integer becomes the nearest Float, and a map whose keys cannot be an object's becomes an array of pairs.
std::optional<JsonValue> json_value_try_from(Any const& value);

/// The same for a single item that is stored in a JSON container or looked for there. Refuses an integer beyond ±2^53,
/// which would become another number.
std::optional<JsonValue> json_item_from(Any const& value);

/// The innermost part of `value` that stops its conversion.
Any unconvertible_part_of(Any const& value);

// These two give None when the conversion fails, or an Error when the iteration of `source` itself does.
Result<Option<JsonArray>> json_array_from(I_Iterable_Generic const& source);
Result<Option<JsonObject>> json_object_from(I_Map_Generic const& source);

/// What a `tryFrom` answers for a T, or for an empty handle.
template <class T>
Result<Option<T>> converted_or_none(Any value) noexcept {
    return {unchecked, std::move(value)};
}

/// The container in a JSON text if it is a T, else None; or the Error of `JsonDocument::fromString`.
template <class T>
Result<Option<T>> container_in_text(String const& text) {
    Result<JsonDocument> const document = JsonDocument::fromString(text);
    if (document.isError()) return document.error();
    return converted_or_none<T>(T::cast(document.unwrap().container()));
}

/// A deep copy of the document's container if it is a T, else None.
template <class T>
Result<Option<T>> container_copied_from(JsonDocument const& document) {
    T const container = T::cast(document.container());
    return converted_or_none<T>(container ? container.clone() : container);
}

}  // namespace quor::internal
