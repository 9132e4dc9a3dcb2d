#include "QMX/publ/Values/Ranges/RangeAlgebra.h"

#include <algorithm>

namespace qmx {
namespace {

/// A place on the line between values: just below or just above a bound, or at either end of the line when the
/// bound is open. A range holds what lies between two cuts.
struct Cut {
    enum Side { kBelow = -1, kAbove = 1 };

    I_Value const* bound;
    Side side;
};

Cut StartOf(Range const& range) {
    I_Value const* const bound = range.get_LeftValue().get();
    return {bound, !bound || range.get_IncludeLeft() ? Cut::kBelow : Cut::kAbove};
}

Cut EndOf(Range const& range) {
    I_Value const* const bound = range.get_RightValue().get();
    return {bound, !bound || range.get_IncludeRight() ? Cut::kAbove : Cut::kBelow};
}

bool operator<(Cut const& left, Cut const& right) {
    if (left.bound && right.bound) {
        if (int const order = left.bound->Compare(*right.bound)) return order < 0;
    } else if (left.bound) {
        return right.side == Cut::kAbove;
    } else if (right.bound) {
        return left.side == Cut::kBelow;
    }
    return left.side < right.side;
}

Range_Ptr Between(Cut const& start, Cut const& end) {
    return make_smart<Range>(start.bound && start.side == Cut::kBelow, start.bound, end.bound,
                             end.bound && end.side == Cut::kAbove);
}

bool HoldsNothing(Range const& range) { return range.get_IsEmpty() || !(StartOf(range) < EndOf(range)); }

using Operation = Range_Ptr (*)(Range const&, Range const&);

Range_Ptr Intersect(Range const& first, Range const& second) {
    if (first.get_IsEmpty() || second.get_IsEmpty()) return nullptr;
    Cut const start = std::max(StartOf(first), StartOf(second));
    Cut const end = std::min(EndOf(first), EndOf(second));
    return start < end ? Between(start, end) : nullptr;
}

Range_Ptr Unite(Range const& first, Range const& second) {
    if (HoldsNothing(first) || HoldsNothing(second)) return nullptr;
    if (EndOf(first) < StartOf(second) || EndOf(second) < StartOf(first)) return nullptr;
    return Between(std::min(StartOf(first), StartOf(second)), std::max(EndOf(first), EndOf(second)));
}

/// Walks a sorted array once, against ranges that come in order, and collects what the operation gives.
class Walk {
public:
    Walk(Operation operation, ArrayOfRanges const& array, unsigned int start)
        : mOperation(operation), mArray(array), mNext(std::max(start, 1u)), mLastHit(mNext) {}

    void Meet(Range const& range) {
        if (HoldsNothing(range)) return;
        for (unsigned int position = mNext; position <= mArray.get_Count(); ++position) {
            Range const& other = *mArray.ItemAt(position);
            if (Range_Ptr result = mOperation(range, other)) {
                if (!mResults) mResults = make_smart<ArrayOfRanges>();
                mResults->AddItem(std::move(result));
                mNext = mLastHit = position;
            } else if (HoldsNothing(other) || StartOf(other) < StartOf(range)) {
                // It lies behind this range, and so behind those to come.
                if (mNext == position) ++mNext;
            } else {
                break;
            }
        }
    }

    unsigned int LastHit() const { return mLastHit; }
    ArrayOfRanges_Ptr const& Results() const { return mResults; }

private:
    Operation mOperation;
    ArrayOfRanges const& mArray;
    unsigned int mNext;
    unsigned int mLastHit;
    ArrayOfRanges_Ptr mResults;
};

ArrayOfRanges_Ptr Apply(Operation operation, Const_Range_Ptr const& range, Const_ArrayOfRanges_Ptr const& array,
                        unsigned int* position) {
    if (!range || !array) return nullptr;
    Walk walk(operation, *array, position ? *position : 1);
    walk.Meet(*range);
    if (position) *position = walk.LastHit();
    return walk.Results();
}

ArrayOfRanges_Ptr Apply(Operation operation, Const_ArrayOfRanges_Ptr const& first,
                        Const_ArrayOfRanges_Ptr const& second) {
    if (!first || !second) return nullptr;
    Walk walk(operation, *second, 1);
    for (Range_Ptr const& range : *first) walk.Meet(*range);
    return walk.Results();
}

}  // namespace

void SwapRanges(Const_Range_Ptr* first, Const_Range_Ptr* second) {
    if (!(StartOf(**first) < StartOf(**second))) first->swap(*second);
}

Range_Ptr DoIntersection(Const_Range_Ptr const& first, Const_Range_Ptr const& second) {
    return first && second ? Intersect(*first, *second) : nullptr;
}

Range_Ptr DoUnion(Const_Range_Ptr const& first, Const_Range_Ptr const& second) {
    if (!first || !second) return nullptr;
    if (HoldsNothing(*first)) return make_smart<Range>(*second);
    if (HoldsNothing(*second)) return make_smart<Range>(*first);
    return Unite(*first, *second);
}

ArrayOfRanges_Ptr DoIntersection(Const_Range_Ptr const& range, Const_ArrayOfRanges_Ptr const& array,
                                 unsigned int* position) {
    return Apply(Intersect, range, array, position);
}

ArrayOfRanges_Ptr DoUnion(Const_Range_Ptr const& range, Const_ArrayOfRanges_Ptr const& array, unsigned int* position) {
    return Apply(Unite, range, array, position);
}

ArrayOfRanges_Ptr DoIntersection(Const_ArrayOfRanges_Ptr const& first, Const_ArrayOfRanges_Ptr const& second) {
    return Apply(Intersect, first, second);
}

ArrayOfRanges_Ptr DoUnion(Const_ArrayOfRanges_Ptr const& first, Const_ArrayOfRanges_Ptr const& second) {
    return Apply(Unite, first, second);
}

}  // namespace qmx
