#include "QMX/publ/Util_classes/Streams/Text_Stream.h"

#include <algorithm>
#include <array>
#include <span>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {
namespace {

constexpr size_t kLongestNumber = 40;

/// How a type is written, how it is read, and the most characters that one value of it takes from the stream.
template <auto kPrint, auto kParse, size_t kLength>
struct Form {
    static constexpr auto print = kPrint;
    static constexpr auto parse = kParse;
    static constexpr size_t length = kLength;
};

// clang-format off
template <class T> struct NumberForm;
template <> struct NumberForm<bool>               : Form<u_ltou,    u_utol,    7> {};
template <> struct NumberForm<unsigned char>      : Form<u_ltou,    u_utol,    3> {};
template <> struct NumberForm<short>              : Form<u_ltou,    u_utol,    6> {};
template <> struct NumberForm<unsigned short>     : Form<u_ultous,  u_ustoul,  5> {};
template <> struct NumberForm<int>                : Form<u_ltou,    u_utol,    11> {};
template <> struct NumberForm<unsigned int>       : Form<u_ultous,  u_ustoul,  10> {};
template <> struct NumberForm<float>              : Form<u_ftos,    u_utof,    20> {};
template <> struct NumberForm<double>             : Form<u_ftos,    u_utof,    kLongestNumber> {};
template <> struct NumberForm<long long>          : Form<u_lltou,   u_utoll,   20> {};
template <> struct NumberForm<unsigned long long> : Form<u_ulltous, u_ustoull, 20> {};
// clang-format on

bool IsSpace(UChar unit) { return unit == ' ' || unit == '\t' || unit == '\n'; }

std::span<UChar const> Units(UChar const* text, int count) {
    if (!text) return {};
    return {text, count < 0 ? static_cast<size_t>(pku_strlen(text)) : static_cast<size_t>(count)};
}

}  // namespace

I_OStream& Text_Stream::put(UChar const* text, int count) {
    std::span<UChar const> const units = Units(text, count);
    if (std::ranges::find(units, '\n') == units.end()) {
        PutIt(text, static_cast<int>(units.size()));
        return *this;
    }

    UString stored;
    stored.reserve(units.size());
    for (UChar const unit : units) {
        if (unit == '\n') {
            stored += mEndOfLine.view();
        } else {
            stored += unit;
        }
    }
    PutIt(stored.data(), static_cast<int>(stored.size()));
    return *this;
}

I_OStream& Text_Stream::put(char const* text, int count) {
    StToUTF16 const converted(text, count);
    return put(converted.c_str(), converted.length());
}

I_IStream& Text_Stream::get(void* buffer, uint32_t count) {
    DoGet(buffer, count);
    return *this;
}

I_IStream& Text_Stream::get(UChar* buffer, int count) {
    DoGet(buffer, std::max(count, 0) * sizeof(UChar));
    return *this;
}

void Text_Stream::PutIt(UChar const* text, int count) {
    uint32_t const bytes = Units(text, count).size_bytes();
    if (bytes != 0 && DoPut(text, bytes) < bytes) Overflow();
}

UChar Text_Stream::GetChar() { return ReadChar().value_or(0); }

void Text_Stream::SkipSpaces() {
    std::optional<UChar> unit = ReadChar();
    while (unit && IsSpace(*unit)) unit = ReadChar();
    if (unit) UnGet();
}

I_OStream& Text_Stream::PutScalar(Scalar::Value value) {
    std::visit([this](auto scalar) { PutValue(scalar); }, value);
    return *this;
}

I_IStream& Text_Stream::GetScalar(Scalar::Pointer target) {
    std::visit([this](auto* scalar) { GetValue(*scalar); }, target);
    return *this;
}

template <class T>
void Text_Stream::PutValue(T value) {
    std::array<UChar, kLongestNumber + 1> text;
    UChar const* const end = NumberForm<T>::print(value, text.data());
    PutIt(text.data(), static_cast<int>(end - text.data()));
}

void Text_Stream::PutValue(char value) {
    UChar const unit = pFromDefaultCPToUnicode(value);
    put(&unit, 1);
}

template <class T>
void Text_Stream::GetValue(T& value) {
    value = StrToNum<T, NumberForm<T>::length>(NumberForm<T>::parse);
}

void Text_Stream::GetValue(char& value) {
    if (std::optional<UChar> const unit = ReadUnit()) value = pFromUnicodeToDefaultCP(*unit);
}

template <class T, size_t kMostCharacters, class Parse>
T Text_Stream::StrToNum(Parse parse) {
    SkipSpaces();
    std::optional<UChar> unit = GetChar();
    if (!pku_isdigit(*unit) && unit != '-' && unit != '+') throw xExternalError(kErrStreamNotANumber, "");

    std::array<UChar, kMostCharacters + 1> text{};
    for (size_t length = 0; length < kMostCharacters && unit && !IsSpace(*unit); ++length) {
        text[length] = *unit;
        unit = ReadCharUnlessAtEnd();
    }
    return static_cast<T>(parse(text.data()));
}

std::optional<UChar> Text_Stream::ReadUnit() {
    UChar unit = 0;
    if (DoGet(&unit, sizeof unit) == sizeof unit) return unit;
    Underflow();
    return std::nullopt;
}

std::optional<UChar> Text_Stream::ReadChar() {
    std::optional<UChar> unit = ReadUnit();
    if (unit == '\r') unit = '\n';
    return unit;
}

std::optional<UChar> Text_Stream::ReadCharUnlessAtEnd() {
    try {
        return ReadChar();
    } catch (xOSFileError const& error) {
        if (error.get_ErrorCode() != kErrEndOfFile && error.get_ErrorCode() != kErrReadPastPages) throw;
        return std::nullopt;
    }
}

}  // namespace qmx
