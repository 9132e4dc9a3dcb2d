/*
 * Implements a run of bytes with a NULL flag that can be converted, compared, turned into an index
 * key and sent in packets. Bytes from a caller mostly go through put_Data, which cuts them to the
 * capacity and takes an empty run as NULL; packets and flat forms go through Adopt, which may take
 * over a larger buffer. Changes to the bytes are reported through OnBytesChanged, the hook for
 * derived classes. The NULL flag is separate from the bytes, so a route that bypasses put_Data,
 * such as CopyFromIndex, has to set it itself.
 */
#include "QMX/publ/Values/Binaries/Value_Raw.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Util_classes/Strings/NarrowText.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {

bool const gEraseInformation = true;

Value_Raw_imp::Value_Raw_imp(unsigned int capacity, unsigned int storageOverhead) : mStorageOverhead(storageOverhead) {
    // The buffer is a member of a base class, so it cannot stand in the initializer list.
    mBuffer = ByteBuffer(capacity);
}

Value_Raw_imp::Value_Raw_imp(char const* begin, char const* end) { mBuffer = ByteBuffer(std::string_view(begin, end)); }

// The buffer

void Value_Raw_imp::Replace(ByteBuffer buffer) {
    mBuffer = std::move(buffer);
    OnBytesChanged();
}

void Value_Raw_imp::Adopt(ByteBuffer bytes) {
    mReadNothing = mIsNull = bytes.size() == 0;
    // With a capacity of 10, 12 bytes replace the buffer and raise the capacity to 12, while 4
    // bytes are copied in and the capacity stays 10.
    if (bytes.size() > mBuffer.capacity())
        Replace(std::move(bytes));
    else
        PutBytes(bytes.view());
}

void Value_Raw_imp::Alloc(unsigned int capacity) { Replace(ByteBuffer(capacity)); }

char* Value_Raw_imp::AllocCopy(char const* begin, char const* end) {
    // The copy is complete before Replace drops the old buffer, so the range may lie in that
    // buffer.
    if (begin != end) Replace(ByteBuffer(std::string_view(begin, end)));
    return mBuffer.begin();
}

void Value_Raw_imp::Clear() { Replace({}); }

bool Value_Raw_imp::TruncateTo(unsigned int capacity) {
    Replace(ByteBuffer(capacity, mBuffer.view()));
    // With 5 bytes in use, a capacity of 3 gives true and one of 8 gives false.
    return mBuffer.size() == capacity;
}

void Value_Raw_imp::GrowBy(unsigned int bytes) {
    // The sum is formed in 64 bits, so that one beyond the largest capacity throws in ByteBuffer
    // instead of wrapping to a small number.
    Replace(ByteBuffer(std::uint64_t{mBuffer.capacity()} + bytes, mBuffer.view()));
}

bool Value_Raw_imp::put_Allocated(unsigned int bytes) {
    if (bytes < mBuffer.capacity()) return TruncateTo(bytes);
    if (bytes > mBuffer.capacity()) GrowBy(bytes - mBuffer.capacity());
    return true;
}

unsigned int Value_Raw_imp::put_Length(unsigned int length) {
    mBuffer.Resize(length);
    OnBytesChanged();
    return mBuffer.size();
}

void Value_Raw_imp::put_ByteLength(unsigned int bytes) {
    put_Length(bytes);
    if (get_Type() == kTypeFixedBinary) mBuffer.ZeroTail();
}

// Description

unsigned int Value_Raw_imp::get_Length() const { return mBuffer.size(); }

VALUE_CATEGORY Value_Raw_imp::get_Category() const { return VALUE_CATEGORY::Binary; }

unsigned int Value_Raw_imp::get_MaxChars() const { return std::numeric_limits<unsigned int>::max(); }

unsigned int Value_Raw_imp::get_StorageSize() const { return mBuffer.capacity() + mStorageOverhead; }

bool Value_Raw_imp::get_IsNullable() const { return mIsNullable; }

bool Value_Raw_imp::get_IsNull() const { return mIsNullable && mIsNull; }

void Value_Raw_imp::put_IsNull(bool isNull) {
    mIsNull = isNull;
    // Clearing the flag leaves the bytes alone; only setting it empties the value.
    if (!isNull) return;
    mBuffer.Resize(0);
    mBuffer.ZeroTail(1);
    OnBytesChanged();
}

// The bytes

unsigned int Value_Raw_imp::get_Data(unsigned char* data, unsigned int maxLength) const {
    if (!data) return 0;
    return static_cast<unsigned int>(mBuffer.view().copy(reinterpret_cast<char*>(data), maxLength));
}

void Value_Raw_imp::put_Data(unsigned char const* data, unsigned int length) {
    if (!data || length == 0) return Value_Raw_imp::put_IsNull(true);

    unsigned int const oldSize = mBuffer.size();
    mBuffer.Assign({reinterpret_cast<char const*>(data), length});
    // Erasing comes after the copy because the new bytes may lie in this very buffer. When 4 bytes
    // replace 10, the 6 behind them are zeroed.
    if (gEraseInformation && mBuffer.size() < oldSize) mBuffer.ZeroTail(oldSize - mBuffer.size());
    mIsNull = false;
    OnBytesChanged();
}

