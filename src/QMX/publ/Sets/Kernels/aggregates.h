#pragma once

#include <cstdint>

/// Sums, minima and maxima over a batch of column values.
///
/// Value `i` is skipped when bit `i % 8` of byte `i / 8` of the bit map is set. Only whole blocks are read; the caller
/// handles the values from `processed` on. A block is 8 values of 64 bits or 16 narrower ones, except that the
/// minimum and maximum of floats take 8.
namespace qmx::simd {

template <class T>
struct SumBatchResult {
    T sum;  ///< Integer sums wrap. Floating sums are added lane by lane, in the same order on every processor.
    uint32_t processed;
    uint32_t non_null;
};

template <class T>
struct BatchResult {
    T value;  ///< The far end of `T`'s range (an infinity for `double`) when no value took part. Never a NaN.
    uint32_t processed;
    uint32_t counted;  ///< The processed values that were not skipped.
};

SumBatchResult<int64_t> SumBatch_s16_to_s64(int16_t const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<uint64_t> SumBatch_u16_to_u64(uint16_t const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<int64_t> SumBatch_s32_to_s64(int32_t const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<uint64_t> SumBatch_u32_to_u64(uint32_t const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<int64_t> SumBatch_s64_to_s64(int64_t const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<uint64_t> SumBatch_u64_to_u64(uint64_t const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<double> SumBatch_f32_to_f64(float const* values, uint8_t const* nulls, uint32_t n);
SumBatchResult<double> SumBatch_f64_to_f64(double const* values, uint8_t const* nulls, uint32_t n);

BatchResult<int64_t> MinBatch_s16_to_s64(int16_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<uint64_t> MinBatch_u16_to_u64(uint16_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<int64_t> MinBatch_s32_to_s64(int32_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<uint64_t> MinBatch_u32_to_u64(uint32_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<int64_t> MinBatch_s64_to_s64(int64_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<uint64_t> MinBatch_u64_to_u64(uint64_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<double> MinBatch_f32_to_f64(float const* values, uint8_t const* mask, uint32_t n);
BatchResult<double> MinBatch_f64_to_f64(double const* values, uint8_t const* mask, uint32_t n);

BatchResult<int64_t> MaxBatch_s16_to_s64(int16_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<uint64_t> MaxBatch_u16_to_u64(uint16_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<int64_t> MaxBatch_s32_to_s64(int32_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<uint64_t> MaxBatch_u32_to_u64(uint32_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<int64_t> MaxBatch_s64_to_s64(int64_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<uint64_t> MaxBatch_u64_to_u64(uint64_t const* values, uint8_t const* mask, uint32_t n);
BatchResult<double> MaxBatch_f32_to_f64(float const* values, uint8_t const* mask, uint32_t n);
BatchResult<double> MaxBatch_f64_to_f64(double const* values, uint8_t const* mask, uint32_t n);

}  // namespace qmx::simd
