#include "QMX/publ/Values/Binaries/Value_Raw.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {

bool const gEraseInformation = true;

Value_Raw_imp::Value_Raw_imp(unsigned int inCapacity, unsigned int inStorageOverhead)
    : mStorageOverhead(inStorageOverhead) {
    mBuffer = ByteBuffer(inCapacity);
}

Value_Raw_imp::Value_Raw_imp(char const* inBegin, char const* inEnd) {
    mBuffer = ByteBuffer(std::string_view(inBegin, inEnd));
}

// The buffer

void Value_Raw_imp::Replace(ByteBuffer inBuffer) {
    mBuffer = std::move(inBuffer);
    OnBytesChanged();
}

void Value_Raw_imp::Adopt(ByteBuffer inBytes) {
    mReadNothing = mIsNull = inBytes.size() == 0;
    if (inBytes.size() > mBuffer.capacity())
        Replace(std::move(inBytes));
    else
        PutBytes(inBytes.view());
}

void Value_Raw_imp::Alloc(unsigned int inCapacity) { Replace(ByteBuffer(inCapacity)); }

char* Value_Raw_imp::AllocCopy(char const* inBegin, char const* inEnd) {
    if (inBegin != inEnd) Replace(ByteBuffer(std::string_view(inBegin, inEnd)));
    return begin();
}

void Value_Raw_imp::Clear() { Replace({}); }

bool Value_Raw_imp::TruncateTo(unsigned int inCapacity) {
    Replace(ByteBuffer(inCapacity, mBuffer.view()));
    return mBuffer.size() == inCapacity;
}

void Value_Raw_imp::GrowBy(unsigned int inBytes) {
    Replace(ByteBuffer(std::uint64_t{mBuffer.capacity()} + inBytes, mBuffer.view()));
}

bool Value_Raw_imp::put_Allocated(unsigned int inBytes) {
    if (inBytes < mBuffer.capacity()) return TruncateTo(inBytes);
    if (inBytes > mBuffer.capacity()) GrowBy(inBytes - mBuffer.capacity());
    return true;
}

unsigned int Value_Raw_imp::put_Length(unsigned int inLength) {
    mBuffer.Resize(inLength);
    OnBytesChanged();
    return mBuffer.size();
}

void Value_Raw_imp::put_ByteLength(unsigned int inBytes) {
    put_Length(inBytes);
    if (get_Type() == kTypeFixedBinary) mBuffer.ZeroTail();
}

// Description

unsigned int Value_Raw_imp::get_Length() const { return mBuffer.size(); }

VALUE_CATEGORY Value_Raw_imp::get_Category() const { return VALUE_CATEGORY::Binary; }

unsigned int Value_Raw_imp::get_MaxChars() const { return std::numeric_limits<unsigned int>::max(); }

unsigned int Value_Raw_imp::get_StorageSize() const { return mBuffer.capacity() + mStorageOverhead; }

bool Value_Raw_imp::get_IsNullable() const { return mIsNullable; }

bool Value_Raw_imp::get_IsNull() const { return mIsNullable && mIsNull; }

void Value_Raw_imp::put_IsNull(bool inIsNull) {
    mIsNull = inIsNull;
    if (!inIsNull) return;
    mBuffer.Resize(0);
    mBuffer.ZeroTail(1);
    OnBytesChanged();
}

// The bytes

unsigned int Value_Raw_imp::get_Data(unsigned char* outData, unsigned int inMaxLen) const {
    if (!outData) return 0;
    return static_cast<unsigned int>(mBuffer.view().copy(reinterpret_cast<char*>(outData), inMaxLen));
}

void Value_Raw_imp::put_Data(unsigned char const* inData, unsigned int inLen) {
    if (!inData || inLen == 0) return Value_Raw_imp::put_IsNull(true);

    unsigned int const oldSize = mBuffer.size();
    mBuffer.Assign({reinterpret_cast<char const*>(inData), inLen});
    if (gEraseInformation && mBuffer.size() < oldSize) mBuffer.ZeroTail(oldSize - mBuffer.size());
    mIsNull = false;
    OnBytesChanged();
}

void Value_Raw_imp::PutBytes(std::string_view inBytes) {
    put_Data(reinterpret_cast<unsigned char const*>(inBytes.data()),
             static_cast<unsigned int>(std::min<std::size_t>(inBytes.size(), get_MaxChars())));
}

void Value_Raw_imp::Assign(I_Value const& inSource) {
    if (inSource.get_IsNull()) return Value_Raw_imp::put_IsNull(true);
    if (inSource.get_Type() == get_Type()) return PutBytes(BytesOf(inSource));

    if (ConvertValue(&inSource, this))
        mIsNull = false;
    else if (mIsNullable)
        put_IsNull(true);
}

