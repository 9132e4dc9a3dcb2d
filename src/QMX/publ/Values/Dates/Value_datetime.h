#pragma once

#include "QMX/publ/Values/Dates/CalendarFields.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/Value_Calendar.h"

namespace qmx {

/// A date with a time of day. Of the native accessors only `LLong` works; it reaches the packed date-time.
class Value_datetime_imp
    : public TimeAccessors<DateAccessors<Value_Calendar<
          Value_Numeric<kTypeDateTime, VALUE_CATEGORY::DateTime, InPlace<long long>>, I_ValueDateTime>>> {
public:
    using TimeAccessors::TimeAccessors;

    unsigned int get_MaxChars() const override;

    using Value_Base::put_String;
    /// Throws `xValueError` and changes nothing when the text is refused; see `ParseDateTime`.
    void put_String(UChar const* begin, UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    void put_Date(int year, unsigned short month, unsigned short day) override;
    void get_DateTime(int& year, unsigned short& month, unsigned short& day, unsigned short& hours,
                      unsigned short& minutes, unsigned short& seconds, unsigned short& milliseconds) const override;
    void put_DateTime(int year, unsigned short month, unsigned short day, unsigned short hours, unsigned short minutes,
                      unsigned short seconds, unsigned short milliseconds) override;

    void put_LLong(long long value) override;
    long long get_LLong() const override;

    void Init() override;
    void Increment() override;

protected:
    ShortText Print() const override;
    DateFields Date() const override;
    void StoreDate(DateFields const& date) override;
    TimeFields Time() const override;
    void StoreTime(TimeFields const& time) override;

private:
    void Store(DateFields const& date, TimeFields const& time);
};

class Value_datetime : public Value_datetime_imp {
public:
    using Value_datetime_imp::Value_datetime_imp;
    /// Stores the fields as they are given.
    Value_datetime(int year, unsigned short month, unsigned short day, unsigned short hours, unsigned short minutes,
                   unsigned short seconds, unsigned short milliseconds, DTFormat const* format = nullptr);

    I_Value_Ptr Clone(bool copyData) const override;
};

class Value_datetime_null final : public policyNullable<Value_datetime> {
public:
    using policyNullable::policyNullable;
    /// A value that is not NULL.
    Value_datetime_null(int year, unsigned short month, unsigned short day, unsigned short hours,
                        unsigned short minutes, unsigned short seconds, unsigned short milliseconds,
                        DTFormat const* format = nullptr);

    I_Value_Ptr Clone(bool copyData) const override;
};

}  // namespace qmx
