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
    void put_String(UChar const* inBegin, UChar const* inEnd = nullptr) override;
    void put_String(char const* inBegin, char const* inEnd = nullptr) override;

    void put_Date(int inYear, unsigned short inMonth, unsigned short inDay) override;
    void get_DateTime(int& outYear, unsigned short& outMonth, unsigned short& outDay, unsigned short& outHours,
                      unsigned short& outMinutes, unsigned short& outSeconds,
                      unsigned short& outMilliseconds) const override;
    void put_DateTime(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                      unsigned short inMinutes, unsigned short inSeconds, unsigned short inMilliseconds) override;

    void put_LLong(long long inValue) override;
    long long get_LLong() const override;

    void Init() override;
    void Increment() override;

protected:
    ShortText Print() const override;
    DateFields Date() const override;
    void StoreDate(DateFields const& inDate) override;
    TimeFields Time() const override;
    void StoreTime(TimeFields const& inTime) override;

private:
    void Store(DateFields const& inDate, TimeFields const& inTime);
};

class Value_datetime : public Value_datetime_imp {
public:
    using Value_datetime_imp::Value_datetime_imp;
    /// Stores the fields as they are given.
    Value_datetime(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                   unsigned short inMinutes, unsigned short inSeconds, unsigned short inMilliseconds,
                   DTFormat const* inFormat = nullptr);

    I_Value_Ptr Clone(bool inCopyData) const override;
};

class Value_datetime_null final : public policyNullable<Value_datetime> {
public:
    using policyNullable::policyNullable;
    /// A value that is not NULL.
    Value_datetime_null(int inYear, unsigned short inMonth, unsigned short inDay, unsigned short inHours,
                        unsigned short inMinutes, unsigned short inSeconds, unsigned short inMilliseconds,
                        DTFormat const* inFormat = nullptr);

    I_Value_Ptr Clone(bool inCopyData) const override;
};

}  // namespace qmx
