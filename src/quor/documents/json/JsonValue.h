#pragma once

#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/ranged_integers.h"
#include "quor/core/error/Error.h"

namespace quor {

class JsonArray;
class JsonObject;

/// A node of a JSON tree. Null is None, and every number is a Float.
class JsonValue : public Union<None, Boolean, Float, JsonArray, JsonObject, String> {
public:
    using Union::Union;

    JsonValue() noexcept = default;

    /// Throws an Error for an integer beyond ±2^53, which a Float could change.
    template <internal::native_integer T>
    JsonValue(T number) : Union(exactly(static_cast<internal::number_of<T>>(number))) {}

    /// The first value in the text, which may be a scalar.
    static Result<JsonValue> fromString(String const& text) noexcept;

    /// The value if it is a JSON value or a JsonDocument, and the Float of an integer within ±2^53. An empty handle
    /// for anything else; null is the None object.
    static JsonValue cast(Any const& value);
    static bool accept(Any const& value, Any& out);

    static Type const& getType();

private:
    static Float exactly(Integer const& number);
};

}  // namespace quor
