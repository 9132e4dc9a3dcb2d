#pragma once

#include <cstdint>

#include "quor/documents/json/JsonArray.h"
#include "quor/documents/json/JsonObject.h"

namespace quor {

/// The top-level array or object of a JSON text. The document shares it with whoever else holds it.
class JsonDocument : public internal::handle<JsonDocument, I_Cloneable> {
public:
    using handle::handle;

    explicit JsonDocument(JsonArray array);
    explicit JsonDocument(JsonObject object);

    /// A scalar at the top level gives `Error::internal()`.
    static Result<JsonDocument> fromString(String const& text) noexcept;

    /// A document of a JSON text, of a copy of a JSON container, or of a converted map or iterable; else None.
    static Result<Option<JsonDocument>> tryFrom(Any const& value) noexcept;

    Option<JsonArray> array() const;
    Option<JsonObject> object() const;
    /// Whichever of the two the document holds; None for one that was never initialised.
    JsonValue container() const;

    // These three throw for a tree that contains itself or is nested too deeply.

    /// `options` are `JsonFormat` bits.
    String toString(uint32_t options = 0) const;
    /// Both copy the whole tree.
    JsonDocument clone() const;
    JsonDocument deepClone() const;

    static inline constinit meta_field_fixed<Option<JsonArray>, 0> const $_array{"_array"};
    static inline constinit meta_field_fixed<Option<JsonObject>, 1> const $_object{"_object"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::JsonDocument};
    static internal::native_class definition;
};

}  // namespace quor
