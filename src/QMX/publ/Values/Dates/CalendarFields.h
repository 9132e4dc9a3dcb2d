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
    void put_Year(int year) override { Change(&DateFields::year, ApplyCenturyRule(year, *this->get_DTFormat())); }
    unsigned short get_Month() const override { return static_cast<unsigned short>(Date().month); }
    void put_Month(unsigned short month) override { Change(&DateFields::month, month); }
    unsigned short get_Day() const override { return static_cast<unsigned short>(Date().day); }
    void put_Day(unsigned short day) override { Change(&DateFields::day, day); }

    void get_Date(int& year, unsigned short& month, unsigned short& day) const override {
        Date().CopyTo(year, month, day);
    }

    void put_Date(int year, unsigned short month, unsigned short day) override { StoreDate({year, month, day}); }

protected:
    virtual DateFields Date() const = 0;
    /// Also ends the NULL state.
    virtual void StoreDate(DateFields const& date) = 0;

    /// January 1 of a year, which goes through the century rule.
    void StoreNewYear(int year) { StoreDate({ApplyCenturyRule(year, *this->get_DTFormat()), 1, 1}); }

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
    void Change(int DateFields::* field, int value) {
        DateFields date = Date();
        date.*field = value;
        StoreDate(date);
    }
};

template <class Base>
class TimeAccessors : public Base {
public:
    using Base::Base;

    unsigned short get_Hours() const override { return static_cast<unsigned short>(Time().hours); }
    void put_Hours(unsigned short hours) override { Change(&TimeFields::hours, hours); }
    unsigned short get_Minutes() const override { return static_cast<unsigned short>(Time().minutes); }
    void put_Minutes(unsigned short minutes) override { Change(&TimeFields::minutes, minutes); }
    unsigned short get_Seconds() const override { return static_cast<unsigned short>(Time().seconds); }
    void put_Seconds(unsigned short seconds) override { Change(&TimeFields::seconds, seconds); }
    unsigned short get_Milliseconds() const override { return static_cast<unsigned short>(Time().milliseconds); }
    void put_Milliseconds(unsigned short milliseconds) override { Change(&TimeFields::milliseconds, milliseconds); }

    void get_Time(unsigned short& hours, unsigned short& minutes, unsigned short& seconds,
                  unsigned short& milliseconds) const override {
        Time().CopyTo(hours, minutes, seconds, milliseconds);
    }

    void put_Time(unsigned short hours, unsigned short minutes, unsigned short seconds,
                  unsigned short milliseconds) override {
        StoreTime({hours, minutes, seconds, milliseconds});
    }

protected:
    /// The first time that is not the empty one.
    static constexpr TimeFields kFirstTime{.milliseconds = 1};

    virtual TimeFields Time() const = 0;
    /// Also ends the NULL state.
    virtual void StoreTime(TimeFields const& time) = 0;

    /// Advances by a millisecond; after a carry the milliseconds start at `restart`. The hours run up to 24;
    /// past that the time is `kFirstTime` and the result is true.
    bool StoreNextMillisecond(int restart) {
        auto const [hours, minutes, seconds, milliseconds] = Time();
        if (milliseconds < 999) {
            put_Milliseconds(static_cast<unsigned short>(milliseconds + 1));
        } else if (seconds < 59) {
            StoreTime({hours, minutes, seconds + 1, restart});
        } else if (minutes < 59) {
            StoreTime({hours, minutes + 1, 0, restart});
        } else if (hours < 24) {
            StoreTime({hours + 1, 0, 0, restart});
        } else {
            StoreTime(kFirstTime);
            return true;
        }
        return false;
    }

private:
    void Change(int TimeFields::* field, int value) {
        TimeFields time = Time();
        time.*field = value;
        StoreTime(time);
    }
};

}  // namespace qmx
