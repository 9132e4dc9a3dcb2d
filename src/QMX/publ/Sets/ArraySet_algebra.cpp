/*
 * Combines an array of identifiers with another set by union, intersection, difference or
 * symmetric difference. The type of the other operand picks the path: two arrays are merged in one
 * pass over sorted items, while a bit set is asked for membership or combined bit by bit. The
 * in-place form runs the same code and copies the result back. A null result can mean an empty set
 * as well as an unsupported operand, so a caller that must tell them apart has to check the kind
 * first.
 */
#include <algorithm>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"

namespace qmx {
namespace {

using enum SetOperation;
using Ids = std::span<unsigned const>;

/// `std::set_intersection` without its branches, which the processor cannot predict for scattered identifiers.
unsigned* Intersect(Ids a, Ids b, unsigned* out) {
    // Both spans must ascend. Each step writes, but `out` advances only on a match, so the next
    // step overwrites a miss. A write happens only while both spans have items left, so room for
    // the smaller span is enough. {1,4,6} and {4,5,6} leave 4 and 6.
    for (size_t i = 0, j = 0; i < a.size() && j < b.size();) {
        unsigned const left = a[i];
        unsigned const right = b[j];
        *out = left;
        out += left == right;
        i += left <= right;
        j += right <= left;
    }
    return out;
}

/// Returns the end of what it wrote; nothing for an unknown operation.
unsigned* Merge(SetOperation operation, Ids a, Ids b, unsigned* out) {
    // Repeated identifiers are matched one by one: {2,2,5} and {2} give {2,2,5} as union, {2} as
    // intersection and {2,5} as either difference.
    switch (operation) {
        case kIntersection: return Intersect(a, b, out);
        case kUnion: return std::ranges::set_union(a, b, out).out;
        case kDifference: return std::ranges::set_difference(a, b, out).out;
        case kSymmetricDifference: return std::ranges::set_symmetric_difference(a, b, out).out;
    }
    return out;
}

// `Merge` does not check for room, so this upper bound sizes its output. The sum is taken in 64
// bits, so that two large counts cannot wrap before `CheckedCapacity` sees them.
uint64_t MostResults(SetOperation operation, uint64_t a, uint64_t b) {
    if (operation == kIntersection) return std::min(a, b);
    return operation == kDifference ? a : a + b;
}

}  // namespace

smart_ptr<ArraySet> ArraySet::CombineWithArray(SetOperation operation, ArraySet const* other) const {
    // A null operand counts as an empty set.
    if (!other) return operation == kIntersection ? nullptr : make_smart<ArraySet>(*this);
    auto result = make_smart<ArraySet>(CheckedCapacity(MostResults(operation, mCount, other->mCount)));
    result->mCount = Merge(operation, SortedItems(), other->SortedItems(), result->begin()) - result->begin();
    return result->get_IsEmpty() ? nullptr : result;
}

smart_ptr<ArraySet> ArraySet::CombineWithBits(SetOperation operation, BitSet const& other) const {
    if (operation == kIntersection) {
        auto result = make_smart<ArraySet>(std::min(mCount, other.get_Count()));
        // Ascending order puts equal identifiers side by side, so comparing with the last one kept
        // drops repeats. It also sorts this set itself.
        for (unsigned id : SortedItems())
            if (id != result->back() && other.Include(id)) result->Append(id);
        return result->get_IsEmpty() ? nullptr : result;
    }

    if (operation == kDifference) {
        auto result = make_smart<ArraySet>();
        for (unsigned id : *this)
            if (id != kNoRecord && !other.Include(id)) result->Append(id);
        // `std::unique` removes only neighbouring repeats, so the sort has to come first.
        result->Sort();
        result->mCount = std::unique(result->begin(), result->end()) - result->begin();
        return result;
    }

    // The bits take only identifiers up to the maximum of `other`; larger ones are gathered apart.
    // With a maximum of 8, {3,12} united with the bits {3,5} gives {3,5} here and 12 from `above`.
    BitSet within(other.get_MaxValue());
    within.UnionInPlace(*this);
    within.get_Bits().CombineInPlace(operation, other.get_Bits());
    auto result = make_smart<ArraySet>(within, UINT32_MAX);

    // No member of `other` lies above its maximum, so both operations keep these.
    ArraySet above;
    for (unsigned id : *this)
        if (id > other.get_MaxValue()) above.Append(id);
    above.Sort();
    // These all exceed what the bits produced, so appending them last keeps the result ascending.
    result->AppendSortedRange(above.begin(), std::unique(above.begin(), above.end()));
    return result;
}

smart_ptr<I_Set> ArraySet::Combine(SetOperation operation, I_Set const& other) const {
    if (auto const* array = dynamic_cast<ArraySet const*>(&other)) return CombineWithArray(operation, array);
    if (auto const* bits = dynamic_cast<BitSet const*>(&other)) return CombineWithBits(operation, *bits);
    return nullptr;
}

void ArraySet::CombineInPlace(SetOperation operation, I_Set const& other) {
    // `Combine` returns null for other kinds too, and without this check such an operand would
    // clear the set instead of leaving it unchanged.
    if (other.get_Kind() != kArraySet && other.get_Kind() != kBitSet) return;
    if (auto const result = Combine(operation, other))
        *this = static_cast<ArraySet const&>(*result);
    else
        Clear();
}

smart_ptr<ArraySet> ArraySet::MakeOperation(smart_ptr<ArraySet> a, SetOperation operation, smart_ptr<ArraySet> b) {
    // `b` may be null, but `a` must not be.
    if (operation < kIntersection || operation > kSymmetricDifference) return nullptr;
    return a->CombineWithArray(operation, b.get());
}

smart_ptr<ArraySet> ArraySet::UnionWithArraySet(smart_ptr<ArraySet const> other) const {
    return CombineWithArray(kUnion, other.get());
}

smart_ptr<ArraySet> ArraySet::IntersectionWithArraySet(smart_ptr<ArraySet const> other) const {
    return CombineWithArray(kIntersection, other.get());
}

smart_ptr<ArraySet> ArraySet::DifferenceWithArraySet(smart_ptr<ArraySet const> other) const {
    return CombineWithArray(kDifference, other.get());
}

smart_ptr<ArraySet> ArraySet::SymmetricDifferenceWithArraySet(smart_ptr<ArraySet const> other) const {
    return CombineWithArray(kSymmetricDifference, other.get());
}

}  // namespace qmx
