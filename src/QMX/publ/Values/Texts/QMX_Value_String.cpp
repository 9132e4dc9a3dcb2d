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
    if (inMaxChars != -1) mBuffer = TextBuffer(BufferSizeFor(static_cast<unsigned int>(inMaxChars)));
}

I_Value_Ptr Value_string::Clone(bool inCopyData) const { return CloneText(*this, inCopyData, mCompareType); }

I_Value_Ptr Value_string_null::Clone(bool inCopyData) const { return CloneText(*this, inCopyData, get_CompareType()); }

void Value_string::TakeShapeOf(Value_string const& inSource, COMPARE_TYPE inCompareType) {
    mBuffer = TextBuffer(inSource.get_Allocated(), inSource.get_IsSingleByte());
    put_IsRemote(inSource.get_IsRemote());
    mLocalizable = inSource.mLocalizable;
    mCompareType = inCompareType;
}

// Description

bool Value_string::put_Allocated(unsigned int inBytes) {
    if (inBytes != mBuffer.capacity()) Allocate(inBytes);
    return true;
}

void Value_string::put_ByteLength(unsigned int inBytes) {
    mBuffer.EndAt(inBytes);
    ZeroFixedTail();
}

void Value_string::ZeroFixedTail() {
    if (get_Type() == kTypeString) mBuffer.ZeroTail();
}

VALUE_CATEGORY Value_string::get_Category() const { return VALUE_CATEGORY::String; }

void Value_string::put_IsNull(bool inIsNull) {
    if (inIsNull) mBuffer.EndAt(0);
}

unsigned int Value_string::get_Length() const { return get_ByteLength() / mBuffer.charSize(); }

unsigned int Value_string::get_MaxChars() const { return mBuffer.capacity() / 2 - 1; }

unsigned int Value_string::get_StorageSize() const {
    return mBuffer.capacity() - std::min(mBuffer.capacity(), mBuffer.charSize());
}

unsigned int Value_string::get_Type() const { return kTypeString; }

COMPARE_TYPE Value_string::get_CompareType() const { return mCompareType; }

void Value_string::put_CompareType(COMPARE_TYPE inCompareType) { mCompareType = inCompareType; }

// The buffer

void Value_string::Allocate(unsigned int inBytes) { mBuffer = TextBuffer(inBytes, get_IsSingleByte()); }

TextBuffer Value_string::FitBuffer(std::uint64_t) { return {}; }

char* Value_string::LocateEnd() {
    auto const lengthToZero = [](auto inText) { return std::min(inText.find(char{0}), inText.size()); };
    mBuffer.EndAt(mBuffer.Room());
    mBuffer.EndAt(get_IsSingleByte() ? lengthToZero(mBuffer.view()) : lengthToZero(mBuffer.units()) * sizeof(UChar));
    return end();
}

void Value_string::StoreText(std::string_view inBytes, bool inSingleByte) {
    TextBuffer const replaced = FitBuffer(BufferSizeFor(inBytes.size() / (inSingleByte ? 1 : sizeof(UChar))));
    mBuffer.Store(inBytes, inSingleByte);
}

void Value_string::StoreEmptyText() {
    StoreText({}, get_IsSingleByte());
    put_IsNull(false);
}

// Reading the text

String Value_string::get_String(int inLimit) const { return mBuffer.ToString(inLimit); }

char* Value_string::get_String(char* outBuf, int inMaxChars) const {
    if (!outBuf || inMaxChars < 1) return outBuf;
    if (get_IsRemote() && !get_IsSingleByte()) return nullptr;
    return EncodeText(outBuf, inMaxChars, nullptr);
}

char* Value_string::get_String(char* outBuf, int inBufLen, I_Converter* inConverter) const {
    if (!outBuf || inBufLen < 1) return outBuf;
    return EncodeText(outBuf, inBufLen - 1, inConverter);
}

char* Value_string::EncodeText(char* outBuf, int inCapacity, I_Converter* inConverter) const {
    char* const last = get_IsSingleByte()
                           ? outBuf + mBuffer.view().copy(outBuf, static_cast<std::size_t>(inCapacity))
                           : mLocalizable->ConvertFromUnicode(mBuffer.units().data(), ClampedCount(get_Length()),
                                                              outBuf, inCapacity, inConverter);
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
    mBuffer.Write([&](UChar* outText, unsigned int inRoom) {
        return mLocalizable->ConvertToUnicode(inBytes.data(), ClampedCount(inBytes.size()), outText,
                                              ClampedCount(inRoom), inConverter);
    });
}

UChar* Value_string::Assign(UChar const* inBegin, UChar const* inEnd) {
    if (inBegin) DoAssign(inBegin, inEnd);
    put_IsNull(!inBegin);
    return reinterpret_cast<UChar*>(begin());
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
        mBuffer.Store(narrow.view(), true);
        ZeroFixedTail();
    }
    put_IsNull(isNull);
}

void Value_string::StoreConverted(UStringView inText) {
    mBuffer.Store(BytesOf(inText), false);
    ZeroFixedTail();
}

void Value_string::StoreConverted(ShortText const& inText) {
    mBuffer.Write([&](UChar* outText, unsigned int inRoom) { return inText.CopyTo(outText, inRoom); });
    ZeroFixedTail();
}

void Value_string::FromBinaryRepresentation(char const* inData) {
    std::string_view const bytes = FlatFormBytes(inData);
    if (bytes.empty()) return StoreEmptyText();
    mBuffer.Reserve(bytes.size());
    mBuffer.Store(bytes, get_IsSingleByte());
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
    if (get_IsSingleByte()) return ParseNumber<T>(begin(), end());
    UStringView const text = mBuffer.units();
    return ParseNumber<T>(text.data(), text.data() + text.size());
}

template class NativeAccessors<Value_string, Value_Buffered<TextBuffer>>;

void Value_string::Init() {
    unsigned int const bytes = mBuffer.Room() == 0 ? 0 : get_MaxChars();
    mBuffer.Fill(kFirstLetter, bytes / mBuffer.charSize());
    put_IsNull(bytes == 0);
}

void Value_string::Increment() {
    if (get_Length() == 0) return;
    UChar const next = get_IsSingleByte() ? static_cast<UChar>(NextLetter<signed char>(*begin()))
                                          : NextLetter(mBuffer.units().front());
    mBuffer.Fill(next, get_Length());
}

}  // namespace qmx
