#include "QMX/publ/Sets/NewBitSet.h"

#include <algorithm>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet_01.h"

namespace qmx {
namespace {

BitSet Expanded(BitSet_01 const& set) {
    BitSet bits(set.get_MaxValue());
    if (!set.get_IsEmpty()) bits.get_Bits().SetAll();
    return bits;
}

}  // namespace

smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet const& a, BitSet const& b) {
    if (operation == SetOperation::kDifference && a.get_MaxValue() == 0) return nullptr;
    if (operation == SetOperation::kSymmetricDifference) {
        if (a.get_IsEmpty()) return b.get_IsEmpty() ? nullptr : make_smart<BitSet>(b);
        if (b.get_IsEmpty()) return make_smart<BitSet>(a);
    }
    auto result = make_smart<BitSet>(std::max(a.get_MaxValue(), b.get_MaxValue()));
    result->get_Bits() = a.get_Bits();
    result->get_Bits().CombineInPlace(operation, b.get_Bits());
    return result;
}

smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet const& a, ArraySet const& b) {
    // Makes only one new bit set: a second, for `b`, would be as large as the table, even for a few identifiers.
    auto result = make_smart<BitSet>(a.get_MaxValue());
    if (operation == SetOperation::kDifference) {
        if (a.get_MaxValue() == 0) return nullptr;
        result->get_Bits() = a.get_Bits();
        for (unsigned id : b) result->Remove(id);
        return result;
    }
    result->UnionInPlace(b);
    if (operation == SetOperation::kSymmetricDifference && result->get_IsEmpty())
        return a.get_IsEmpty() ? nullptr : make_smart<BitSet>(a);
    result->get_Bits().CombineInPlace(operation, a.get_Bits());
    return result;
}

smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet const& a, BitSet_01 const& b) {
    return NewBitSet(operation, a, Expanded(b));
}

smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet_01 const& a, BitSet const& b) {
    return NewBitSet(operation, Expanded(a), b);
}

smart_ptr<BitSet> NewBitSet(SetOperation operation, BitSet_01 const& a, ArraySet const& b) {
    return NewBitSet(operation, Expanded(a), b);
}

}  // namespace qmx
