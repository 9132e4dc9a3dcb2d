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

Value_string::Value_string(int maxChars, smart_ptr<I_Localizable> localizable, COMPARE_TYPE compareType)
    : mLocalizable(localizable ? localizable.get() : GetLocalizableSys_Shared().get()), mCompareType(compareType) {
    if (maxChars != -1) mBuffer = TextBuffer(BufferSizeFor(static_cast<unsigned int>(maxChars)));
}

I_Value_Ptr Value_string::Clone(bool copyData) const { return CloneText(*this, copyData, mCompareType); }

I_Value_Ptr Value_string_null::Clone(bool copyData) const { return CloneText(*this, copyData, get_CompareType()); }

void Value_string::TakeShapeOf(Value_string const& source, COMPARE_TYPE compareType) {
    mBuffer = TextBuffer(source.get_Allocated(), source.get_IsSingleByte());
    put_IsRemote(source.get_IsRemote());
    mLocalizable = source.mLocalizable;
    mCompareType = compareType;
}

// Description

bool Value_string::put_Allocated(unsigned int bytes) {
    if (bytes != mBuffer.capacity()) Allocate(bytes);
    return true;
}

void Value_string::put_ByteLength(unsigned int bytes) {
    mBuffer.EndAt(bytes);
    ZeroFixedTail();
}

void Value_string::ZeroFixedTail() {
    if (get_Type() == kTypeString) mBuffer.ZeroTail();
}

VALUE_CATEGORY Value_string::get_Category() const { return VALUE_CATEGORY::String; }

void Value_string::put_IsNull(bool isNull) {
    if (isNull) mBuffer.EndAt(0);
}

unsigned int Value_string::get_Length() const { return get_ByteLength() / mBuffer.charSize(); }

unsigned int Value_string::get_MaxChars() const { return mBuffer.capacity() / 2 - 1; }

unsigned int Value_string::get_StorageSize() const {
    return mBuffer.capacity() - std::min(mBuffer.capacity(), mBuffer.charSize());
}

unsigned int Value_string::get_Type() const { return kTypeString; }

COMPARE_TYPE Value_string::get_CompareType() const { return mCompareType; }

void Value_string::put_CompareType(COMPARE_TYPE compareType) { mCompareType = compareType; }

// The buffer

void Value_string::Allocate(unsigned int bytes) { mBuffer = TextBuffer(bytes, get_IsSingleByte()); }

TextBuffer Value_string::FitBuffer(std::uint64_t) { return {}; }

char* Value_string::LocateEnd() {
    auto const lengthToZero = [](auto text) { return std::min(text.find(char{0}), text.size()); };
    mBuffer.EndAt(mBuffer.Room());
    mBuffer.EndAt(get_IsSingleByte() ? lengthToZero(mBuffer.view()) : lengthToZero(mBuffer.units()) * sizeof(UChar));
    return end();
}

void Value_string::StoreText(std::string_view bytes, bool singleByte) {
    TextBuffer const replaced = FitBuffer(BufferSizeFor(bytes.size() / (singleByte ? 1 : sizeof(UChar))));
    mBuffer.Store(bytes, singleByte);
}

void Value_string::StoreEmptyText() {
    StoreText({}, get_IsSingleByte());
    put_IsNull(false);
}

// Reading the text

String Value_string::get_String(int limit) const { return mBuffer.ToString(limit); }

char* Value_string::get_String(char* buffer, int maxChars) const {
    if (!buffer || maxChars < 1) return buffer;
    if (get_IsRemote() && !get_IsSingleByte()) return nullptr;
    return EncodeText(buffer, maxChars, nullptr);
}

char* Value_string::get_String(char* buffer, int bufferLength, I_Converter* converter) const {
    if (!buffer || bufferLength < 1) return buffer;
    return EncodeText(buffer, bufferLength - 1, converter);
}

char* Value_string::EncodeText(char* buffer, int capacity, I_Converter* converter) const {
    char* const last = get_IsSingleByte()
                           ? buffer + mBuffer.view().copy(buffer, static_cast<std::size_t>(capacity))
                           : mLocalizable->ConvertFromUnicode(mBuffer.units().data(), ClampedCount(get_Length()),
                                                              buffer, capacity, converter);
    *last = 0;
    return last;
}

