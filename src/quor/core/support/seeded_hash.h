#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <string_view>

// The hashes of tables whose keys may come from outside. They differ from run to run, so that nobody can write keys
// that collide.

namespace quor::internal {

struct hash_seed {
    uint64_t start;
    uint64_t multiplier;
    uint64_t wide_multiplier;
};

/// Random, and set when the library is loaded.
extern hash_seed g_hash_seed;

__extension__ typedef unsigned __int128 uint128_t;

constexpr uint64_t folded_product(uint64_t a, uint64_t b) noexcept {
    auto const product = static_cast<uint128_t>(a) * b;
    return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
}

/// The hash of a sequence, from that of its start and one more word.
inline uint64_t add_to_hash(uint64_t start, uint64_t word) noexcept {
    // Rotated, so that two hashes do not give the same in either order.
    return folded_product(std::rotl(start, 32) ^ word, g_hash_seed.multiplier);
}

inline uint64_t seeded_hash(uint64_t word) noexcept { return add_to_hash(g_hash_seed.start, word); }

/// Up to eight bytes, the first one lowest.
inline uint64_t packed_bytes(std::string_view bytes) noexcept {
    size_t const size = bytes.size();
    auto const byte = [&](size_t i) { return uint64_t{static_cast<uint8_t>(bytes[i])} << 8 * i; };
    if (size == 0) return 0;
    if (size < 4) return byte(0) | byte(size / 2) | byte(size - 1);

    uint32_t first, last;
    std::memcpy(&first, bytes.data(), sizeof first);
    std::memcpy(&last, bytes.data() + size - sizeof last, sizeof last);
    return first | uint64_t{last} << 8 * (size - sizeof last);
}

inline uint64_t seeded_hash(std::string_view bytes) noexcept {
    uint64_t hash = g_hash_seed.start + bytes.size();
    for (; bytes.size() > 8; bytes.remove_prefix(8)) hash = add_to_hash(hash, packed_bytes(bytes.substr(0, 8)));
    return add_to_hash(hash, packed_bytes(bytes));
}

/// ASCII text hashes as its bytes do.
inline uint64_t seeded_hash(std::u16string_view units) noexcept {
    uint64_t hash = g_hash_seed.start + units.size();
    do {
        uint64_t low = 0, high = 0;
        std::u16string_view const block = units.substr(0, 8);
        for (size_t i = 0; i < block.size(); ++i) {
            low |= uint64_t{block[i]} % 256 << 8 * i;
            high |= uint64_t{block[i]} / 256 << 8 * i;
        }
        hash = add_to_hash(hash, low);
        if (high) hash = folded_product(hash ^ high, g_hash_seed.wide_multiplier);
        units.remove_prefix(block.size());
    } while (!units.empty());
    return hash;
}

}  // namespace quor::internal
