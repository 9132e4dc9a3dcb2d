#pragma once

#include <cstdint>
#include <vector>

namespace qmx {
class I_Set;
}

/// Filters that turn the matching values of a column into record identifiers.
///
/// The column is the packed values in [begin, end); value `k` belongs to the record `first_id + k`. The identifier of
/// each matching value that `filter` (never null) includes is appended to `out`, in ascending order. The filter is
/// asked about matching values only.
namespace qmx::simd {

namespace details {

struct ColumnScan {
    uint8_t const* begin;
    uint8_t const* end;
    uint32_t first_id;
    I_Set const* filter;
    std::vector<uint32_t>& out;
};

template <class T>
struct Bound {
    bool present;
    bool inclusive;
    T value;
};

/// `T` is `uint8_t`, `uint16_t` or `uint32_t`.
template <class T>
struct ColumnFilter {
    static void equal(T value, bool negate, ColumnScan const& column);
    static void between(Bound<T> low, Bound<T> high, bool is_signed, ColumnScan const& column);
};

}  // namespace details

/// A value matches when it equals `value`, or with `negate` when it differs.
template <bool negate>
void EvalBatch_Eq_8(uint8_t value, uint8_t const* begin, uint8_t const* end, uint32_t first_id, I_Set const* filter,
                    std::vector<uint32_t>& out) {
    details::ColumnFilter<uint8_t>::equal(value, negate, {begin, end, first_id, filter, out});
}

template <bool negate>
void EvalBatch_Eq_16(uint16_t value, uint8_t const* begin, uint8_t const* end, uint32_t first_id, I_Set const* filter,
                     std::vector<uint32_t>& out) {
    details::ColumnFilter<uint16_t>::equal(value, negate, {begin, end, first_id, filter, out});
}

template <bool negate>
void EvalBatch_Eq_32(uint32_t value, uint8_t const* begin, uint8_t const* end, uint32_t first_id, I_Set const* filter,
                     std::vector<uint32_t>& out) {
    details::ColumnFilter<uint32_t>::equal(value, negate, {begin, end, first_id, filter, out});
}

/// A value matches when it lies within the bounds that are present. Bytes always compare as unsigned.
template <bool low_inclusive, bool high_inclusive>
void EvalBatch_Range_8(bool has_low, bool has_high, uint8_t low, uint8_t high, uint8_t const* begin, uint8_t const* end,
                       uint32_t first_id, I_Set const* filter, std::vector<uint32_t>& out) {
    details::ColumnFilter<uint8_t>::between({has_low, low_inclusive, low}, {has_high, high_inclusive, high}, false,
                                            {begin, end, first_id, filter, out});
}

template <bool low_inclusive, bool high_inclusive>
void EvalBatch_Range_16(bool has_low, bool has_high, bool is_signed, uint16_t low, uint16_t high, uint8_t const* begin,
                        uint8_t const* end, uint32_t first_id, I_Set const* filter, std::vector<uint32_t>& out) {
    details::ColumnFilter<uint16_t>::between({has_low, low_inclusive, low}, {has_high, high_inclusive, high}, is_signed,
                                             {begin, end, first_id, filter, out});
}

template <bool low_inclusive, bool high_inclusive>
void EvalBatch_Range_32(bool has_low, bool has_high, bool is_signed, uint32_t low, uint32_t high, uint8_t const* begin,
                        uint8_t const* end, uint32_t first_id, I_Set const* filter, std::vector<uint32_t>& out) {
    details::ColumnFilter<uint32_t>::between({has_low, low_inclusive, low}, {has_high, high_inclusive, high}, is_signed,
                                             {begin, end, first_id, filter, out});
}

}  // namespace qmx::simd
