#pragma once

#include "QMX/publ/Sets/Kernels/plain_loops.h"

#if defined(__x86_64__)

#include <immintrin.h>

/// The twins of the plain loops over 256-bit vectors. Only these functions are compiled for AVX2, and they may be
/// called only when `IsAvailable()`.
namespace qmx::simd::vector {

using plain::Fold;
using plain::Interval;

constexpr size_t kVectorBytes = 32;

template <class T, size_t lanes>
struct VectorOf {
    typedef T type __attribute__((vector_size(lanes * sizeof(T))));
};

template <class T, size_t lanes = kVectorBytes / sizeof(T)>
using Vector = typename VectorOf<T, lanes>::type;

template <class T, size_t lanes = kVectorBytes / sizeof(T)>
[[gnu::target("avx2")]] Vector<T, lanes> load(void const* unaligned) {
    Vector<T, lanes> vector;
    std::memcpy(&vector, unaligned, sizeof vector);
    return vector;
}

template <class V>
[[gnu::target("avx2")]] void store(void* unaligned, V vector) {
    std::memcpy(unaligned, &vector, sizeof vector);
}

template <SetOperation operation>
[[gnu::target("avx2")]] void combine(uint8_t* destination, uint8_t const* source, size_t n) {
    size_t i = 0;
    for (; i + kVectorBytes <= n; i += kVectorBytes) {
        auto const a = load<uint64_t>(destination + i);
        auto const b = load<uint64_t>(source + i);
        if constexpr (operation == SetOperation::kUnion) store(destination + i, a | b);
        if constexpr (operation == SetOperation::kIntersection) store(destination + i, a & b);
        if constexpr (operation == SetOperation::kDifference) store(destination + i, a & ~b);
        if constexpr (operation == SetOperation::kSymmetricDifference) store(destination + i, a ^ b);
    }
    plain::combine<operation>(destination + i, source + i, n - i);
}

/// Looks up the count of each half byte with a shuffle, which outruns one POPCNT for each word.
[[gnu::target("avx2,popcnt")]] inline uint64_t count_bits(uint8_t const* bytes, size_t n) {
    __m256i const table = _mm256_broadcastsi128_si256(_mm_setr_epi8(0, 1, 1, 2, 1, 2, 2, 3, 1, 2, 2, 3, 2, 3, 3, 4));
    __m256i const nibble = _mm256_set1_epi8(0x0F);
    __m256i sums = _mm256_setzero_si256();
    size_t i = 0;
    for (; i + kVectorBytes <= n; i += kVectorBytes) {
        __m256i const block = load<long long>(bytes + i);
        __m256i const low = _mm256_shuffle_epi8(table, block & nibble);
        __m256i const high = _mm256_shuffle_epi8(table, _mm256_srli_epi16(block, 4) & nibble);
        sums += _mm256_sad_epu8(_mm256_add_epi8(low, high), _mm256_setzero_si256());
    }
    return sums[0] + sums[1] + sums[2] + sums[3] + plain::count_bits(bytes + i, n - i);
}

[[gnu::target("avx2")]] inline void reverse_copy(uint32_t* destination, uint32_t const* source, size_t n) {
    for (; n >= 8; n -= 8, destination += 8) {
        auto const ids = load<uint32_t>(source + n - 8);
        store(destination, __builtin_shufflevector(ids, ids, 7, 6, 5, 4, 3, 2, 1, 0));
    }
    plain::reverse_copy(destination, source, n);
}

[[gnu::target("avx2")]] inline void fill_sequence(uint32_t* destination, uint32_t start, size_t n) {
    for (; n >= 8; n -= 8, destination += 8, start += 8)
        store(destination, Vector<uint32_t>{0, 1, 2, 3, 4, 5, 6, 7} + start);
    plain::fill_sequence(destination, start, n);
}

[[gnu::target("avx2")]] inline void deinterleave(uint32_t* destination, uint32_t const* source, size_t n) {
    for (; n >= 4; n -= 4, destination += 4, source += 8)
        store(destination, __builtin_convertvector(load<uint64_t>(source) >> 32, Vector<uint32_t, 4>));
    plain::deinterleave(destination, source, n);
}

[[gnu::target("avx2")]] inline void interleave(uint32_t* destination, uint32_t const* source, size_t n) {
    for (; n >= 4; n -= 4, destination += 8, source += 4)
        store(destination, __builtin_convertvector(load<uint32_t, 4>(source), Vector<uint64_t>) << 32);
    plain::interleave(destination, source, n);
}

template <class T, class Visit>
[[gnu::target("avx2")]] void scan(void const* values, size_t n, Interval<T> wanted, Visit visit) {
    constexpr size_t lanes = kVectorBytes / sizeof(T);
    // The comparison yields a bit for each byte; this keeps the first bit of each lane.
    constexpr uint32_t lane_bits = UINT32_MAX / ((1u << sizeof(T)) - 1);
    uint32_t const flip = wanted.outside ? UINT32_MAX : 0;

    size_t i = 0;
    for (; i + lanes <= n; i += lanes) {
        auto const inside = load<T>(static_cast<uint8_t const*>(values) + i * sizeof(T)) - wanted.low <= wanted.span;
        uint32_t hits = (_mm256_movemask_epi8(reinterpret_cast<__m256i>(inside)) ^ flip) & lane_bits;
        for (; hits != 0; hits &= hits - 1)
            if (!visit(i + std::countr_zero(hits) / sizeof(T))) return;
    }
    plain::scan(values, n, wanted, visit, i);
}

template <Fold fold, class Wide, size_t block, class Source>
[[gnu::target("avx2")]] std::array<Wide, block> fold_lanes(Source const* values, uint8_t const* mask, size_t n) {
    constexpr size_t width = kVectorBytes / sizeof(Wide);
    Vector<uint64_t> const selectors{1, 2, 4, 8};
    Vector<Wide> const neutral = Vector<Wide>{} + plain::neutral<fold, Wide>();

    Vector<Wide> accumulators[block / width];
    for (auto& accumulator : accumulators) accumulator = neutral;
    for (size_t i = 0; i < n;) {
#pragma GCC unroll 4
        for (auto& so_far : accumulators) {
            uint64_t const skipped = mask[i / 8] >> i % 8;
            auto const widened = __builtin_convertvector(load<Source, width>(values + i), Vector<Wide>);
            Vector<Wide> const value = (selectors & skipped) == 0 ? widened : neutral;
            if constexpr (fold == Fold::kSum) so_far += value;
            if constexpr (fold == Fold::kMinimum) so_far = value < so_far ? value : so_far;
            if constexpr (fold == Fold::kMaximum) so_far = value > so_far ? value : so_far;
            i += width;
        }
    }
    return plain::load<std::array<Wide, block>>(accumulators);
}

}  // namespace qmx::simd::vector

#else

namespace qmx::simd {
namespace vector = plain;
}

#endif
