#pragma once

#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// The value that a variant holds. It goes in and comes out as a copy.
class I_ValueVariant : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueVariant;

    /// `kTypeEmpty` when nothing is held.
    virtual unsigned int get_VariantValueType() const = 0;
    /// Empty when nothing is held or the factory does not know the type. Text of any type comes back as a String.
    /// Throws `xValueError` when the storage is malformed.
    virtual I_Value_Ptr get_VariantValue() const = 0;
    /// No value, or a NULL one, is `put_IsNull(true)`. Enumerations, object pointers, variants, compounds and
    /// user-defined values are refused with `xFeatureError`, which leaves the variant empty.
    virtual void put_VariantValue(Const_I_Value_Ptr value) = 0;
};

}  // namespace qmx
