#include "QMX/publ/Values/Texts/QMX_Value_String.h"

#include <algorithm>
#include <limits>
#include <type_traits>

#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"
#include "QMX/publ/Util_classes/Strings/RawText.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"
#include "QMX/publ/Values/Texts/TextConverters.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

/// The characters that a growing value sets aside for a number.
template <class T>
constexpr unsigned int kNumberRoom = std::numeric_limits<T>::digits10 + 1 + std::is_signed_v<T>;
template <>
constexpr unsigned int kNumberRoom<bool> = 7;
template <>
constexpr unsigned int kNumberRoom<float> = 20;
template <>
constexpr unsigned int kNumberRoom<double> = 40;

}  // namespace

Value_string::Value_string() : Value_string(-1) {}

Value_string::Value_string(int inMaxChars, smart_ptr<I_Localizable> inLocalizable, COMPARE_TYPE inCompareType)
    : mLocalizable(inLocalizable ? inLocalizable.get() : GetLocalizableSys_Shared().get()),
      mCompareType(inCompareType) {
    if (inMaxChars != -1) mBuffer = ByteBuffer(BufferSizeFor(static_cast<unsigned int>(inMaxChars)));
}

I_Value_Ptr Value_string::Clone(bool inCopyData) const { return CloneText(*this, inCopyData, mCompareType); }

I_Value_Ptr Value_string_null::Clone(bool inCopyData) const { return CloneText(*this, inCopyData, get_CompareType()); }

void Value_string::TakeShapeOf(Value_string const& inSource, COMPARE_TYPE inCompareType) {
    Allocate(inSource.get_Allocated());
    put_IsRemote(inSource.get_IsRemote());
    mLocalizable = inSource.mLocalizable;
    mIsSingleByte = inSource.mIsSingleByte;
    mCompareType = inCompareType;
}

// Description

bool Value_string::put_Allocated(unsigned int inBytes) {
    if (inBytes != mBuffer.capacity()) Allocate(inBytes);
    return true;
}

unsigned int Value_string::get_ByteLength() const { return mIsSingleByte ? mBuffer.size() : mBuffer.size() & ~1U; }

void Value_string::put_ByteLength(unsigned int inBytes) {
    EndTextAt(inBytes);
    if (get_Type() == kTypeString) mBuffer.ZeroTail();
}

VALUE_CATEGORY Value_string::get_Category() const { return VALUE_CATEGORY::String; }

void Value_string::put_IsNull(bool inIsNull) {
    if (inIsNull) EndTextAt(0);
}

unsigned int Value_string::get_Length() const { return mIsSingleByte ? mBuffer.size() : mBuffer.size() / 2; }

unsigned int Value_string::get_MaxChars() const { return mBuffer.capacity() / 2 - 1; }

unsigned int Value_string::get_StorageSize() const {
    return mBuffer.capacity() - std::min(mBuffer.capacity(), CharSize());
}

unsigned int Value_string::get_Type() const { return kTypeString; }

COMPARE_TYPE Value_string::get_CompareType() const { return mCompareType; }

void Value_string::put_CompareType(COMPARE_TYPE inCompareType) { mCompareType = inCompareType; }

// The buffer

void Value_string::Allocate(unsigned int inBytes) { mBuffer = ByteBuffer(inBytes); }

ByteBuffer Value_string::FitBuffer(std::uint64_t) { return {}; }

void Value_string::Reserve(std::uint64_t inBytes) {
    if (inBytes > mBuffer.capacity()) mBuffer = ByteBuffer(inBytes);
}

unsigned int Value_string::Room() const {
    unsigned int const room = Value_string::get_StorageSize();
    return mIsSingleByte ? room : room & ~1U;
}

void Value_string::EndTextAt(std::uint64_t inBytes) {
    mBuffer.Resize(std::min<std::uint64_t>(inBytes, Room()));
    mBuffer.ZeroTail(sizeof(UChar));
}