void Value_Raw_imp::FromBinaryRepresentation(char const* inData) { Adopt(ByteBuffer(FlatFormBytes(inData))); }

void Value_Raw_imp::Init() {
    std::fill_n(begin(), mBuffer.capacity(), kFirstLetter);
    mIsNull = mBuffer.capacity() == 0;
    put_Length(mBuffer.capacity());
}

void Value_Raw_imp::Increment() {
    if (mBuffer.size() == 0) return;
    std::fill(begin(), end(), NextLetter<signed char>(*begin()));
    OnBytesChanged();
}

void Convert_bin_bin(I_Value const* inSource, I_Value* outTarget) {
    std::string_view const bytes = BytesOf(*inSource).substr(0, outTarget->get_Allocated());
    if (!bytes.empty()) std::char_traits<char>::move(outTarget->begin(), bytes.data(), bytes.size());
    if (bytes.size() < outTarget->get_Allocated()) outTarget->begin()[bytes.size()] = 0;
    outTarget->put_ByteLength(static_cast<unsigned int>(bytes.size()));
}

// Comparison and index keys

int Value_Raw_imp::CompareBytes(std::string_view inLeft, std::string_view inRight) const {
    return std::clamp(inLeft.compare(inRight), -1, 1);
}

int Value_Raw_imp::Compare(I_Value const& inOther, COMPARE_TYPE) const {
    if (auto const order = CompareNulls(*this, inOther)) return *order;
    return CompareBytes(mBuffer.view(), BytesOf(inOther));
}

unsigned int Value_Raw_imp::get_ByteLengthForIndex() const {
    return static_cast<unsigned int>(VarIntBytes(mBuffer.size()).view().size()) + mBuffer.size();
}

unsigned int Value_Raw_imp::CopyToIndex(void* outKey, bool) const {
    char* const key = static_cast<char*>(outKey);
    char* const bytes = std::ranges::copy(VarIntBytes(mBuffer.size()).view(), key).out;
    return static_cast<unsigned int>(std::ranges::copy(mBuffer.view(), bytes).out - key);
}

void Value_Raw_imp::CopyFromIndex(void const* inKey, bool) {
    mBuffer.Assign(BinaryKeyBytes(inKey));
    mIsNull = false;
    OnBytesChanged();
}

int Value_Raw_imp::CompareToIndexValue(I_Value const* inValue, void const* inKey, unsigned int, bool) const {
    return CompareBytes(BytesOf(*inValue), BinaryKeyBytes(inKey));
}

int Value_Raw_imp::CompareIndexValues(void const* inKey1, void const* inKey2, bool) const {
    return CompareBytes(BinaryKeyBytes(inKey1), BinaryKeyBytes(inKey2));
}

// Text forms

String Value_Raw_imp::get_String(int inLimit) const {
    return String(mBuffer.view().substr(0, inLimit < 0 ? std::string_view::npos : static_cast<std::size_t>(inLimit)));
}

char* Value_Raw_imp::get_String(char* outBuf, int inMaxChars) const {
    if (!outBuf || inMaxChars < 1) return outBuf;
    return outBuf + mBuffer.view().copy(outBuf, static_cast<std::size_t>(inMaxChars));
}

UChar* Value_Raw_imp::get_String(UChar* outBuf, int inMaxChars) const {
    char* const bytes = reinterpret_cast<char*>(outBuf);
    return outBuf + (get_String(bytes, inMaxChars) - bytes + 1) / 2;
}

void Value_Raw_imp::put_String(String const& inText) { put_String(inText.getBufferA()); }

void Value_Raw_imp::put_String(UChar const* inBegin, UChar const* inEnd) {
    PutBytes(BytesOf(TextRange(inBegin, inEnd)));
}

void Value_Raw_imp::put_String(char const* inBegin, char const* inEnd) { PutBytes(TextRange(inBegin, inEnd)); }

// Packets

void Value_Raw_imp::To(I_PacketSnd* inPacket, bool) const {
    StCountedValue const counted(inPacket);
    bool const isAbsent = mBuffer.size() == 0 && ((mReadNothing && mIsNull) || !begin());
    inPacket->PutBoolean(isAbsent);
    if (isAbsent) return;
    inPacket->PutULong(mBuffer.size());
    if (mBuffer.size() > 0) inPacket->PutData(begin(), mBuffer.size());
}

void Value_Raw_imp::From(I_PacketRcv* inPacket, bool) {
    bool const isNull = inPacket->GetBoolean();
    ByteBuffer received = ByteBuffer::OfSize(isNull ? 0 : inPacket->GetULong());
    if (received.size() > 0) inPacket->GetData(received.begin(), received.size());
    Adopt(std::move(received));
    if (mBuffer.size() == 0) mIsNull = isNull;
}

}  // namespace qmx
