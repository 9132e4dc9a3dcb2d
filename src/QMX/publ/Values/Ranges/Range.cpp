#include "QMX/publ/Values/Ranges/Range.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"

namespace qmx {
namespace {

I_Value_Ptr CloneOf(Const_I_Value_Ptr const& bound) { return bound ? bound->Clone(true) : nullptr; }

bool AreEqual(Const_I_Value_Ptr const& bound, bool boundIncluded, Const_I_Value_Ptr const& value, bool valueIncluded) {
    if (!bound || !value) return !bound && !value;
    return boundIncluded == valueIncluded && bound->Compare(*value) == 0;
}

}  // namespace

Range::Range(bool leftIncluded, Const_I_Value_Ptr const& left, Const_I_Value_Ptr const& right, bool rightIncluded)
    : mLeft(CloneOf(left)), mRight(CloneOf(right)), mLeftIncluded(leftIncluded), mRightIncluded(rightIncluded) {}

void Range::put_LeftValue(Const_I_Value_Ptr const& value) { mLeft = CloneOf(value); }

void Range::put_RightValue(Const_I_Value_Ptr const& value) { mRight = CloneOf(value); }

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

Range_Ptr Range::ConvertToType(unsigned int type) const {
    auto const convert = [type](Const_I_Value_Ptr const& bound) {
        I_Value_Ptr converted = bound ? ConvertValue(*bound, type) : nullptr;
        if (bound && !converted) throw xFeatureError(kErrFeatureNotSupported, "Range of a type without such values");
        return converted;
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

bool Range::CheckLeft(Const_I_Value_Ptr const& value) const {
    if (!mLeft || !value) return !mLeft;
    int const order = mLeft->Compare(*value);
    return order == 0 ? mLeftIncluded : order < 0;
}

bool Range::CheckRight(Const_I_Value_Ptr const& value) const {
    if (!mRight || !value) return !mRight;
    int const order = mRight->Compare(*value);
    return order == 0 ? mRightIncluded : order > 0;
}

bool Range::DoesInclude(Const_I_Value_Ptr const& value) const { return CheckLeft(value) && CheckRight(value); }

bool Range::DoesInclude(Const_Range_Ptr const& other) const {
    return CheckLeft(other->mLeft) && CheckRight(other->mRight);
}

bool Range::IsLeftEqual(Const_I_Value_Ptr const& value, bool included) const {
    return AreEqual(mLeft, mLeftIncluded, value, included);
}

bool Range::IsRightEqual(Const_I_Value_Ptr const& value, bool included) const {
    return AreEqual(mRight, mRightIncluded, value, included);
}

bool Range::IsEqual(Const_Range_Ptr const& other) const {
    return IsLeftEqual(other->mLeft, other->mLeftIncluded) && IsRightEqual(other->mRight, other->mRightIncluded);
}

bool Range::IsLessThan(Const_Range_Ptr const& other) const { return CheckLeft(other->mLeft); }

Range* MakeNewRange(bool leftIncluded, Const_I_Value_Ptr const& left, Const_I_Value_Ptr const& right,
                    bool rightIncluded) {
    return new Range(leftIncluded, left, right, rightIncluded);
}

}  // namespace qmx