char* Value_string::LocateEnd() {
    auto const lengthToZero = [](auto inText) { return std::min(inText.find(char{0}), inText.size()); };
    if (mIsSingleByte)
        EndTextAt(lengthToZero(std::string_view(begin(), Room())));
    else
        EndTextAt(lengthToZero(UStringView(Units(), Room() / sizeof(UChar))) * sizeof(UChar));
    return end();
}

void Value_string::CopyText(std::string_view inBytes, bool inSingleByte) {
    mIsSingleByte = inSingleByte;
    mBuffer.Assign(inBytes.substr(0, Room()));
    EndTextAt(Value_string::get_ByteLength());
}

void Value_string::StoreText(std::string_view inBytes, bool inSingleByte) {
    ByteBuffer const replaced = FitBuffer(BufferSizeFor(inBytes.size() / (inSingleByte ? 1 : sizeof(UChar))));
    CopyText(inBytes, inSingleByte);
}

void Value_string::StoreEmptyText() {
    bool const isSingleByte = mIsSingleByte;
    put_String("");
    mIsSingleByte = isSingleByte;
}

void Value_string::Recode(bool inSingleByte) {
    if (inSingleByte == mIsSingleByte) return;
    String const text = get_String();
    std::string_view const bytes = inSingleByte ? text.getBufferA() : BytesOf(text.view());
    Reserve(bytes.size() + sizeof(UChar));
    CopyText(bytes, inSingleByte);
}

// Reading the text

String Value_string::get_String(int inLimit) const {
    if (mIsSingleByte) return NarrowText(inLimit);
    UStringView const text(Units(), get_Length());
    return String(inLimit < 0 ? text : text.substr(0, static_cast<std::size_t>(inLimit)));
}

char* Value_string::get_String(char* outBuf, int inMaxChars) const {
    if (!outBuf || inMaxChars < 1) return outBuf;
    if (get_IsRemote() && !mIsSingleByte) return nullptr;
    return EncodeText(outBuf, inMaxChars, nullptr);
}

char* Value_string::get_String(char* outBuf, int inBufLen, I_Converter* inConverter) const {
    if (!outBuf || inBufLen < 1) return outBuf;
    return EncodeText(outBuf, inBufLen - 1, inConverter);
}

char* Value_string::EncodeText(char* outBuf, int inCapacity, I_Converter* inConverter) const {
    char* const last = mIsSingleByte ? outBuf + Datum().copy(outBuf, static_cast<std::size_t>(inCapacity))
                                     : mLocalizable->ConvertFromUnicode(Units(), ClampedCount(get_Length()), outBuf,
                                                                        inCapacity, inConverter);
    *last = 0;
    return last;
}

UChar* Value_string::get_String(UChar* outBuf, int inMaxChars) const {
    if (!outBuf || inMaxChars < 1 || !begin()) return outBuf;
    UChar* const last = outBuf + WideText(*this).terminated().copy(outBuf, static_cast<std::size_t>(inMaxChars));
    *last = 0;
    return last;
}

// Storing text

void Value_string::put_String(String const& inText) {
    if (!inText.isSingleByte()) return put_String(inText.c_str(), inText.end());
    char const* const text = inText.getBufferA();
    put_String(text, text + inText.length());
}

void Value_string::put_String(UChar const* inBegin, UChar const* inEnd) { Assign(inBegin, inEnd); }

void Value_string::put_String(char const* inBegin, char const* inEnd) { put_String(inBegin, inEnd, nullptr); }

void Value_string::put_String(char const* inBegin, char const* inEnd, I_Converter* inConverter) {
    if (!inBegin) return put_IsNull(true);
    if (get_IsRemote())
        StoreText(TextRange(inBegin, inEnd), true);
    else
        DecodeText(TextRange(inBegin, inEnd), InputConverter(inConverter));
    put_IsNull(false);
}

I_Converter* Value_string::InputConverter(I_Converter* inPreferred) const {
    if (inPreferred) return inPreferred;
    if (I_Converter* const own = mLocalizable->get_IOConverter()) return own;
    return GetLocalizableSys_Shared()->get_IOConverter();
}

