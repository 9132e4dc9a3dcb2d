#pragma once

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

struct DTFormat;

/// The fields of a date-time value. The setters check no range: a field keeps the low-order bits that fit.
class I_ValueDateTime : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueDateTime;

    /// The format of the value's database, or else its own.
    virtual DTFormat const* get_DTFormat() const = 0;

    virtual int get_Year() const = 0;
    /// Applies the century rule.
    virtual void put_Year(int year) = 0;
    virtual unsigned short get_Month() const = 0;
    virtual void put_Month(unsigned short month) = 0;
    virtual unsigned short get_Day() const = 0;
    virtual void put_Day(unsigned short day) = 0;
    virtual void get_Date(int& year, unsigned short& month, unsigned short& day) const = 0;
    /// Applies the century rule, and keeps the time.
    virtual void put_Date(int year, unsigned short month, unsigned short day) = 0;

    virtual unsigned short get_Hours() const = 0;
    virtual void put_Hours(unsigned short hours) = 0;
    virtual unsigned short get_Minutes() const = 0;
    virtual void put_Minutes(unsigned short minutes) = 0;
    virtual unsigned short get_Seconds() const = 0;
    virtual void put_Seconds(unsigned short seconds) = 0;
    virtual unsigned short get_Milliseconds() const = 0;
    virtual void put_Milliseconds(unsigned short milliseconds) = 0;
    virtual void get_Time(unsigned short& hours, unsigned short& minutes, unsigned short& seconds,
                          unsigned short& milliseconds) const = 0;
    virtual void put_Time(unsigned short hours, unsigned short minutes, unsigned short seconds,
                          unsigned short milliseconds) = 0;

    virtual void get_DateTime(int& year, unsigned short& month, unsigned short& day, unsigned short& hours,
                              unsigned short& minutes, unsigned short& seconds, unsigned short& milliseconds) const = 0;
    /// Stores the year as it is given.
    virtual void put_DateTime(int year, unsigned short month, unsigned short day, unsigned short hours,
                              unsigned short minutes, unsigned short seconds, unsigned short milliseconds) = 0;
};

}  // namespace qmx
