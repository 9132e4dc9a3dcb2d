#pragma once

#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// Makes the nullable twin of a value class: adds the NULL flag, set at construction.
/// The twin derives from this and adds only its `Clone`.
template <class Plain>
class policyNullable : public Plain {
public:
    using Plain::Plain;

    bool get_IsNullable() const override { return true; }
    bool get_IsNull() const override { return mIsNull; }

    void put_IsNull(bool isNull) override {
        Plain::put_IsNull(isNull);
        mIsNull = isNull;
    }

    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override {
        if (other.get_IsNull()) return mIsNull ? 0 : 1;
        return mIsNull ? -1 : Plain::Compare(other, how);
    }

private:
    bool mIsNull = true;
};

}  // namespace qmx
