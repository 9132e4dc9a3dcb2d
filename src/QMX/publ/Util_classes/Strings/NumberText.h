#pragma once

#include <locale.h>

#include <array>
#include <concepts>
#include <type_traits>

#include "QMX/publ/Base/UChar.h"

// Numbers to and from decimal text, in the forms of the C library but whatever the process's locale.
//
// A reader skips leading white space, takes the number that follows and gives 0 for a null text or
// no number. Out of range, 64-bit results saturate and 32-bit results are the low half of those.
// A writer terminates its text and returns the terminator's position; floats are written as by "%g".

namespace qmx {

int va_atol(char const* text);
unsigned va_atoul(char const* text);
/// Reads a leading "0x" as hexadecimal and a leading "0" as octal.
long long va_atoll(char const* text);
unsigned long long va_atoull(char const* text);
/// The words for NaN and infinity count only when nothing follows them.
double va_atof(char const* text);

char* va_ltoa(int value, char* out);
char* va_ultoa(unsigned value, char* out);
char* va_lltoa(long long value, char* out);
char* va_ulltoa(unsigned long long value, char* out);
char* va_ftoa(double value, char* out);

/// Looks at the first 11 units only.
int u_utol(UChar const* text);
/// Looks at the first 10 units only.
unsigned u_ustoul(UChar const* text);
/// Looks at the first 20 units only. Always decimal.
long long u_utoll(UChar const* text);
/// Looks at the first 20 units only.
unsigned long long u_ustoull(UChar const* text);
/// Looks at the first 40 units only.
double u_utof(UChar const* text);

UChar* u_ltou(int value, UChar* out);
UChar* u_ultous(unsigned value, UChar* out);
UChar* u_lltou(long long value, UChar* out);
UChar* u_ulltous(unsigned long long value, UChar* out);
UChar* u_ftos(double value, UChar* out);

/// For a scope, has other libraries read and write the numbers of this thread in the same forms.
class StPlainNumbers {
public:
    StPlainNumbers();
    StPlainNumbers(StPlainNumbers const&) = delete;
    StPlainNumbers& operator=(StPlainNumbers const&) = delete;
    ~StPlainNumbers();

private:
    locale_t mSaved;
};

/// The decimal text of an integer, held in the object itself.
template <class Char>
class DecimalText {
public:
    template <std::integral Integer>
    explicit DecimalText(Integer value) {
        using Widest = std::conditional_t<std::is_signed_v<Integer>, long long, unsigned long long>;
        mLength = static_cast<int>(Write(Widest{value}, mText.data()) - mText.data());
    }

    Char const* c_str() const { return mText.data(); }
    operator Char const*() const { return c_str(); }
    int length() const { return mLength; }

private:
    static char* Write(long long value, char* out) { return va_lltoa(value, out); }
    static char* Write(unsigned long long value, char* out) { return va_ulltoa(value, out); }
    static UChar* Write(long long value, UChar* out) { return u_lltou(value, out); }
    static UChar* Write(unsigned long long value, UChar* out) { return u_ulltous(value, out); }

    std::array<Char, 22> mText;
    int mLength;
};

using ToCharPtr = DecimalText<char>;
using ToUCharPtr = DecimalText<UChar>;

}  // namespace qmx
