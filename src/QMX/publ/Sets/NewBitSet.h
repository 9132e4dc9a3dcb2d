#pragma once

#include "QMX/publ/Sets/BitSet.h"

namespace qmx {

class BitSet_01;

/// `a` combined with `b`, as a new bit set of the larger maximum.
///
/// Null for the difference when `a` has the maximum 0, and for the symmetric difference of two empty sets. The
/// difference with a set of maximum 0, and the symmetric difference with an empty set, is a copy of the other operand.
smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet const& a, BitSet const& b);

/// An array set takes part as a bit set of `a`'s maximum, an all-or-none set as a bit set of its own maximum.
smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet const& a, ArraySet const& b);
smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet const& a, BitSet_01 const& b);
smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet_01 const& a, BitSet const& b);
smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet_01 const& a, ArraySet const& b);

inline smart_ptr<BitSet> NewBitSet_As_Union_BitSet_BitSet(BitSet const& a, BitSet const& b) {
    return NewBitSet(SetOperation::kUnion, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Intersection_BitSet_BitSet(BitSet const& a, BitSet const& b) {
    return NewBitSet(SetOperation::kIntersection, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Difference_BitSet_BitSet(BitSet const& a, BitSet const& b) {
    return NewBitSet(SetOperation::kDifference, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_SymmetricDifference_BitSet_BitSet(BitSet const& a, BitSet const& b) {
    return NewBitSet(SetOperation::kSymmetricDifference, a, b);
}

inline smart_ptr<BitSet> NewBitSet_As_Union_BitSet_ArraySet(BitSet const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kUnion, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Intersection_BitSet_ArraySet(BitSet const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kIntersection, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Difference_BitSet_ArraySet(BitSet const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kDifference, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_SymmetricDifference_BitSet_ArraySet(BitSet const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kSymmetricDifference, a, b);
}

inline smart_ptr<BitSet> NewBitSet_As_Union_BitSet_BitSet01(BitSet const& a, BitSet_01 const& b) {
    return NewBitSet(SetOperation::kUnion, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Intersection_BitSet_BitSet01(BitSet const& a, BitSet_01 const& b) {
    return NewBitSet(SetOperation::kIntersection, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Difference_BitSet_BitSet01(BitSet const& a, BitSet_01 const& b) {
    return NewBitSet(SetOperation::kDifference, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_SymmetricDifference_BitSet_BitSet01(BitSet const& a, BitSet_01 const& b) {
    return NewBitSet(SetOperation::kSymmetricDifference, a, b);
}

inline smart_ptr<BitSet> NewBitSet_As_Union_BitSet01_ArraySet(BitSet_01 const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kUnion, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Intersection_BitSet01_ArraySet(BitSet_01 const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kIntersection, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_Difference_BitSet01_ArraySet(BitSet_01 const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kDifference, a, b);
}
inline smart_ptr<BitSet> NewBitSet_As_SymmetricDifference_BitSet01_ArraySet(BitSet_01 const& a, ArraySet const& b) {
    return NewBitSet(SetOperation::kSymmetricDifference, a, b);
}

}  // namespace qmx
