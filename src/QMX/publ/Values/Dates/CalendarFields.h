#pragma once

#include "QMX/publ/Values/Dates/DateEncoding.h"
#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

/// The field accessors that date-times share with dates and with times. `Base` is a `Value_Calendar`.

namespace qmx {

template <class Base>
class DateAccessors : public Base {
public:
    using Base::Base;

    int get_Year() const override { return Date().year; }
    void put_Year(int inYear) override { Change(&DateFields::year, ApplyCenturyRule(inYear, *this->get_DTFormat())); }
    unsigned short get_Month() const override { return static_cast<unsigned short>(Date().month); }
    void put_Month(unsigned short inMonth) override { Change(&DateFields::month, inMonth); }
    unsigned short get_Day() const override { return static_cast<unsigned short>(Date().day); }
    void put_Day(unsigned short inDay) override { Change(&DateFields::day, inDay); }

    void get_Date(int& outYear, unsigned short& outMonth, unsigned short& outDay) const override {
        Date().CopyTo(outYear, outMonth, outDay);
    }

    void put_Date(int inYear, unsigned short inMonth, unsigned short inDay) override {
        StoreDate({inYear, inMonth, inDay});
    }

protected:
    virtual DateFields Date() const = 0;
    /// Also ends the NULL state.
    virtual void StoreDate(DateFields const& inDate) = 0;

    /// January 1 of a year, which goes through the century rule.
    void StoreNewYear(int inYear) { StoreDate({ApplyCenturyRule(inYear, *this->get_DTFormat()), 1, 1}); }

    /// Every month counts 31 days, and the year after 9999 is year 1.
    void StoreNextDay() {
        auto const [year, month, day] = Date();
        if (day < 31)
            StoreDate({year, month, day + 1});
        else if (month < 12)
            StoreDate({year, month + 1, 1});
        else
            StoreNewYear(year < 9999 ? year + 1 : 1);
    }

private:
    void Change(int DateFields::* inField, int inValue) {
        DateFields date = Date();
        date.*inField = inValue;
        StoreDate(date);
    }
};

template <class Base>
class TimeAccessors : public Base {
public:
    using Base::Base;

    unsigned short get_Hours() const override { return static_cast<unsigned short>(Time().hours); }
    void put_Hours(unsigned short inHours) override { Change(&TimeFields::hours, inHours); }
    unsigned short get_Minutes() const override { return static_cast<unsigned short>(Time().minutes); }
    void put_Minutes(unsigned short inMinutes) override { Change(&TimeFields::minutes, inMinutes); }
    unsigned short get_Seconds() const override { return static_cast<unsigned short>(Time().seconds); }
    void put_Seconds(unsigned short inSeconds) override { Change(&TimeFields::seconds, inSeconds); }
    unsigned short get_Milliseconds() const override { return static_cast<unsigned short>(Time().milliseconds); }
    void put_Milliseconds(unsigned short inMilliseconds) override { Change(&TimeFields::milliseconds, inMilliseconds); }

    void get_Time(unsigned short& outHours, unsigned short& outMinutes, unsigned short& outSeconds,
                  unsigned short& outMilliseconds) const override {
        Time().CopyTo(outHours, outMinutes, outSeconds, outMilliseconds);
    }

    void put_Time(unsigned short inHours, unsigned short inMinutes, unsigned short inSeconds,
                  unsigned short inMilliseconds) override {
        StoreTime({inHours, inMinutes, inSeconds, inMilliseconds});
    }

protected:
    /// The first time that is not the empty one.
    static constexpr TimeFields kFirstTime{.milliseconds = 1};

    virtual TimeFields Time() const = 0;
    /// Also ends the NULL state.
    virtual void StoreTime(TimeFields const& inTime) = 0;

    /// Advances by a millisecond; after a carry the milliseconds start at `inRestart`. The hours run up to 24;
    /// past that the time is `kFirstTime` and the result is true.
    bool StoreNextMillisecond(int inRestart) {
        auto const [hours, minutes, seconds, milliseconds] = Time();
        if (milliseconds < 999) {
            put_Milliseconds(static_cast<unsigned short>(milliseconds + 1));
        } else if (seconds < 59) {
            StoreTime({hours, minutes, seconds + 1, inRestart});
        } else if (minutes < 59) {
            StoreTime({hours, minutes + 1, 0, inRestart});
        } else if (hours < 24) {
            StoreTime({hours + 1, 0, 0, inRestart});
        } else {
            StoreTime(kFirstTime);
            return true;
        }
        return false;
    }

private:
    void Change(int TimeFields::* inField, int inValue) {
        TimeFields time = Time();
        time.*inField = inValue;
        StoreTime(time);
    }
};

}  // namespace qmx
