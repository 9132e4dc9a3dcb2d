#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <numeric>
#include <type_traits>

#include "QMX/publ/Sets/SetOperation.h"

/// The kernels without vector instructions. They also finish what is left after the last whole vector.
namespace qmx::simd::plain {

template <class T>
T load(void const* unaligned) {
    T value;
    std::memcpy(&value, unaligned, sizeof value);
    return value;
}

template <SetOperation operation, class Word>
constexpr Word combined(Word a, Word b) {
    if constexpr (operation == SetOperation::kUnion) return a | b;
    if constexpr (operation == SetOperation::kIntersection) return a & b;
    if constexpr (operation == SetOperation::kDifference) return a & ~b;
    return a ^ b;
}

template <SetOperation operation>
void combine(uint8_t* destination, uint8_t const* source, size_t n) {
    size_t i = 0;
    for (; i + sizeof(uint64_t) <= n; i += sizeof(uint64_t)) {
        uint64_t const word = combined<operation>(load<uint64_t>(destination + i), load<uint64_t>(source + i));
        std::memcpy(destination + i, &word, sizeof word);
    }
    for (; i < n; ++i) destination[i] = combined<operation>(destination[i], source[i]);
}

inline uint64_t count_bits(uint8_t const* bytes, size_t n) {
    uint64_t count = 0;
    size_t i = 0;
    for (; i + sizeof(uint64_t) <= n; i += sizeof(uint64_t)) count += std::popcount(load<uint64_t>(bytes + i));
    for (; i < n; ++i) count += std::popcount(bytes[i]);
    return count;
}

inline void reverse_copy(uint32_t* destination, uint32_t const* source, size_t n) {
    std::reverse_copy(source, source + n, destination);
}

inline void fill_sequence(uint32_t* destination, uint32_t start, size_t n) {
    std::iota(destination, destination + n, start);
}

inline void deinterleave(uint32_t* destination, uint32_t const* source, size_t n) {
    for (size_t i = 0; i < n; ++i) destination[i] = source[2 * i + 1];
}

inline void interleave(uint32_t* destination, uint32_t const* source, size_t n) {
    for (size_t i = 0; i < n; ++i) {
        destination[2 * i] = 0;
        destination[2 * i + 1] = source[i];
    }
}

/// The `span + 1` values from `low` upwards, or with `outside` all others. The arithmetic wraps, so one unsigned
/// comparison serves equality, signed ranges and unsigned ranges alike.
template <std::unsigned_integral T>
struct Interval {
    T low;
    T span;
    bool outside = false;

    constexpr bool holds(T value) const { return (static_cast<T>(value - low) <= span) != outside; }
};

/// Calls `visit(i)` for each index from `first` up to `n` whose value the interval holds, until `visit` returns false.
template <class T, class Visit>
void scan(void const* values, size_t n, Interval<T> wanted, Visit visit, size_t first = 0) {
    for (size_t i = first; i < n; ++i)
        if (wanted.holds(load<T>(static_cast<uint8_t const*>(values) + i * sizeof(T))) && !visit(i)) return;
}

enum class Fold { kSum, kMinimum, kMaximum };

template <Fold fold, class Wide>
constexpr Wide neutral() {
    using Limits = std::numeric_limits<Wide>;
    if constexpr (fold == Fold::kMinimum) return Limits::has_infinity ? Limits::infinity() : Limits::max();
    if constexpr (fold == Fold::kMaximum) return Limits::has_infinity ? -Limits::infinity() : Limits::min();
    return 0;
}

/// A NaN in `value` is never the minimum or the maximum.
template <Fold fold, class Wide>
constexpr Wide folded(Wide so_far, Wide value) {
    if constexpr (fold == Fold::kMinimum) return value < so_far ? value : so_far;
    if constexpr (fold == Fold::kMaximum) return value > so_far ? value : so_far;
    return so_far + value;
}

/// Element `k` of the result folds value `k` of every block, skipping the values whose bit in `mask` is set.
template <Fold fold, class Wide, size_t block, class Source>
std::array<Wide, block> fold_lanes(Source const* values, uint8_t const* mask, size_t n) {
    std::array<Wide, block> lanes;
    lanes.fill(neutral<fold, Wide>());
    for (size_t i = 0; i < n; ++i) {
        if (mask[i / 8] >> i % 8 & 1) continue;
        lanes[i % block] = folded<fold>(lanes[i % block], static_cast<Wide>(load<Source>(values + i)));
    }
    return lanes;
}

}  // namespace qmx::simd::plain
