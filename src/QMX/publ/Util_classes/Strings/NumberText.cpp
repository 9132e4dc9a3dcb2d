#include "QMX/publ/Util_classes/Strings/NumberText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <climits>
#include <cmath>
#include <cstdlib>

#include "QMX/publ/Util_classes/Strings/ScanInteger.h"

namespace qmx {
namespace {

locale_t PlainLocale() {
    static locale_t const locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

template <class Number, class Char>
Char* WriteNumber(Number value, Char* out) {
    constexpr int kSignificantDigits = 6;
    char text[24];
    char* end;
    if constexpr (std::floating_point<Number>) {
        // The sign of a NaN is an accident of the processor.
        if (std::isnan(value)) value = std::fabs(value);
        end = std::to_chars(text, std::end(text), value, std::chars_format::general, kSignificantDigits).ptr;
    } else {
        end = std::to_chars(text, std::end(text), value).ptr;
    }
    out = std::copy(text, end, out);
    *out = 0;
    return out;
}

}  // namespace

StPlainNumbers::StPlainNumbers() : mSaved(uselocale(PlainLocale())) {}

StPlainNumbers::~StPlainNumbers() { uselocale(mSaved); }

int va_atol(char const* text) { return static_cast<int>(ScanInteger(text).AsSigned()); }
unsigned va_atoul(char const* text) { return static_cast<unsigned>(ScanInteger(text).AsUnsigned()); }
long long va_atoll(char const* text) { return text ? strtoll_l(text, nullptr, 0, PlainLocale()) : 0; }
unsigned long long va_atoull(char const* text) { return ScanInteger(text).AsUnsigned(); }

double va_atof(char const* text) {
    if (!text) return 0.0;
    char* end;
    double const number = strtod_l(text, &end, PlainLocale());
    // The C library also reads "Nancy" and "nan(1)" as NaN, and "infant" as infinity.
    bool const isWord = !std::isfinite(number) && !std::isdigit(static_cast<unsigned char>(end[-1]));
    return isWord && (*end || end[-1] == ')') ? 0.0 : number;
}

char* va_ltoa(int value, char* out) { return WriteNumber(value, out); }
char* va_ultoa(unsigned value, char* out) { return WriteNumber(value, out); }
char* va_lltoa(long long value, char* out) { return WriteNumber(value, out); }
char* va_ulltoa(unsigned long long value, char* out) { return WriteNumber(value, out); }
char* va_ftoa(double value, char* out) { return WriteNumber(value, out); }

int u_utol(UChar const* text) { return static_cast<int>(ScanInteger(text, 11).AsSigned()); }
unsigned u_ustoul(UChar const* text) { return static_cast<unsigned>(ScanInteger(text, 10).AsUnsigned()); }
long long u_utoll(UChar const* text) { return ScanInteger(text, 20).AsSigned(); }
unsigned long long u_ustoull(UChar const* text) { return ScanInteger(text, 20).AsUnsigned(); }

double u_utof(UChar const* text) {
    constexpr std::size_t kLimit = 40;
    char ascii[kLimit + 1] = {};
    for (std::size_t i = 0; text && i < kLimit && text[i] != 0 && text[i] <= SCHAR_MAX; ++i) {
        ascii[i] = static_cast<char>(text[i]);
    }
    return va_atof(ascii);
}

UChar* u_ltou(int value, UChar* out) { return WriteNumber(value, out); }
UChar* u_ultous(unsigned value, UChar* out) { return WriteNumber(value, out); }
UChar* u_lltou(long long value, UChar* out) { return WriteNumber(value, out); }
UChar* u_ulltous(unsigned long long value, UChar* out) { return WriteNumber(value, out); }
UChar* u_ftos(double value, UChar* out) { return WriteNumber(value, out); }

}  // namespace qmx
