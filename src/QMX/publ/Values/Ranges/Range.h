#pragma once

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Values/I_Value.h"

namespace qmx {

class Range;
using Range_Ptr = smart_ptr<Range>;
using Const_Range_Ptr = smart_ptr<Range const>;
using ArrayOfRanges = ArrayOfSmartPtrs<Range_Ptr>;

/// An interval of values of one type. A null bound is open, and its flag is then false; the exception is the empty
/// range, which has no bounds and both flags. A range keeps clones of its bounds and compares them by
/// `NatureCompare`, so whatever it is tested against must be of their type.
class Range final : public Implements<> {
public:
    Range(bool leftIncluded, Const_I_Value_Ptr const& left, Const_I_Value_Ptr const& right, bool rightIncluded);

    Const_I_Value_Ptr const& get_LeftValue() const { return mLeft; }
    Const_I_Value_Ptr const& get_RightValue() const { return mRight; }
    bool get_IncludeLeft() const { return mLeftIncluded; }
    bool get_IncludeRight() const { return mRightIncluded; }

    /// These two leave the flags as they are.
    void put_LeftValue(Const_I_Value_Ptr const& value);
    void put_RightValue(Const_I_Value_Ptr const& value);

    bool get_IsEmpty() const;
    /// The type of the bounds; `kTypeEmpty` without any.
    unsigned int get_Type() const;
    /// Such as "[1, 5)" or "(-inf, +inf)".
    String get_String() const;

    /// A new range with the bounds converted. Throws `xFeatureError` for a type of which no value can be made, such as
    /// an enumerated one. What the conversion throws passes on.
    Range_Ptr ConvertToType(unsigned int type) const;

    /// Whether the bounds are of one type and in order, and the flags fit them.
    bool Invariant() const;

    /// Whether the value is not left of the range. A null pointer passes an open bound only.
    bool CheckLeft(Const_I_Value_Ptr const& value) const;
    /// Whether the value is not right of the range. A null pointer passes an open bound only.
    bool CheckRight(Const_I_Value_Ptr const& value) const;
    bool DoesInclude(Const_I_Value_Ptr const& value) const;
    /// Tests the other range's bounds and ignores its flags: (1, 5) does not include (1, 5).
    bool DoesInclude(Const_Range_Ptr const& other) const;

    /// The flags of open bounds are not compared.
    bool IsLeftEqual(Const_I_Value_Ptr const& value, bool included) const;
    bool IsRightEqual(Const_I_Value_Ptr const& value, bool included) const;
    bool IsEqual(Const_Range_Ptr const& other) const;

    /// `CheckLeft` of the other range's left bound.
    bool IsLessThan(Const_Range_Ptr const& other) const;

private:
    Const_I_Value_Ptr mLeft;
    Const_I_Value_Ptr mRight;
    bool mLeftIncluded;
    bool mRightIncluded;
};

/// The new range has a reference count of 0: the caller's holder takes the first reference.
Range* MakeNewRange(bool leftIncluded, Const_I_Value_Ptr const& left, Const_I_Value_Ptr const& right,
                    bool rightIncluded);

}  // namespace qmx
