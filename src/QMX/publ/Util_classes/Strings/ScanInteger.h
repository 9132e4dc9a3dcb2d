#pragma once

#include <algorithm>
#include <climits>
#include <cstddef>
#include <cstdint>
#include <limits>

namespace qmx {

/// A decimal integer as it stands in a text.
struct Digits {
    unsigned long long magnitude = 0;
    bool negative = false;
    bool overflowed = false;
    std::size_t end = 0;  ///< The index after the last digit; 0 when there is no number.

    long long AsSigned() const {
        if (overflowed || magnitude > LLONG_MAX) return negative ? LLONG_MIN : LLONG_MAX;
        auto const value = static_cast<long long>(magnitude);
        return negative ? -value : value;
    }

    unsigned long long AsUnsigned() const {
        if (overflowed) return ULLONG_MAX;
        return negative ? 0 - magnitude : magnitude;
    }
};

/// Reads white space, a sign and digits from no more than the first `limit` characters of a text, which may be null.
template <class Char>
[[gnu::always_inline]] inline Digits ScanInteger(Char const* text, std::size_t limit = SIZE_MAX) {
    Digits digits;
    if (!text) return digits;
    auto const at = [&](std::size_t i) -> int { return i < limit ? text[i] : 0; };

    std::size_t i = 0;
    while (at(i) == ' ' || (at(i) >= '\t' && at(i) <= '\r')) ++i;
    digits.negative = at(i) == '-';
    if (at(i) == '-' || at(i) == '+') ++i;

    auto const digitAt = [&](std::size_t i) { return static_cast<unsigned>(text[i] - '0'); };
    std::size_t const first = i;
    std::size_t const cannotOverflow = std::min(limit, first + std::numeric_limits<unsigned long long>::digits10);
    for (; i < cannotOverflow && digitAt(i) <= 9; ++i) digits.magnitude = digits.magnitude * 10 + digitAt(i);
    for (; i < limit && digitAt(i) <= 9; ++i) {
        digits.overflowed |= __builtin_mul_overflow(digits.magnitude, 10u, &digits.magnitude);
        digits.overflowed |= __builtin_add_overflow(digits.magnitude, digitAt(i), &digits.magnitude);
    }
    if (i > first) digits.end = i;
    return digits;
}

}  // namespace qmx