UChar* Value_string::get_String(UChar* buffer, int maxChars) const {
    if (!buffer || maxChars < 1 || !begin()) return buffer;
    UChar* const last = buffer + WideText(*this).terminated().copy(buffer, static_cast<std::size_t>(maxChars));
    *last = 0;
    return last;
}

// Storing text

void Value_string::put_String(String const& text) {
    if (!text.isSingleByte()) return put_String(text.c_str(), text.end());
    char const* const bytes = text.getBufferA();
    put_String(bytes, bytes + text.length());
}

void Value_string::put_String(UChar const* begin, UChar const* end) { Assign(begin, end); }

void Value_string::put_String(char const* begin, char const* end) { put_String(begin, end, nullptr); }

void Value_string::put_String(char const* begin, char const* end, I_Converter* converter) {
    if (!begin) return put_IsNull(true);
    if (get_IsRemote())
        StoreText(TextRange(begin, end), true);
    else
        DecodeText(TextRange(begin, end), InputConverter(converter));
    put_IsNull(false);
}

I_Converter* Value_string::InputConverter(I_Converter* preferred) const {
    if (preferred) return preferred;
    if (I_Converter* const own = mLocalizable->get_IOConverter()) return own;
    return GetLocalizableSys_Shared()->get_IOConverter();
}

void Value_string::DecodeText(std::string_view bytes, I_Converter* converter) {
    mBuffer.Write([&](UChar* buffer, unsigned int room) {
        return mLocalizable->ConvertToUnicode(bytes.data(), TextLength(bytes.size()), buffer, ClampedCount(room),
                                              converter);
    });
}

UChar* Value_string::Assign(UChar const* begin, UChar const* end) {
    if (begin) DoAssign(begin, end);
    put_IsNull(!begin);
    return reinterpret_cast<UChar*>(mBuffer.begin());
}

void Value_string::DoAssign(UChar const* begin, UChar const* end) { StoreText(BytesOf(TextRange(begin, end)), false); }

bool Value_string::AssignDatum(I_Value const& source) {
    if (source.get_Type() != get_Type()) return Value_Base::AssignDatum(source);
    if (get_IsRemote() && HoldsSingleByteText(source))
        StoreText(BytesOf(source), true);
    else
        StoreText(BytesOf(WideText(source).view()), false);
    return true;
}

void Value_string::DoAssignFromUTF16(Value_string const* source, I_Converter* converter) {
    bool const isNull = source->get_IsNull();
    if (!isNull) {
        WideText const text(*source);
        StFromUTF16 const narrow(text.view().data(), ClampedCount(text.view().size()), converter);
        std::uint64_t const terminated = (narrow.view().size() + 3) & ~std::uint64_t{1};
        FitBuffer(std::max<std::uint64_t>(source->get_ByteLength() + 1, terminated));
        mBuffer.Store(narrow.view(), true);
        ZeroFixedTail();
    }
    put_IsNull(isNull);
}

void Value_string::StoreConverted(UStringView text) {
    mBuffer.Store(BytesOf(text), false);
    ZeroFixedTail();
}

void Value_string::StoreConverted(ShortText const& text) {
    mBuffer.Write([&](UChar* buffer, unsigned int room) { return text.CopyTo(buffer, room); });
    ZeroFixedTail();
}

void Value_string::FromBinaryRepresentation(char const* data) {
    std::string_view const bytes = FlatFormBytes(data);
    if (bytes.empty()) return StoreEmptyText();
    mBuffer.Reserve(bytes.size());
    mBuffer.Store(bytes, get_IsSingleByte());
    put_IsNull(false);
}

// Numbers and sequences

// Optimised programs inline the accessors, which then call these two.
template <class T>
[[gnu::used]] void Value_string::StoreNumber(T value) {
    FitBuffer(BufferSizeFor(kNumberRoom<T>));
    StoreConverted(PrintFor(*this, value));
    put_IsNull(false);
}

template <class T>
[[gnu::used]] T Value_string::LoadNumber() const {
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
