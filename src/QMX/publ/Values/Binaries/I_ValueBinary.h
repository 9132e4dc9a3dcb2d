#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// The bytes of a binary, variant or array value.
class I_ValueBinary : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueBinary;

    /// Copies at most `maxLength` bytes and returns their number.
    virtual unsigned int get_Data(unsigned char* data, unsigned int maxLength) const = 0;
    /// Replaces the bytes; none make the value NULL. A binary value cuts them to its capacity.
    virtual void put_Data(unsigned char const* data, unsigned int length) = 0;
};

}  // namespace qmx
