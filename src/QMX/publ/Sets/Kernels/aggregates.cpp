/*
 * Reduces a batch of column values to one 64-bit sum, minimum or maximum while skipping the values
 * marked in a bit map. Each exported function only picks the fold, the result type and the block
 * size. The shared path cuts the batch to whole blocks, folds them into one running value per lane
 * with the vector or the plain loop, and then merges the lanes. Sums take a detour through an
 * unsigned type when the result is an integer.
 */
#include "QMX/publ/Sets/Kernels/aggregates.h"

#include "QMX/publ/Sets/Kernels/simd.h"
#include "QMX/publ/Sets/Kernels/vector_loops.h"

namespace qmx::simd {
namespace {

using plain::Fold;

/// Folds neighbouring groups of four lanes into one group, then that group as (0, 2) with (1, 3).
template <Fold fold, class Wide, size_t block>
Wide reduce(std::array<Wide, block> lanes) {
    constexpr auto folded = plain::folded<fold, Wide>;
    // With 16 lanes, distance 4 folds lanes 4-7 into 0-3 and 12-15 into 8-11, then distance 8
    // folds 8-11 into 0-3. With 8 lanes the first round is enough. The pairing is fixed because
    // floating addition rounds differently in another order.
    for (size_t distance = 4; distance < block; distance *= 2)
        for (size_t group = 0; group < block; group += 2 * distance)
            for (size_t i = group; i < group + 4; ++i) lanes[i] = folded(lanes[i], lanes[i + distance]);
    return folded(folded(lanes[0], lanes[2]), folded(lanes[1], lanes[3]));
}

template <Fold fold, class Wide, size_t block, class Source>
BatchResult<Wide> fold_blocks(Source const* values, uint8_t const* mask, uint32_t n) {
    // For n = 37 and a block of 16 this gives 32, and the caller handles the last 5 values. A
    // batch shorter than one block gives 0.
    uint32_t const processed = n - n % block;
    // Both loops must spread the values over the lanes alike, or floating sums would depend on the
    // processor.
    auto const lanes = IsAvailable() ? vector::fold_lanes<fold, Wide, block>(values, mask, processed)
                                     : plain::fold_lanes<fold, Wide, block>(values, mask, processed);
    // Blocks are multiples of 8, so the processed values cover whole bytes of the bit map, and its
    // set bits are exactly the skipped values.
    return {reduce<fold>(lanes), processed, processed - static_cast<uint32_t>(CountBits(mask, processed / 8))};
}

template <class Wide, size_t block, class Source>
SumBatchResult<Wide> sum(Source const* values, uint8_t const* nulls, uint32_t n) {
    using Wrapping = std::conditional_t<std::is_integral_v<Wide>, uint64_t, Wide>;
    // Signed overflow is undefined in C++, so integers are added as uint64_t, modulo 2^64, and
    // cast back at the end. Negative values survive this: -1 becomes 2^64 - 1, and adding 3 leaves
    // 2.
    auto const result = fold_blocks<Fold::kSum, Wrapping, block>(values, nulls, n);
    return {static_cast<Wide>(result.value), result.processed, result.counted};
}

}  // namespace

SumBatchResult<int64_t> SumBatch_s16_to_s64(int16_t const* values, uint8_t const* nulls, uint32_t n) {
    return sum<int64_t, 16>(values, nulls, n);
}

SumBatchResult<uint64_t> SumBatch_u16_to_u64(uint16_t const* values, uint8_t const* nulls, uint32_t n) {
    return sum<uint64_t, 16>(values, nulls, n);
}

// A batch has fewer than 2^32 values, each of magnitude 2^31 at most, so this sum stays within
// int64_t. Only the sums of 64-bit values can wrap within one batch.
SumBatchResult<int64_t> SumBatch_s32_to_s64(int32_t const* values, uint8_t const* nulls, uint32_t n) {
    return sum<int64_t, 16>(values, nulls, n);
}

SumBatchResult<uint64_t> SumBatch_u32_to_u64(uint32_t const* values, uint8_t const* nulls, uint32_t n) {
    return sum<uint64_t, 16>(values, nulls, n);
}

SumBatchResult<int64_t> SumBatch_s64_to_s64(int64_t const* values, uint8_t const* nulls, uint32_t n) {
    return sum<int64_t, 8>(values, nulls, n);
}

SumBatchResult<uint64_t> SumBatch_u64_to_u64(uint64_t const* values, uint8_t const* nulls, uint32_t n) {
    return sum<uint64_t, 8>(values, nulls, n);
}

// Blocks of 16 here, but 8 in the float minimum and maximum: for n = 24 this processes 16 values
// and those process 24. Callers must use the processed count of each result.
SumBatchResult<double> SumBatch_f32_to_f64(float const* values, uint8_t const* nulls, uint32_t n) {
    return sum<double, 16>(values, nulls, n);
}

SumBatchResult<double> SumBatch_f64_to_f64(double const* values, uint8_t const* nulls, uint32_t n) {
    return sum<double, 8>(values, nulls, n);
}

// The result type has the signedness of the source, since the order depends on it: the bits 0xFFFF
// are -1 here but 65535 in the unsigned twin. No unsigned detour is taken, as comparing cannot
// overflow.
BatchResult<int64_t> MinBatch_s16_to_s64(int16_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, int64_t, 16>(values, mask, n);
}

BatchResult<uint64_t> MinBatch_u16_to_u64(uint16_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, uint64_t, 16>(values, mask, n);
}

BatchResult<int64_t> MinBatch_s32_to_s64(int32_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, int64_t, 16>(values, mask, n);
}

BatchResult<uint64_t> MinBatch_u32_to_u64(uint32_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, uint64_t, 16>(values, mask, n);
}

BatchResult<int64_t> MinBatch_s64_to_s64(int64_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, int64_t, 8>(values, mask, n);
}

BatchResult<uint64_t> MinBatch_u64_to_u64(uint64_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, uint64_t, 8>(values, mask, n);
}

// Widening a float to double is exact, so the result is one of the input values unless all were
// skipped.
BatchResult<double> MinBatch_f32_to_f64(float const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, double, 8>(values, mask, n);
}

BatchResult<double> MinBatch_f64_to_f64(double const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMinimum, double, 8>(values, mask, n);
}

BatchResult<int64_t> MaxBatch_s16_to_s64(int16_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, int64_t, 16>(values, mask, n);
}

BatchResult<uint64_t> MaxBatch_u16_to_u64(uint16_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, uint64_t, 16>(values, mask, n);
}

BatchResult<int64_t> MaxBatch_s32_to_s64(int32_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, int64_t, 16>(values, mask, n);
}

BatchResult<uint64_t> MaxBatch_u32_to_u64(uint32_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, uint64_t, 16>(values, mask, n);
}

BatchResult<int64_t> MaxBatch_s64_to_s64(int64_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, int64_t, 8>(values, mask, n);
}

BatchResult<uint64_t> MaxBatch_u64_to_u64(uint64_t const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, uint64_t, 8>(values, mask, n);
}

BatchResult<double> MaxBatch_f32_to_f64(float const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, double, 8>(values, mask, n);
}

BatchResult<double> MaxBatch_f64_to_f64(double const* values, uint8_t const* mask, uint32_t n) {
    return fold_blocks<Fold::kMaximum, double, 8>(values, mask, n);
}

}  // namespace qmx::simd
