/*
 * Formats numbers for the ISO texts of the time classes.
 */
#include "quor/builtins/time/iso_text.h"

namespace quor::internal {

std::string padded(int64_t number, size_t width) {
    std::string text = std::to_string(number);
    size_t const sign = number < 0 ? 1 : 0;
    if (size_t const digits = text.size() - sign; digits < width) text.insert(sign, width - digits, '0');
    return text;
}

std::string fraction_text(uint32_t nanoseconds) {
    if (nanoseconds == 0) return {};
    // Padding keeps the place value: 500000 becomes "000500000", and without its trailing zeros
    // ".0005".
    std::string const digits = padded(nanoseconds, 9);
    return '.' + digits.substr(0, digits.find_last_not_of('0') + 1);
}

}  // namespace quor::internal
