#pragma once

#include <bit>
#include <cstdint>

namespace qmx {

class String;
struct JsonMember;
struct JsonNode;

enum class JsonTag { kNumber = 0, kString = 1, kBoolean = 2, kArray = 3, kObject = 4, kNull = 15 };

/// A value read by `json_parse`, in one word: a double, or a NaN that carries a tag and a 47-bit payload. It borrows
/// from the parsed text and from the allocator. Each accessor is only for the tag it names.
class JsonValue {
public:
    /// Null.
    JsonValue() : JsonValue(JsonTag::kNull, uint64_t{0}) {}
    explicit JsonValue(double number) : mBits(std::bit_cast<uint64_t>(number)) {}
    explicit JsonValue(bool flag) : JsonValue(JsonTag::kBoolean, uint64_t{flag}) {}
    JsonValue(JsonTag tag, void const* address) : JsonValue(tag, reinterpret_cast<uintptr_t>(address)) {}

    JsonTag tag() const {
        if (static_cast<int64_t>(mBits) <= static_cast<int64_t>(kNaN)) return JsonTag::kNumber;
        return static_cast<JsonTag>(mBits >> kPayloadBits & 0xF);
    }

    double number() const { return std::bit_cast<double>(mBits); }
    bool boolean() const { return payload() != 0; }

    /// Zero-terminated UTF-8.
    char const* text() const { return reinterpret_cast<char const*>(payload()); }

    /// The first element of an array or member of an object; null when it is empty.
    JsonNode const* elements() const { return reinterpret_cast<JsonNode const*>(payload()); }
    JsonMember const* members() const { return reinterpret_cast<JsonMember const*>(payload()); }

private:
    static constexpr uint64_t kNaN = 0x7FF8'0000'0000'0000;
    static constexpr int kPayloadBits = 47;

    JsonValue(JsonTag tag, uint64_t payload) : mBits(kNaN | static_cast<uint64_t>(tag) << kPayloadBits | payload) {}

    uintptr_t payload() const { return mBits & ((uint64_t{1} << kPayloadBits) - 1); }

    uint64_t mBits;
};

struct JsonNode {
    JsonValue value;
    JsonNode* next;
};

struct JsonMember : JsonNode {
    char const* key;

    JsonMember const* NextMember() const { return static_cast<JsonMember const*>(next); }
};

/// Appends to `out` the text of every number, string and Boolean that `object` holds under `key`, whatever its case.
/// True when the last member of that name is one of those; false for a value that is no object.
bool GetSimpleValue(JsonValue const& object, String const& key, String& out);

}  // namespace qmx
