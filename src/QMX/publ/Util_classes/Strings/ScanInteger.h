#pragma once

#include <climits>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "QMX/publ/Base/UChar.h"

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

/// Whether a run of decimal digits stands for more than 64 bits hold.
template <class Char>
bool ExceedsULLong(Char const* begin, Char const* end) {
    unsigned long long number = 0;
    for (; begin != end; ++begin) {
        if (__builtin_mul_overflow(number, 10u, &number) || __builtin_add_overflow(number, *begin - '0', &number))
            return true;
    }
    return false;
}

/// Four UTF-16 units as the lanes of one word, in which a digit's lane holds its value.
class DigitLanes {
public:
    static constexpr std::size_t kCount = 4;
    static constexpr unsigned kBase = 10'000;

    explicit DigitLanes(UChar const* units)
        : mWord((Lane(units, 0) | Lane(units, 1) | Lane(units, 2) | Lane(units, 3)) ^ '0' * kEachLane) {}

    /// A lane is at most 9 when it fits four bits, and still does with 6 added.
    bool AreAllDigits() const { return ((mWord | (mWord + 6 * kEachLane)) & 0xFFF0 * kEachLane) == 0; }
    /// The factor's lanes are 1000, 100, 10 and 1, so the product's top lane is the sum of the weighted digits.
    std::uint64_t Number() const { return mWord * 0x03E8'0064'000A'0001 >> 48; }

private:
    static constexpr std::uint64_t kEachLane = 0x0001'0001'0001'0001;
    static std::uint64_t Lane(UChar const* units, int index) { return std::uint64_t{units[index]} << 16 * index; }

    std::uint64_t mWord;
};

/// What a limit says of a text: only that reading stops there, or also that so many UTF-16 units are present.
enum class Limit { kAtMost, kPresent };

/// Reads white space, a sign and digits from no more than the first `limit` characters of a text, which may be null.
template <Limit kLimit = Limit::kAtMost, class Char>
[[gnu::always_inline]] inline Digits ScanInteger(Char const* text, std::size_t limit = SIZE_MAX) {
    if (!text) return {};
    auto const at = [&](std::size_t i) -> int { return i < limit ? text[i] : 0; };
    auto const digitAt = [&](std::size_t i) { return static_cast<unsigned>(text[i] - '0'); };

    std::size_t i = 0;
    if (at(0) <= ' ') [[unlikely]] {
        while (at(i) == ' ' || (at(i) >= '\t' && at(i) <= '\r')) ++i;
    }
    bool const negative = at(i) == '-';
    if (negative || at(i) == '+') ++i;

    std::size_t const first = i;
    unsigned long long magnitude = 0;
    if constexpr (kLimit == Limit::kPresent) {
        for (; i + DigitLanes::kCount <= limit; i += DigitLanes::kCount) {
            DigitLanes const lanes(text + i);
            if (!lanes.AreAllDigits()) break;
            magnitude = magnitude * DigitLanes::kBase + lanes.Number();
        }
    }
    for (; i < limit && digitAt(i) <= 9; ++i) magnitude = magnitude * 10 + digitAt(i);

    bool const mayOverflow = i - first > std::numeric_limits<unsigned long long>::digits10;
    return {magnitude, negative, mayOverflow && ExceedsULLong(text + first, text + i), i > first ? i : 0};
}

}  // namespace qmx
