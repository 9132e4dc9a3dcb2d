#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// The layout of a floating-point value's text form. The setters check nothing.
class I_ValueApproximate : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueApproximate;

    /// The least width of the text; shorter text is padded with spaces on the left.
    virtual unsigned short get_Precision() const = 0;
    virtual void put_Precision(unsigned short precision) = 0;

    /// The number of digits after the decimal point.
    virtual unsigned short get_Scale() const = 0;
    virtual void put_Scale(unsigned short scale) = 0;
};

}  // namespace qmx