void Value_string::DecodeText(std::string_view inBytes, I_Converter* inConverter) {
    mIsSingleByte = false;
    if (inBytes.empty() || Room() == 0) return EndTextAt(0);
    UChar const* const last = mLocalizable->ConvertToUnicode(inBytes.data(), ClampedCount(inBytes.size()), Units(),
                                                             ClampedCount(get_MaxChars()), inConverter);
    EndTextAt(BytesOf(UStringView(Units(), last)).size());
}

UChar* Value_string::Assign(UChar const* inBegin, UChar const* inEnd) {
    if (inBegin) DoAssign(inBegin, inEnd);
    put_IsNull(!inBegin);
    return Units();
}

void Value_string::DoAssign(UChar const* inBegin, UChar const* inEnd) {
    StoreText(BytesOf(TextRange(inBegin, inEnd)), false);
}

bool Value_string::AssignDatum(I_Value const& inSource) {
    if (inSource.get_Type() != get_Type()) return Value_Base::AssignDatum(inSource);
    if (get_IsRemote() && HoldsSingleByteText(inSource))
        StoreText(BytesOf(inSource), true);
    else
        StoreText(BytesOf(WideText(inSource).view()), false);
    return true;
}

void Value_string::DoAssignFromUTF16(Value_string const* inSource, I_Converter* inConverter) {
    bool const isNull = inSource->get_IsNull();
    if (!isNull) {
        WideText const text(*inSource);
        StFromUTF16 const narrow(text.view().data(), ClampedCount(text.view().size()), inConverter);
        std::uint64_t const terminated = (narrow.view().size() + 3) & ~std::uint64_t{1};
        FitBuffer(std::max<std::uint64_t>(inSource->get_ByteLength() + 1, terminated));
        mBuffer.Assign(narrow.view());
        put_ByteLength(mBuffer.size());
    }
    put_IsNull(isNull);
}

void Value_string::StoreConverted(UStringView inText) {
    CopyText(BytesOf(inText), false);
    put_ByteLength(mBuffer.size());
}

void Value_string::StoreConverted(ShortText const& inText) {
    mIsSingleByte = false;
    if (Room() == 0) return EndTextAt(0);
    UChar const* const last = inText.CopyTo(Units(), get_MaxChars());
    put_ByteLength(static_cast<unsigned int>(BytesOf(UStringView(Units(), last)).size()));
}

void Value_string::FromBinaryRepresentation(char const* inData) {
    std::string_view const bytes = FlatFormBytes(inData);
    if (bytes.empty()) return StoreEmptyText();
    Reserve(bytes.size() + sizeof(UChar));
    CopyText(bytes, mIsSingleByte);
    put_IsNull(false);
}

// Numbers and sequences

template <class T>
void Value_string::StoreNumber(T inValue) {
    FitBuffer(BufferSizeFor(kNumberRoom<T>));
    StoreConverted(PrintFor(*this, inValue));
    put_IsNull(false);
}

template <class T>
T Value_string::LoadNumber() const {
    if (mIsSingleByte) return ParseNumber<T>(begin(), end());
    return ParseNumber<T>(Units(), Units() + mBuffer.size() / sizeof(UChar));
}

template class NativeAccessors<Value_string, Value_Buffered>;

void Value_string::Init() {
    unsigned int const bytes = Room() == 0 ? 0 : std::min(get_MaxChars(), Room());
    if (mIsSingleByte)
        std::fill_n(begin(), bytes, kFirstLetter);
    else
        std::fill_n(Units(), bytes / sizeof(UChar), kFirstLetter);
    EndTextAt(bytes - bytes % CharSize());
    put_IsNull(bytes == 0);
}

void Value_string::Increment() {
    if (get_Length() == 0) return;
    if (mIsSingleByte)
        std::fill_n(begin(), get_Length(), NextLetter<signed char>(*begin()));
    else
        ku_memset(Units(), NextLetter(*Units()), ClampedCount(get_Length()));
}

}  // namespace qmx
