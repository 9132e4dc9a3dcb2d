#pragma once

#include <string_view>

#include "QMX/publ/Values/Numbers/ShortText.h"

/// How values print and read numbers, whatever the process's locale. The templates exist for the ten native
/// forms: `bool`, `unsigned char`, `short`, `int`, `long long` and the unsigned twins of those three, `float`
/// and `double`.

namespace qmx {

/// The most UTF-16 units that are read as a floating-point number.
inline constexpr std::size_t kMaxRealChars = 40;

/// Integers in decimal, `bool` as "1" or "0", floating-point numbers as "%G" prints them.
template <class T>
ShortText PrintNumber(T value);

struct FixedLayout {
    std::size_t width;     ///< Shorter text is padded with spaces on the left.
    int scale;             ///< Digits after the decimal point.
    std::size_t maxChars;  ///< Longer text is cut.
};

/// A `float` or `double` as "%*.*f" prints it, cut to the layout's limit. The cut never takes from the integer
/// part: the padding gives way first, and an integer part that is too long by itself brings the exponent form.
template <class T>
ShortText PrintFixed(T value, FixedLayout const& layout);

/// The number at the start of a text, read as the C library reads it and then converted to `T`; 0 when there is
/// none or the text is null. The text stops at its terminator, or at `end` if that is given and comes first.
///
/// A text that starts with the word true is 1, except as an `unsigned char`. A `bool` is true for that word and
/// for a leading "1" only.
template <class T>
T ParseNumber(char const* begin, char const* end = nullptr);

/// The same, but only the first units are read: 10 for `unsigned int`, 20 for 64-bit integers, 40 for
/// floating-point numbers and 11 for the others. With an end, all units before it must be present.
template <class T>
T ParseNumber(UChar const* begin, UChar const* end = nullptr);

/// `ParseNumber` of a zero-terminated text, with the type taken from the target.
template <class T, class Char>
void Convert_Str_To_Type(Char const* text, T* value) {
    *value = ParseNumber<T>(text);
}

/// Whether the first four characters are "true" in any letter case.
bool StartsWithTrue(std::string_view text);

}  // namespace qmx
