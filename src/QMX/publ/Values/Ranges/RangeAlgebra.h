#pragma once

#include "QMX/publ/Values/Ranges/Range.h"

/// Intersections and unions of ranges. The inputs are only read. A range that holds nothing, such as the empty
/// range or (3, 3), meets no other. Arrays must be sorted by start and free of overlaps.

namespace qmx {

using ArrayOfRanges_Ptr = smart_ptr<ArrayOfRanges>;
using Const_ArrayOfRanges_Ptr = smart_ptr<ArrayOfRanges const>;

/// Exchanges the two unless the first starts before the second.
void SwapRanges(Const_Range_Ptr* first, Const_Range_Ptr* second);

/// Null when the ranges have no point in common.
Range_Ptr DoIntersection(Const_Range_Ptr const& first, Const_Range_Ptr const& second);

/// Null when a point that neither includes lies between the ranges.
Range_Ptr DoUnion(Const_Range_Ptr const& first, Const_Range_Ptr const& second);

/// The results of the two-range operation with each range of the array that gives one; null when none does.
/// The scan starts at `*position`, counted from 1, and leaves the position of the last hit there.
ArrayOfRanges_Ptr DoIntersection(Const_Range_Ptr const& range, Const_ArrayOfRanges_Ptr const& array,
                                 unsigned int* position = nullptr);
ArrayOfRanges_Ptr DoUnion(Const_Range_Ptr const& range, Const_ArrayOfRanges_Ptr const& array,
                          unsigned int* position = nullptr);

/// The results for every range of the first array, in order, from one walk over both; null when there is none.
/// Unions are not merged with one another, and a range that meets nothing is left out.
ArrayOfRanges_Ptr DoIntersection(Const_ArrayOfRanges_Ptr const& first, Const_ArrayOfRanges_Ptr const& second);
ArrayOfRanges_Ptr DoUnion(Const_ArrayOfRanges_Ptr const& first, Const_ArrayOfRanges_Ptr const& second);

}  // namespace qmx
