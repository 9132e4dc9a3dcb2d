#pragma once

#include <cstdint>
#include <initializer_list>

#include "quor/builtins/collections/List.h"
#include "quor/documents/json/JsonValue.h"

namespace quor {

/// A list of JSON values. Nested arrays and objects are held by reference.
class JsonArray : public internal::handle<JsonArray, List<JsonValue>> {
public:
    using handle::handle;

    JsonArray();
    JsonArray(std::initializer_list<JsonValue> values);

    static Result<JsonArray> fromString(String const& text) noexcept;

    /// The array in a JSON text, a copy of a document's array, or a new array of an iterable's converted items.
    /// None when the value is none of these or an item cannot be converted.
    static Result<Option<JsonArray>> tryFrom(Any const& value) noexcept;

    // These three throw for an array that contains itself or is nested too deeply.

    /// `options` are `JsonFormat` bits.
    String toString(uint32_t options = 0) const;
    /// Both copy the whole tree.
    JsonArray clone() const;
    JsonArray deepClone() const;

    Result<None> swap(JsonArray const& other) const;

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::JsonArray};
    static internal::native_class definition;
};

}  // namespace quor
