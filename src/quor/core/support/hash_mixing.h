#pragma once

#include <cstdint>

namespace quor::internal {

/// Spreads a hash over the word. Take the top bits of the result: only they depend on every bit of the hash.
constexpr uint64_t spread_hash(uint64_t hash) noexcept {
    constexpr uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    return hash * kGoldenRatio;
}

/// The hash of a sequence, from that of its start (0 for none) and that of one more item.
constexpr uint64_t combine_hashes(uint64_t start, uint64_t item) noexcept { return spread_hash(start + item); }

}  // namespace quor::internal
