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

Cut StartOf(Range const& inRange) {
    I_Value const* const bound = inRange.get_LeftValue().get();
    return {bound, !bound || inRange.get_IncludeLeft() ? Cut::kBelow : Cut::kAbove};
}

Cut EndOf(Range const& inRange) {
    I_Value const* const bound = inRange.get_RightValue().get();
    return {bound, !bound || inRange.get_IncludeRight() ? Cut::kAbove : Cut::kBelow};
}

bool operator<(Cut const& inLeft, Cut const& inRight) {
    if (inLeft.bound && inRight.bound) {
        if (int const order = inLeft.bound->Compare(*inRight.bound)) return order < 0;
    } else if (inLeft.bound) {
        return inRight.side == Cut::kAbove;
    } else if (inRight.bound) {
        return inLeft.side == Cut::kBelow;
    }
    return inLeft.side < inRight.side;
}

Range_Ptr Between(Cut const& inStart, Cut const& inEnd) {
    return make_smart<Range>(inStart.bound && inStart.side == Cut::kBelow, inStart.bound, inEnd.bound,
                             inEnd.bound && inEnd.side == Cut::kAbove);
}

bool HoldsNothing(Range const& inRange) { return inRange.get_IsEmpty() || !(StartOf(inRange) < EndOf(inRange)); }

using Operation = Range_Ptr (*)(Range const&, Range const&);

Range_Ptr Intersect(Range const& inFirst, Range const& inSecond) {
    if (inFirst.get_IsEmpty() || inSecond.get_IsEmpty()) return nullptr;
    Cut const start = std::max(StartOf(inFirst), StartOf(inSecond));
    Cut const end = std::min(EndOf(inFirst), EndOf(inSecond));
    return start < end ? Between(start, end) : nullptr;
}

Range_Ptr Unite(Range const& inFirst, Range const& inSecond) {
    if (HoldsNothing(inFirst) || HoldsNothing(inSecond)) return nullptr;
    if (EndOf(inFirst) < StartOf(inSecond) || EndOf(inSecond) < StartOf(inFirst)) return nullptr;
    return Between(std::min(StartOf(inFirst), StartOf(inSecond)), std::max(EndOf(inFirst), EndOf(inSecond)));
}

/// Walks a sorted array once, against ranges that come in order, and collects what the operation gives.
class Walk {
public:
    Walk(Operation inOperation, ArrayOfRanges const& inArray, unsigned int inStart)
        : mOperation(inOperation), mArray(inArray), mNext(std::max(inStart, 1u)), mLastHit(mNext) {}

    void Meet(Range const& inRange) {
        if (HoldsNothing(inRange)) return;
        for (unsigned int position = mNext; position <= mArray.get_Count(); ++position) {
            Range const& other = *mArray.ItemAt(position);
            if (Range_Ptr result = mOperation(inRange, other)) {
                if (!mResults) mResults = make_smart<ArrayOfRanges>();
                mResults->AddItem(std::move(result));
                mNext = mLastHit = position;
            } else if (HoldsNothing(other) || StartOf(other) < StartOf(inRange)) {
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

ArrayOfRanges_Ptr Apply(Operation inOperation, Const_Range_Ptr const& inRange, Const_ArrayOfRanges_Ptr const& inArray,
                        unsigned int* ioPosition) {
    if (!inRange || !inArray) return nullptr;
    Walk walk(inOperation, *inArray, ioPosition ? *ioPosition : 1);
    walk.Meet(*inRange);
    if (ioPosition) *ioPosition = walk.LastHit();
    return walk.Results();
}

ArrayOfRanges_Ptr Apply(Operation inOperation, Const_ArrayOfRanges_Ptr const& inFirst,
                        Const_ArrayOfRanges_Ptr const& inSecond) {
    if (!inFirst || !inSecond) return nullptr;
    Walk walk(inOperation, *inSecond, 1);
    for (Range_Ptr const& range : *inFirst) walk.Meet(*range);
    return walk.Results();
}

}  // namespace

void SwapRanges(Const_Range_Ptr* ioFirst, Const_Range_Ptr* ioSecond) {
    if (!(StartOf(**ioFirst) < StartOf(**ioSecond))) ioFirst->swap(*ioSecond);
}

Range_Ptr DoIntersection(Const_Range_Ptr const& inFirst, Const_Range_Ptr const& inSecond) {
    return inFirst && inSecond ? Intersect(*inFirst, *inSecond) : nullptr;
}

Range_Ptr DoUnion(Const_Range_Ptr const& inFirst, Const_Range_Ptr const& inSecond) {
    if (!inFirst || !inSecond) return nullptr;
    if (HoldsNothing(*inFirst)) return make_smart<Range>(*inSecond);
    if (HoldsNothing(*inSecond)) return make_smart<Range>(*inFirst);
    return Unite(*inFirst, *inSecond);
}

ArrayOfRanges_Ptr DoIntersection(Const_Range_Ptr const& inRange, Const_ArrayOfRanges_Ptr const& inArray,
                                 unsigned int* ioPosition) {
    return Apply(Intersect, inRange, inArray, ioPosition);
}

ArrayOfRanges_Ptr DoUnion(Const_Range_Ptr const& inRange, Const_ArrayOfRanges_Ptr const& inArray,
                          unsigned int* ioPosition) {
    return Apply(Unite, inRange, inArray, ioPosition);
}

ArrayOfRanges_Ptr DoIntersection(Const_ArrayOfRanges_Ptr const& inFirst, Const_ArrayOfRanges_Ptr const& inSecond) {
    return Apply(Intersect, inFirst, inSecond);
}

ArrayOfRanges_Ptr DoUnion(Const_ArrayOfRanges_Ptr const& inFirst, Const_ArrayOfRanges_Ptr const& inSecond) {
    return Apply(Unite, inFirst, inSecond);
}

}  // namespace qmx