void Value_Raw_imp::PutBytes(std::string_view bytes) {
    // The count is limited before it is narrowed; otherwise 2^32 + 5 bytes would be stored as 5.
    put_Data(reinterpret_cast<unsigned char const*>(bytes.data()),
             static_cast<unsigned int>(std::min<std::size_t>(bytes.size(), get_MaxChars())));
}

void Value_Raw_imp::Assign(I_Value const& source) {
    if (source.get_IsNull()) return Value_Raw_imp::put_IsNull(true);
    if (source.get_Type() == get_Type()) return PutBytes(BytesOf(source));

    // The converter writes the bytes without touching this flag through put_ByteLength, so a
    // successful conversion has to clear it here.
    if (ConvertValue(&source, this)) mIsNull = false;
}

void Value_Raw_imp::FromBinaryRepresentation(char const* data) { Adopt(ByteBuffer(FlatFormBytes(data))); }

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

void Convert_bin_bin(I_Value const* source, I_Value* target) {
    std::string_view const bytes = BytesOf(*source).substr(0, target->get_Allocated());
    if (!bytes.empty()) std::char_traits<char>::move(target->begin(), bytes.data(), bytes.size());
    // The zero is written only if there is room: 10 bytes for a target of 4 become 4 bytes without
    // one. It is not counted in the length set below.
    if (bytes.size() < target->get_Allocated()) target->begin()[bytes.size()] = 0;
    target->put_ByteLength(static_cast<unsigned int>(bytes.size()));
}

// Comparison and index keys

int Value_Raw_imp::CompareBytes(std::string_view left, std::string_view right) const {
    // Bytes compare as unsigned, so 0x80 comes after 0x7F. The library promises only the sign of
    // the result, hence the clamp to -1, 0 or 1.
    return std::clamp(left.compare(right), -1, 1);
}

int Value_Raw_imp::Compare(I_Value const& other, COMPARE_TYPE) const {
    if (auto const order = CompareNulls(*this, other)) return *order;
    return CompareBytes(mBuffer.view(), BytesOf(other));
}

unsigned int Value_Raw_imp::get_ByteLengthForIndex() const {
    // Must equal what CopyToIndex returns, since both describe the same key.
    return static_cast<unsigned int>(VarIntBytes(mBuffer.size()).view().size()) + mBuffer.size();
}

unsigned int Value_Raw_imp::CopyToIndex(void* key, bool) const {
    char* const start = static_cast<char*>(key);
    char* const bytes = std::ranges::copy(VarIntBytes(mBuffer.size()).view(), start).out;
    return static_cast<unsigned int>(std::copy_n(mBuffer.begin(), mBuffer.size(), bytes) - start);
}

void Value_Raw_imp::CopyFromIndex(void const* key, bool) {
    mBuffer.Assign(BinaryKeyBytes(key));
    // An empty key gives an empty value that is not NULL, unlike an empty run given to put_Data.
    mIsNull = false;
    OnBytesChanged();
}

int Value_Raw_imp::CompareToIndexValue(I_Value const* value, void const* key, unsigned int, bool) const {
    return CompareBytes(BytesOf(*value), BinaryKeyBytes(key));
}

int Value_Raw_imp::CompareIndexValues(void const* key1, void const* key2, bool) const {
    return CompareBytes(BinaryKeyBytes(key1), BinaryKeyBytes(key2));
}

// Text forms

String Value_Raw_imp::get_String(int limit) const {
    return String(mBuffer.view().substr(0, limit < 0 ? std::string_view::npos : static_cast<std::size_t>(limit)));
}

char* Value_Raw_imp::get_String(char* buffer, int maxChars) const {
    if (!buffer || maxChars < 1) return buffer;
    return buffer + mBuffer.view().copy(buffer, static_cast<std::size_t>(maxChars));
}

UChar* Value_Raw_imp::get_String(UChar* buffer, int maxChars) const {
    char* const bytes = reinterpret_cast<char*>(buffer);
    // Two bytes share one unit and an odd last byte takes a unit of its own: 5 bytes advance the
    // position by (5 + 1) / 2 = 3. The limit still counts bytes.
    return buffer + (get_String(bytes, maxChars) - bytes + 1) / 2;
}

void Value_Raw_imp::put_String(String const& text) { PutBytes(NarrowText(text)); }

void Value_Raw_imp::put_String(UChar const* begin, UChar const* end) { PutBytes(BytesOf(TextRange(begin, end))); }

void Value_Raw_imp::put_String(char const* begin, char const* end) { PutBytes(TextRange(begin, end)); }

// Packets

void Value_Raw_imp::To(I_PacketSnd* packet, bool) const {
    StCountedValue const counted(packet);
    bool const isAbsent = mBuffer.size() == 0 && ((mReadNothing && mIsNull) || !begin());
    packet->PutBoolean(isAbsent);
    if (isAbsent) return;
    packet->PutULong(mBuffer.size());
    if (mBuffer.size() > 0) packet->PutData(begin(), mBuffer.size());
}

void Value_Raw_imp::From(I_PacketRcv* packet, bool) {
    bool const isNull = packet->GetBoolean();
    ByteBuffer received = ByteBuffer::OfSize(isNull ? 0 : packet->GetULong());
    if (received.size() > 0) packet->GetData(received.begin(), received.size());
    Adopt(std::move(received));
    // Adopt has marked an empty value as NULL; this restores the sender's distinction between NULL
    // and a length of 0.
    if (mBuffer.size() == 0) mIsNull = isNull;
}

}  // namespace qmx
