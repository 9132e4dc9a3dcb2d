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

template <class T>
constexpr std::size_t kUnitsRead = sizeof(T) == sizeof(long long) ? 20 : 11;
template <>
constexpr std::size_t kUnitsRead<unsigned int> = 10;

template <class Char>
std::size_t CharsAvailable(Char const* inBegin, Char const* inEnd) {
    if (!inEnd) return SIZE_MAX;
    return inEnd > inBegin ? static_cast<std::size_t>(inEnd - inBegin) : 0;
}

template <class Char>
bool HasTruePrefix(Char const* inText, std::size_t inLimit) {
    constexpr std::string_view kWord = "true";
    auto const matches = [](char inLetter, Char inChar) {
        return inChar == inLetter || inChar == inLetter - 'a' + 'A';
    };
    return inLimit >= kWord.size() && std::equal(kWord.begin(), kWord.end(), inText, matches);
}

template <class T, Limit kLimit = Limit::kAtMost, class Char>
T ParseInteger(Char const* inText, std::size_t inLimit) {
    if (!inText || inLimit == 0) return 0;
    if constexpr (std::is_same_v<T, bool>) {
        return inText[0] == '1' || HasTruePrefix(inText, inLimit);
    } else {
        Digits const digits = ScanInteger<kLimit>(inText, inLimit);
        if (digits.end == 0) [[unlikely]]
            return !std::is_same_v<T, unsigned char> && HasTruePrefix(inText, inLimit);
        if constexpr (std::is_unsigned_v<T> && sizeof(T) >= sizeof(int))
            return static_cast<T>(digits.AsUnsigned());
        else
            return static_cast<T>(digits.AsSigned());
    }
}

double ParseReal(char const* inText) { return inText && HasTruePrefix(inText, SIZE_MAX) ? 1.0 : va_atof(inText); }

}  // namespace

template <class T>
ShortText PrintNumber(T inValue) {
    std::array<char, ShortText::kCapacity> chars;
    char* end = nullptr;
    if constexpr (std::is_floating_point_v<T>) {
        end = va_ftoa(inValue, chars.data());
        for (char& c : std::span(chars.data(), end))
            if (c >= 'a') c -= 'a' - 'A';
    } else {
        end = std::to_chars(chars.data(), chars.data() + chars.size(), +inValue).ptr;
    }
    return ShortText({chars.data(), end});
}

template <class T>
ShortText PrintFixed(T inValue, FixedLayout const& inLayout) {
    if (std::isnan(inValue)) inValue = std::fabs(inValue);

    std::array<char, kMaxFixedChars> chars;
    auto const print = [&](auto... inForm) {
        return std::string_view(chars.data(),
                                std::to_chars(chars.data(), chars.data() + chars.size(), inValue, inForm...).ptr);
    };
    std::string_view number = print(std::chars_format::fixed, std::min(inLayout.scale, kMaxDecimals));
    std::size_t indivisible = std::min(number.find('.'), number.size());
    if (indivisible > inLayout.maxChars) {
        number = print(std::chars_format::scientific);
        indivisible = number.size();
    }

    auto const paddingTo = [&](std::size_t inWidth) { return inWidth - std::min(inWidth, number.size()); };
    std::size_t padding = paddingTo(inLayout.width);
    if (padding + indivisible > inLayout.maxChars) padding = paddingTo(inLayout.maxChars);

    number = number.substr(0, inLayout.maxChars - padding);
    if (number.ends_with('.')) number.remove_suffix(1);
    return ShortText().Append(' ', padding).Append(number);
}

template <class T>
T ParseNumber(char const* inBegin, char const* inEnd) {
    if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(inEnd ? ParseReal(std::string(BoundedText(inBegin, inEnd)).c_str()) : ParseReal(inBegin));
    else
        return ParseInteger<T>(inBegin, CharsAvailable(inBegin, inEnd));
}

template <class T>
T ParseNumber(UChar const* inBegin, UChar const* inEnd) {
    if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(ParseReal(NarrowedText<kMaxRealChars>(inBegin, inEnd).c_str()));
    else if (inEnd)
        return ParseInteger<T, Limit::kPresent>(inBegin, std::min(CharsAvailable(inBegin, inEnd), kUnitsRead<T>));
    else
        return ParseInteger<T>(inBegin, kUnitsRead<T>);
}

bool StartsWithTrue(std::string_view inText) { return HasTruePrefix(inText.data(), inText.size()); }

template ShortText PrintFixed(float, FixedLayout const&);
template ShortText PrintFixed(double, FixedLayout const&);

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
