#include "quor/core/bytes/hash_bytes.h"

#include <bit>
#include <cstring>
#include <utility>

namespace quor::internal {
namespace {

static_assert(std::endian::native == std::endian::little, "words are read low byte first");

using std::rotr;

constexpr uint64_t k0 = 0xc3a5c85c97cb3127;
constexpr uint64_t k1 = 0xb492b66fbe98f273;
constexpr uint64_t k2 = 0x9ae16a3b2f90404f;
constexpr uint64_t k3 = 0xc949d7c7509e6557;
constexpr uint64_t kMultiplier = 0x9ddfea08eb382d69;

constexpr size_t kChunkSize = 64;

struct word_pair {
    uint64_t low, high;
};

template <class Word = uint64_t>
Word load(uint8_t const* bytes) {
    Word word;
    std::memcpy(&word, bytes, sizeof word);
    return word;
}

uint64_t fold(uint64_t word) { return word ^ word >> 47; }

uint64_t combine(uint64_t first, uint64_t second) {
    uint64_t const mixed = fold((first ^ second) * kMultiplier);
    return fold((second ^ mixed) * kMultiplier) * kMultiplier;
}

/// Mixes four words into two, starting from two seeds.
word_pair mix_32_bytes(uint8_t const* bytes, uint64_t first_seed, uint64_t second_seed) {
    uint64_t const head = first_seed + load(bytes);
    uint64_t const sum = head + load(bytes + 8) + load(bytes + 16);
    uint64_t const last = load(bytes + 24);
    return {sum + last, rotr(second_seed + head + last, 21) + rotr(sum, 44) + head};
}

uint64_t hash_up_to_16(uint8_t const* bytes, size_t length) {
    uint8_t const* const end = bytes + length;
    if (length > 8) {
        uint64_t const last = load(end - 8);
        return combine(load(bytes), rotr(last + length, static_cast<int>(length))) ^ last;
    }
    // The shift is one of 32 bits on purpose: the hashes of 4 to 8 bytes depend on it.
    if (length >= 4) return combine(length + (load<uint32_t>(bytes) << 3), load<uint32_t>(end - 4));
    if (length == 0) return k2;
    uint64_t const front = bytes[0] + (uint64_t{bytes[length / 2]} << 8);
    uint64_t const back = length + (uint64_t{end[-1]} << 2);
    return fold(front * k2 ^ back * k3) * k2;
}

uint64_t hash_up_to_32(uint8_t const* bytes, size_t length) {
    uint64_t const a = load(bytes) * k1;
    uint64_t const b = load(bytes + 8);
    uint64_t const c = load(bytes + length - 8) * k2;
    uint64_t const d = load(bytes + length - 16) * k0;
    return combine(rotr(a - b, 43) + rotr(c, 30) + d, a + rotr(b ^ k3, 20) - c + length);
}

uint64_t hash_up_to_64(uint8_t const* bytes, size_t length) {
    auto const mix_half = [](uint8_t const* half, uint64_t seed, uint64_t last) -> word_pair {
        uint64_t const one = seed + load(half);
        uint64_t const two = one + load(half + 8);
        uint64_t const three = two + load(half + 16);
        return {three + last, rotr(one + last, 52) + rotr(one, 37) + rotr(two, 7) + rotr(three, 31)};
    };
    word_pair const front = mix_half(bytes, (length + load(bytes + length - 16)) * k0, load(bytes + 24));
    word_pair const back = mix_half(bytes + length - 32, load(bytes + 16), load(bytes + 24) + load(bytes + length - 8));
    uint64_t const crossed = fold((front.low + back.high) * k2 + (back.low + front.high) * k0);
    return fold(crossed * k0 + front.high) * k2;
}

/// The state starts from the last 64 bytes, then takes in every whole chunk that ends before the last byte.
uint64_t hash_chunks(uint8_t const* bytes, size_t length) {
    uint8_t const* const end = bytes + length;
    uint64_t x = load(end - 40);
    uint64_t y = load(end - 16) + load(end - 56);
    uint64_t z = combine(load(end - 48) + length, load(end - 24));
    word_pair v = mix_32_bytes(end - 64, length, z);
    word_pair w = mix_32_bytes(end - 32, y + k1, x);
    x = x * k1 + load(bytes);
    for (uint8_t const* chunk = bytes; static_cast<size_t>(end - chunk) > kChunkSize; chunk += kChunkSize) {
        x = rotr(x + y + v.low + load(chunk + 8), 37) * k1 ^ w.high;
        y = rotr(y + v.high + load(chunk + 48), 42) * k1 + v.low + load(chunk + 40);
        z = rotr(z + w.low, 33) * k1;
        v = mix_32_bytes(chunk, v.high * k1, x + w.low);
        w = mix_32_bytes(chunk + 32, z + w.high, y + load(chunk + 16));
        std::swap(x, z);
    }
    return combine(combine(v.low, w.low) + fold(y) * k1 + z, combine(v.high, w.high) + x);
}

}  // namespace

uint64_t hash_bytes(void const* bytes, size_t length) noexcept {
    auto const* const first = static_cast<uint8_t const*>(bytes);
    if (length <= 16) return hash_up_to_16(first, length);
    if (length <= 32) return hash_up_to_32(first, length);
    if (length <= kChunkSize) return hash_up_to_64(first, length);
    return hash_chunks(first, length);
}

}  // namespace quor::internal
