/*
 * Scans a packed column for values in one interval and collects the identifiers of the matching
 * records that the filter includes. Equality and range tests are both rewritten as such an
 * interval, so a single scan serves them all.
 */
#include "QMX/publ/Sets/Kernels/filters.h"

#include "QMX/publ/Sets/I_Set.h"
#include "QMX/publ/Sets/Kernels/simd.h"
#include "QMX/publ/Sets/Kernels/vector_loops.h"

namespace qmx::simd::details {
namespace {

template <class T>
void collect(plain::Interval<T> wanted, ColumnScan const& column) {
    // Bytes at the end that do not fill a whole value are ignored.
    size_t const n = (column.end - column.begin) / sizeof(T);
    auto const visit = [&](size_t k) {
        auto const id = static_cast<uint32_t>(column.first_id + k);
        if (column.filter->Include(id)) column.out.push_back(id);
        return true;
    };
    IsAvailable() ? vector::scan(column.begin, n, wanted, visit) : plain::scan(column.begin, n, wanted, visit);
}

/// The bounds are read as `Number`, which is `T` or its signed twin.
template <class Number, class T>
void collect_between(Bound<T> low, Bound<T> high, ColumnScan const& column) {
    using Limits = std::numeric_limits<Number>;
    // Exclusive bounds become inclusive ones in 64 bits, where the step cannot overflow: above 255
    // for bytes gives least 256 and most 255, so nothing is scanned.
    int64_t const least = low.present ? int64_t{static_cast<Number>(low.value)} + !low.inclusive : Limits::min();
    int64_t const most = high.present ? int64_t{static_cast<Number>(high.value)} - !high.inclusive : Limits::max();
    // For signed 16-bit values above -5 and up to 3, least is -4 and most is 3, stored as low
    // 0xFFFC and span 7. The interval then wraps past 0xFFFF to 0x0003.
    if (least <= most) collect<T>({.low = static_cast<T>(least), .span = static_cast<T>(most - least)}, column);
}

}  // namespace

template <class T>
void ColumnFilter<T>::equal(T value, bool negate, ColumnScan const& column) {
    // A span of 0 leaves just the value itself; negation selects everything outside it.
    collect<T>({.low = value, .span = 0, .outside = negate}, column);
}

template <class T>
void ColumnFilter<T>::between(Bound<T> low, Bound<T> high, bool is_signed, ColumnScan const& column) {
    is_signed ? collect_between<std::make_signed_t<T>>(low, high, column) : collect_between<T>(low, high, column);
}

// The header only declares the members, so a further value type needs its own instantiation here
// to link.
template struct ColumnFilter<uint8_t>;
template struct ColumnFilter<uint16_t>;
template struct ColumnFilter<uint32_t>;

}  // namespace qmx::simd::details
