#pragma once

#include <cstdint>
#include <initializer_list>
#include <utility>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/documents/json/JsonValue.h"

namespace quor {

/// A map from non-empty strings to JSON values, in no particular order. Its watchers hear of every change of a member.
class JsonObject : public internal::handle<JsonObject, I_MutableMap<String, JsonValue>, I_Cloneable> {
public:
    using handle::handle;

    JsonObject();
    /// Of two pairs with one key the first stays.
    JsonObject(std::initializer_list<std::pair<String, JsonValue>> pairs);

    static Result<JsonObject> fromString(String const& text) noexcept;

    /// A copy of a document's object, a new object of a map's converted values, or the object in a JSON text.
    /// None when the value is none of these, a key is no non-empty String or a value cannot be converted.
    static Result<Option<JsonObject>> tryFrom(Any const& value) noexcept;

    // These three throw for an object that contains itself or is nested too deeply.

    /// `options` are `JsonFormat` bits.
    String toString(uint32_t options = 0) const;
    // Each copies the whole tree.
    JsonObject clone() const;
    JsonObject copy() const { return clone(); }
    JsonObject deepClone() const;

    bool contains(String const& key) const;
    bool empty() const;
    bool isEmpty() const { return empty(); }
    uint64_t length() const;

    using Any::get;
    JsonValue get(String const& key, JsonValue const& def = {}) const;
    JsonValue operator[](String const& key) const { return get(key); }

    // Snapshots, both in one order.
    List<String> keys() const;
    List<JsonValue> values() const;

    Result<None> set(String const& key, JsonValue const& value) const;
    /// The value that was removed; nothing when there is no such key or the object is frozen.
    JsonValue remove(String const& key) const;
    Result<None> clear() const;
    Result<None> swap(JsonObject const& other) const;

    static inline constinit meta_field_fixed<HashMap<String, Any>, 0> const $_pairs{"_pairs"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::JsonObject};
    static internal::native_class definition;
};

}  // namespace quor
