#include "QMX/publ/Values/Buffers/ByteForms.h"

#include <algorithm>

#include "QMX/publ/Base/xException.h"

namespace qmx {
namespace {

bool HasCountedFlatForm(I_Value const& inValue) {
    using enum VALUE_CATEGORY;
    VALUE_CATEGORY const category = inValue.get_Category();
    return category == String || category == Binary || category == Variant || category == Array;
}

}  // namespace

void WriteFlatForm(std::string_view inBytes, char* outForm) {
    std::ranges::copy(inBytes, StoreULong(static_cast<unsigned int>(inBytes.size()), outForm));
}

VarIntBytes::VarIntBytes(unsigned int inNumber)
    : mSize(static_cast<std::size_t>(PutVarInt64(mBytes.data(), inNumber))) {}

std::string_view BinaryKeyBytes(void const* inKey) {
    unsigned int length = 0;
    int const lengthSize = GetVarInt32_(static_cast<unsigned char const*>(inKey), &length);
    return {static_cast<char const*>(inKey) + lengthSize, length};
}

std::optional<int> CompareNulls(I_Value const& inLeft, I_Value const& inRight) {
    bool const leftIsNull = inLeft.get_IsNull();
    bool const rightIsNull = inRight.get_IsNull();
    if (!leftIsNull && !rightIsNull) return std::nullopt;
    return rightIsNull - leftIsNull;
}

int CompareByLength(std::string_view inLeft, std::string_view inRight) {
    if (inLeft.size() != inRight.size()) return inLeft.size() < inRight.size() ? -1 : 1;
    return std::clamp(inLeft.compare(inRight), -1, 1);
}

std::string_view StorageReader::ReadBytes(std::size_t inCount) {
    if (inCount > mRest.size()) Refuse();
    std::string_view const bytes = mRest.substr(0, inCount);
    mRest.remove_prefix(inCount);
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

void StorageReader::ReadValue(I_Value& outValue) {
    char const* const form = mRest.data();
    if (HasCountedFlatForm(outValue))
        ReadCountedBytes();
    else
        ReadBytes(outValue.get_BinaryRepresentationByteLength());
    outValue.FromBinaryRepresentation(form);
}

void StorageReader::Refuse() const { ThrowMalformedStorage(mWhole); }

void ThrowMalformedStorage(std::string_view inStorage) {
    throw xValueError(kErrArrayBinaryForm, String(inStorage).c_str());
}

}  // namespace qmx
