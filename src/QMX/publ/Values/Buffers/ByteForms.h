#pragma once

#include <array>
#include <cstddef>
#include <cstring>
#include <optional>
#include <string_view>

#include "QMX/publ/Util_classes/Encodings/VarInt.h"
#include "QMX/publ/Values/I_Value.h"

// The pieces of which flat forms, index keys and the storage of variants and arrays are made.

namespace qmx {

/// The bytes of a value's datum.
inline std::string_view BytesOf(I_Value const& value) { return {value.begin(), value.end()}; }

inline std::string_view BytesOf(UStringView text) {
    return {reinterpret_cast<char const*>(text.data()), text.size() * sizeof(UChar)};
}

/// A 32-bit number in machine byte order, at any alignment.
inline unsigned int LoadULong(char const* data) {
    unsigned int number;
    std::memcpy(&number, data, sizeof number);
    return number;
}

/// Returns the position after the number.
inline char* StoreULong(unsigned int number, char* data) {
    std::memcpy(data, &number, sizeof number);
    return data + sizeof number;
}

/// The size of the length that precedes the bytes in the flat form of a value of variable size.
inline constexpr unsigned int kFlatLengthSize = 4;

/// The bytes that such a flat form holds.
inline std::string_view FlatFormBytes(char const* form) { return {form + kFlatLengthSize, LoadULong(form)}; }

/// Writes such a flat form.
void WriteFlatForm(std::string_view bytes, char* form);

/// The variable-length form of a number.
class VarIntBytes {
public:
    explicit VarIntBytes(unsigned int number);

    std::string_view view() const { return {reinterpret_cast<char const*>(mBytes.data()), mSize}; }

private:
    std::array<unsigned char, kMaxVarIntLength> mBytes{};
    std::size_t mSize;
};

/// The bytes that the index key of a binary value holds, after their number as a variable-length integer.
std::string_view BinaryKeyBytes(void const* key);

/// The bytes that the index key of a text value holds, after their number as one byte.
inline std::string_view TextKeyBytes(void const* key) {
    return {static_cast<char const*>(key) + 1, *static_cast<unsigned char const*>(key)};
}

/// The order of two values of which at least one is NULL; nothing when neither is.
std::optional<int> CompareNulls(I_Value const& left, I_Value const& right);

/// Orders byte strings by their length first.
int CompareByLength(std::string_view left, std::string_view right);

/// Reads stored bytes that nobody vouches for. Whatever would pass their end is refused with `xValueError`.
class StorageReader {
public:
    explicit StorageReader(std::string_view bytes) : mWhole(bytes), mRest(bytes) {}

    /// What has not been read yet.
    std::string_view rest() const { return mRest; }

    std::string_view ReadBytes(std::size_t count);
    unsigned int ReadULong() { return LoadULong(ReadBytes(sizeof(unsigned int)).data()); }
    unsigned int ReadVarInt();
    /// The bytes of the flat form of a value of variable size.
    std::string_view ReadCountedBytes() { return ReadBytes(ReadULong()); }
    /// Hands `value` its flat form, once that is known to lie within the bytes.
    void ReadValue(I_Value& value);

    /// Throws the error for malformed storage.
    [[noreturn]] void Refuse() const;

private:
    std::string_view mWhole;
    std::string_view mRest;
};

/// Throws the `xValueError` for malformed storage, whose parameter is the storage as text.
[[noreturn]] void ThrowMalformedStorage(std::string_view storage);

}  // namespace qmx
