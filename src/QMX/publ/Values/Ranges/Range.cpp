#include "QMX/publ/Values/Ranges/Range.h"

#include "QMX/publ/Values/Conversion/ConvertValue.h"

namespace qmx {
namespace {

I_Value_Ptr CloneOf(Const_I_Value_Ptr const& inBound) { return inBound ? inBound->Clone(true) : nullptr; }

bool AreEqual(Const_I_Value_Ptr const& inBound, bool inBoundIncluded, Const_I_Value_Ptr const& inValue,
              bool inValueIncluded) {
    if (!inBound || !inValue) return !inBound && !inValue;
    return inBoundIncluded == inValueIncluded && inBound->Compare(*inValue) == 0;
}

}  // namespace

Range::Range(bool inLeftIncluded, Const_I_Value_Ptr const& inLeft, Const_I_Value_Ptr const& inRight,
             bool inRightIncluded)
    : mLeft(CloneOf(inLeft)),
      mRight(CloneOf(inRight)),
      mLeftIncluded(inLeftIncluded),
      mRightIncluded(inRightIncluded) {}

void Range::put_LeftValue(Const_I_Value_Ptr const& inValue) { mLeft = CloneOf(inValue); }

void Range::put_RightValue(Const_I_Value_Ptr const& inValue) { mRight = CloneOf(inValue); }

bool Range::get_IsEmpty() const { return !mLeft && !mRight && mLeftIncluded && mRightIncluded; }

unsigned int Range::get_Type() const {
    if (mLeft) return mLeft->get_Type();
    return mRight ? mRight->get_Type() : kTypeEmpty;
}

String Range::get_String() const {
    String text(mLeftIncluded ? "[" : "(");
    text += mLeft ? mLeft->get_String() : String("-inf");
    text += ", ";
    text += mRight ? mRight->get_String() : String("+inf");
    text += mRightIncluded ? "]" : ")";
    return text;
}

Range_Ptr Range::ConvertToType(unsigned int inType) const {
    auto const convert = [inType](Const_I_Value_Ptr const& inBound) {
        return inBound ? ConvertValue(*inBound, inType) : nullptr;
    };
    return make_smart<Range>(mLeftIncluded, convert(mLeft), convert(mRight), mRightIncluded);
}

bool Range::Invariant() const {
    if (!mLeft && !mRight) return mLeftIncluded == mRightIncluded;
    if (!mLeft) return !mLeftIncluded;
    if (!mRight) return !mRightIncluded;

    // Only the server knows how a client's values are ordered.
    if (mLeft->get_IsRemote()) return true;
    if (mLeft->get_Type() != mRight->get_Type()) return false;
    int const order = mLeft->Compare(*mRight);
    return order < 0 || (order == 0 && mLeftIncluded == mRightIncluded);
}

bool Range::CheckLeft(Const_I_Value_Ptr const& inValue) const {
    if (!mLeft || !inValue) return !mLeft;
    int const order = mLeft->Compare(*inValue);
    return order == 0 ? mLeftIncluded : order < 0;
}

bool Range::CheckRight(Const_I_Value_Ptr const& inValue) const {
    if (!mRight || !inValue) return !mRight;
    int const order = mRight->Compare(*inValue);
    return order == 0 ? mRightIncluded : order > 0;
}

bool Range::DoesInclude(Const_I_Value_Ptr const& inValue) const { return CheckLeft(inValue) && CheckRight(inValue); }

bool Range::DoesInclude(Const_Range_Ptr const& inOther) const {
    return CheckLeft(inOther->mLeft) && CheckRight(inOther->mRight);
}

bool Range::IsLeftEqual(Const_I_Value_Ptr const& inValue, bool inIncluded) const {
    return AreEqual(mLeft, mLeftIncluded, inValue, inIncluded);
}

bool Range::IsRightEqual(Const_I_Value_Ptr const& inValue, bool inIncluded) const {
    return AreEqual(mRight, mRightIncluded, inValue, inIncluded);
}

bool Range::IsEqual(Const_Range_Ptr const& inOther) const {
    return IsLeftEqual(inOther->mLeft, inOther->mLeftIncluded) &&
           IsRightEqual(inOther->mRight, inOther->mRightIncluded);
}

bool Range::IsLessThan(Const_Range_Ptr const& inOther) const { return CheckLeft(inOther->mLeft); }

Range* MakeNewRange(bool inLeftIncluded, Const_I_Value_Ptr const& inLeft, Const_I_Value_Ptr const& inRight,
                    bool inRightIncluded) {
    return new Range(inLeftIncluded, inLeft, inRight, inRightIncluded);
}

}  // namespace qmx
