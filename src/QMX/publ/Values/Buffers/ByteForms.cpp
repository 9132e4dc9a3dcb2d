/*
 * Reads and writes the byte forms of values: flat forms with a length in front, index keys that
 * start with a variable-length integer, and storage that holds several items in a row.
 * StorageReader consumes its storage from the front, and its reads pass through ReadBytes, which
 * refuses a count larger than the rest.
 */
#include "QMX/publ/Values/Buffers/ByteForms.h"

#include <algorithm>

#include "QMX/publ/Base/xException.h"

namespace qmx {
namespace {

bool HasCountedFlatForm(I_Value const& value) {
    using enum VALUE_CATEGORY;
    VALUE_CATEGORY const category = value.get_Category();
    return category == String || category == Binary || category == Variant || category == Array;
}

}  // namespace

void WriteFlatForm(std::string_view bytes, char* form) {
    // StoreULong writes the length and returns the place where the bytes go.
    bytes.copy(StoreULong(static_cast<unsigned int>(bytes.size()), form), bytes.size());
}

VarIntBytes::VarIntBytes(unsigned int number) : mSize(static_cast<std::size_t>(PutVarInt64(mBytes.data(), number))) {}

std::string_view BinaryKeyBytes(void const* key) {
    unsigned int length = 0;
    int const lengthSize = GetVarInt32_(static_cast<unsigned char const*>(key), &length);
    return {static_cast<char const*>(key) + lengthSize, length};
}

std::optional<int> CompareNulls(I_Value const& left, I_Value const& right) {
    bool const leftIsNull = left.get_IsNull();
    bool const rightIsNull = right.get_IsNull();
    if (!leftIsNull && !rightIsNull) return std::nullopt;
    // NULL comes first: with only the left one NULL the result is 0 - 1 = -1, and two NULLs give
    // 0.
    return rightIsNull - leftIsNull;
}

int CompareByLength(std::string_view left, std::string_view right) {
    // Length decides before content, so "b" comes before "aa".
    if (left.size() != right.size()) return left.size() < right.size() ? -1 : 1;
    return std::clamp(left.compare(right), -1, 1);
}

std::string_view StorageReader::ReadBytes(std::size_t count) {
    if (count > mRest.size()) Refuse();
    std::string_view const bytes = mRest.substr(0, count);
    mRest.remove_prefix(count);
    return bytes;
}

unsigned int StorageReader::ReadVarInt() {
    // Zeros after the last byte end an unfinished number, which then proves longer than what is left.
    std::array<unsigned char, kMaxVarIntLength> padded{};
    std::ranges::copy(mRest.substr(0, padded.size()), padded.begin());

    unsigned int number = 0;
    ReadBytes(static_cast<std::size_t>(GetVarInt32_(padded.data(), &number)));
    return number;
}

void StorageReader::ReadValue(I_Value& value) {
    // The start is kept because the reads below move past the form. They also check that it lies
    // wholly within the rest before the value, which is given no length, decodes it.
    char const* const form = mRest.data();
    if (HasCountedFlatForm(value))
        ReadCountedBytes();
    else
        ReadBytes(value.get_BinaryRepresentationByteLength());
    value.FromBinaryRepresentation(form);
}

void StorageReader::Refuse() const { ThrowMalformedStorage(mWhole); }

void ThrowMalformedStorage(std::string_view storage) {
    throw xValueError(kErrArrayBinaryForm, String(storage).c_str());
}

}  // namespace qmx
