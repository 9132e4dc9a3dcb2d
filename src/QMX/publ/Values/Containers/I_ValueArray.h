#pragma once

#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// The items of an array value, which go in and come out as copies. Positions count from 1; one outside the array
/// throws `xValueError`, as does any operation on an array whose stored bytes are malformed.
class I_ValueArray : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueArray;

    /// `kTypeEmpty` until one is set.
    virtual unsigned int get_ItemsType() const = 0;
    /// Throws `xFeatureError` when the array has an item type already or cannot hold this one.
    virtual void put_ItemsType(unsigned int type) = 0;

    virtual unsigned int get_DimSize() const = 0;
    /// New items are NULL.
    virtual void put_DimSize(unsigned int size) = 0;

    /// Never empty: a NULL item gives a NULL value. Both throw `xFeatureError` while there is no item type.
    virtual I_Value_Ptr get_ValueAt(unsigned int index) const = 0;
    /// Converts the value to the item type. No value, or one that has no conversion, makes the item NULL.
    virtual void put_ValueAt(unsigned int index, I_Value_Ptr value) = 0;
};

}  // namespace qmx
