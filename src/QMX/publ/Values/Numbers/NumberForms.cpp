/*
 * Converts numbers to text and back for the value classes. Printing fills a local buffer and
 * returns a `ShortText`: `PrintNumber` gives the plain form, `PrintFixed` fits a number into a
 * width, a scale and a character limit. Parsing first settles how many units may be read and then
 * goes to `ParseInteger` or `ParseReal`, both of which also know the word "true".
 */
#include "QMX/publ/Values/Numbers/NumberForms.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <span>
#include <string>

#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Util_classes/Strings/ScanInteger.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"

namespace qmx {
namespace {

using DoubleLimits = std::numeric_limits<double>;

/// Beyond this many decimals every double has only zeros.
constexpr int kMaxDecimals = DoubleLimits::digits - DoubleLimits::min_exponent;
/// A sign, the longest integer part, the point and the decimals.
constexpr std::size_t kMaxFixedChars = 1 + (DoubleLimits::max_exponent10 + 1) + 1 + kMaxDecimals;

// Room for the longest number: 20 units hold 18446744073709551615, or a sign and 19 digits; 11
// hold -2147483648; 10 hold 4294967295.
template <class T>
constexpr std::size_t kUnitsRead = sizeof(T) == sizeof(long long) ? 20 : 11;
template <>
constexpr std::size_t kUnitsRead<unsigned int> = 10;

// Without `end` only the terminator stops the reading. An `end` before `begin` counts as 0, since
// the negative difference would become a huge unsigned number.
template <class Char>
std::size_t CharsAvailable(Char const* begin, Char const* end) {
    if (!end) return SIZE_MAX;
    return end > begin ? static_cast<std::size_t>(end - begin) : 0;
}

// Ignores case and whatever follows the word. In a terminated text shorter than the word, the
// terminator is a mismatch and ends the comparison, so `SIZE_MAX` is a valid limit there.
template <class Char>
bool HasTruePrefix(Char const* text, std::size_t limit) {
    constexpr std::string_view kWord = "true";
    auto const matches = [](char letter, Char character) {
        return character == letter || character == letter - 'a' + 'A';
    };
    return limit >= kWord.size() && std::equal(kWord.begin(), kWord.end(), text, matches);
}

template <class T, Limit kLimit = Limit::kAtMost, class Char>
T ParseInteger(Char const* text, std::size_t limit) {
    if (!text || limit == 0) return 0;
    if constexpr (std::is_same_v<T, bool>) {
        // Only the first character counts as a digit: "10" is true, "2" is false.
        return text[0] == '1' || HasTruePrefix(text, limit);
    } else {
        Digits const digits = ScanInteger<kLimit>(text, limit);
        // No digits were found: "true" gives 1, except for `unsigned char`, and other text gives
        // 0.
        if (digits.end == 0) [[unlikely]]
            return !std::is_same_v<T, unsigned char> && HasTruePrefix(text, limit);
        if constexpr (std::is_unsigned_v<T> && sizeof(T) >= sizeof(int))
            return static_cast<T>(digits.AsUnsigned());
        else
            return static_cast<T>(digits.AsSigned());
    }
}

// Needs a terminated text, so callers with a bounded range make a copy first.
double ParseReal(char const* text) { return text && HasTruePrefix(text, SIZE_MAX) ? 1.0 : va_atof(text); }

}  // namespace

template <class T>
ShortText PrintNumber(T value) {
    std::array<char, ShortText::kCapacity> chars;
    char* end = nullptr;
    if constexpr (std::is_floating_point_v<T>) {
        end = va_ftoa(value, chars.data());
        // Raises lower-case letters, such as the "e" of an exponent, to capitals.
        for (char& c : std::span(chars.data(), end))
            if (c >= 'a') c -= 'a' - 'A';
    } else {
        // The unary plus promotes `bool` to `int`, because `std::to_chars` does not accept `bool`;
        // true prints as 1.
        end = std::to_chars(chars.data(), chars.data() + chars.size(), +value).ptr;
    }
    return ShortText({chars.data(), end});
}

template <class T>
ShortText PrintFixed(T value, FixedLayout const& layout) {
    // Clears the sign of a NaN, which would otherwise print as "-nan".
    if (std::isnan(value)) value = std::fabs(value);

    std::array<char, kMaxFixedChars> chars;
    // Each call overwrites the same buffer, so a view from an earlier call must not be used
    // afterwards.
    auto const print = [&](auto... form) {
        return std::string_view(chars.data(),
                                std::to_chars(chars.data(), chars.data() + chars.size(), value, form...).ptr);
    };
    // The cap on the scale keeps the longest fixed form within `kMaxFixedChars`.
    std::string_view number = print(std::chars_format::fixed, std::min(layout.scale, kMaxDecimals));
    // Decimals may be cut off but the sign and integer part may not. For 1e20 with `maxChars` 15,
    // the 21 digits do not fit and the number becomes "1e+20".
    std::size_t indivisible = std::min(number.find('.'), number.size());
    if (indivisible > layout.maxChars) {
        number = print(std::chars_format::scientific);
        indivisible = number.size();
    }

    auto const paddingTo = [&](std::size_t width) { return width - std::min(width, number.size()); };
    std::size_t padding = paddingTo(layout.width);
    // Padding gives way before the integer part does. For "12.50" and width 10, `maxChars` 6
    // reduces the padding from 5 to 1. With `maxChars` 8 the padding stays 5, three characters
    // remain, and "12." loses its point. Padding never exceeds `maxChars`, so the subtraction
    // below cannot wrap.
    if (padding + indivisible > layout.maxChars) padding = paddingTo(layout.maxChars);

    number = number.substr(0, layout.maxChars - padding);
    if (number.ends_with('.')) number.remove_suffix(1);
    return ShortText().Append(' ', padding).Append(number);
}

template <class T>
T ParseNumber(char const* begin, char const* end) {
    if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(end ? ParseReal(std::string(BoundedText(begin, end)).c_str()) : ParseReal(begin));
    else
        return ParseInteger<T>(begin, CharsAvailable(begin, end));
}

// Integers are read in place, at most `kUnitsRead` units; floating-point text is first narrowed
// into a terminated 8-bit copy.
template <class T>
T ParseNumber(UChar const* begin, UChar const* end) {
    if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(ParseReal(NarrowedText<kMaxRealChars>(begin, end).c_str()));
    else if (end)
        return ParseInteger<T, Limit::kPresent>(begin, std::min(CharsAvailable(begin, end), kUnitsRead<T>));
    else
        return ParseInteger<T>(begin, kUnitsRead<T>);
}

bool StartsWithTrue(std::string_view text) { return HasTruePrefix(text.data(), text.size()); }

template ShortText PrintFixed(float, FixedLayout const&);
template ShortText PrintFixed(double, FixedLayout const&);

// The templates are defined only in this source file, so a type can be used elsewhere only if it
// is listed below.
#define QMX_INSTANTIATE_NUMBER_FORMS(T)                  \
    template ShortText PrintNumber(T);                   \
    template T ParseNumber<T>(char const*, char const*); \
    template T ParseNumber<T>(UChar const*, UChar const*)

QMX_INSTANTIATE_NUMBER_FORMS(bool);
QMX_INSTANTIATE_NUMBER_FORMS(unsigned char);
QMX_INSTANTIATE_NUMBER_FORMS(short);
QMX_INSTANTIATE_NUMBER_FORMS(unsigned short);
QMX_INSTANTIATE_NUMBER_FORMS(int);
QMX_INSTANTIATE_NUMBER_FORMS(unsigned int);
QMX_INSTANTIATE_NUMBER_FORMS(long long);
QMX_INSTANTIATE_NUMBER_FORMS(unsigned long long);
QMX_INSTANTIATE_NUMBER_FORMS(float);
QMX_INSTANTIATE_NUMBER_FORMS(double);

}  // namespace qmx
