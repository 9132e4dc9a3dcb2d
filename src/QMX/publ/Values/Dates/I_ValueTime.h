#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

struct DTFormat;

/// The fields of a time value. The setters check no range: a field keeps the low-order bits that fit.
class I_ValueTime : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueTime;

    /// The format of the value's database, or else its own.
    virtual DTFormat const* get_DTFormat() const = 0;

    virtual unsigned short get_Hours() const = 0;
    virtual void put_Hours(unsigned short hours) = 0;
    virtual unsigned short get_Minutes() const = 0;
    virtual void put_Minutes(unsigned short minutes) = 0;
    virtual unsigned short get_Seconds() const = 0;
    virtual void put_Seconds(unsigned short seconds) = 0;
    virtual unsigned short get_Milliseconds() const = 0;
    /// Unlike the other setters, leaves the NULL state alone.
    virtual void put_Milliseconds(unsigned short milliseconds) = 0;
    virtual void get_Time(unsigned short& hours, unsigned short& minutes, unsigned short& seconds,
                          unsigned short& milliseconds) const = 0;
    virtual void put_Time(unsigned short hours, unsigned short minutes, unsigned short seconds,
                          unsigned short milliseconds) = 0;
};

}  // namespace qmx
