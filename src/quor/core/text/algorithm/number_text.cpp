/*
 * Converts between numbers and text on top of the C readers and `std::to_chars`. The integer
 * readers skip blanks, choose the base from the prefix and share one routine that detects sign,
 * overflow and missing digits. Floating-point reading switches the thread to the "C" locale for
 * the length of one call, while writing does not depend on a locale.
 */
#include "quor/core/text/algorithm/number_text.h"

#include <locale.h>

#include <array>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <new>
#include <string_view>

namespace quor::internal {
namespace {

char const* after_blanks(char const* text) { return text + std::strspn(text, " \t\n\v\f\r"); }

bool has_hex_prefix(char const* text) { return text[0] == '0' && (text[1] == 'x' || text[1] == 'X'); }

std::optional<integer_reading> read_in_base(char const* text, int base) {
    bool const is_signed = *after_blanks(text) == '-';
    char* tail = nullptr;
    // `strtoll` and `strtoull` set `errno` on overflow but do not clear it on success, so an old
    // ERANGE would reject a good number.
    errno = 0;
    // A negative number must fit the signed range, while any other may use all 64 bits. "-1" gives
    // a value with every bit set and `is_signed` true.
    uint64_t const bits =
        is_signed ? static_cast<uint64_t>(std::strtoll(text, &tail, base)) : std::strtoull(text, &tail, base);
    if (tail == text || errno == ERANGE) return std::nullopt;
    return integer_reading{bits, is_signed, tail};
}

std::string digits_of(auto value, int base) {
    // Base 2 needs the most room: 64 digits and a minus.
    std::array<char, 1 + 64> buffer;
    return {buffer.data(), std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, base).ptr};
}

locale_t make_c_locale() {
    locale_t const locale = newlocale(LC_ALL_MASK, "C", locale_t());
    if (!locale) throw std::bad_alloc();
    return locale;
}

}  // namespace

std::optional<integer_reading> read_integer(char const* text) noexcept {
    text = after_blanks(text);
    // The base is given outright because base 0 would read a leading zero as octal; here "010" is
    // ten.
    return read_in_base(text, has_hex_prefix(*text == '-' ? text + 1 : text) ? 16 : 10);
}

std::optional<integer_reading> read_integer_strictly(char const* text) noexcept {
    text = after_blanks(text);
    return has_hex_prefix(text) && text[2] != '\0' ? read_in_base(text + 2, 16) : read_integer(text);
}

std::optional<float_reading> read_float(char const* text) {
    static locale_t const c_locale = make_c_locale();
    char* tail = nullptr;
    // `uselocale` affects only the calling thread, and the previous locale is back in place before
    // either return.
    locale_t const previous = uselocale(c_locale);
    double const value = std::strtod(text, &tail);
    uselocale(previous);
    if (tail == text) return std::nullopt;
    return float_reading{value, tail};
}

std::string integer_text(int64_t value, int base) { return digits_of(value, base); }
std::string integer_text(uint64_t value, int base) { return digits_of(value, base); }

std::string float_text(double value) {
    if (std::isnan(value)) return "nan";
    if (std::isinf(value)) return value < 0 ? "-inf" : "inf";

    constexpr int kDecimals = 6;
    // The largest double has 309 digits before the point. The literal's size covers the minus, one
    // digit, the point and a NUL, which leaves one character to spare.
    std::array<char, sizeof "-0." + std::numeric_limits<double>::max_exponent10 + kDecimals> buffer;
    auto const written =
        std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, std::chars_format::fixed, kDecimals);
    std::string_view text(buffer.data(), written.ptr);
    // 0.5 is written as "0.500000" and ends as ".5". Zero loses all its characters on the way, so
    // the last line restores "0". The point stops the trimming of zeros, which keeps 100 from
    // becoming "1".
    if (text.starts_with("0.")) text.remove_prefix(1);
    while (text.ends_with('0')) text.remove_suffix(1);
    if (text.ends_with('.')) text.remove_suffix(1);
    return text.empty() ? "0" : std::string(text);
}

}  // namespace quor::internal
