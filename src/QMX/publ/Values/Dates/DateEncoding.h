#pragma once

/// The packed forms of dates and times, as values, index keys, packets and records hold them.
/// 0 is the empty date, time or date-time.

namespace qmx {

/// Bits 0-4 day, 5-8 month, 9-31 signed year. Ordered as a signed number.
using DateEncoded = unsigned int;
/// Bits 0-14 milliseconds, 15-20 seconds, 21-26 minutes, 27-31 hours.
using TimeEncoded = unsigned int;
/// A `TimeEncoded` in the low half and a `DateEncoded` in the high half. Ordered as a signed number.
using DateTimeEncoded = unsigned long long;

struct DateFields {
    static constexpr int kMinYear = -(1 << 22);
    static constexpr int kMaxYear = (1 << 22) - 1;

    int year = 0;
    int month = 0;
    int day = 0;

    static constexpr DateFields Unpack(DateEncoded date) {
        int const bits = static_cast<int>(date);
        return {bits >> 9, bits >> 5 & 15, bits & 31};
    }

    /// Each field keeps the low-order bits that fit.
    constexpr DateEncoded Pack() const {
        return static_cast<DateEncoded>(year) << 9 | static_cast<DateEncoded>((month & 15) << 5 | (day & 31));
    }

    constexpr void CopyTo(int& y, unsigned short& m, unsigned short& d) const {
        y = year;
        m = static_cast<unsigned short>(month);
        d = static_cast<unsigned short>(day);
    }

    /// True for the empty date too. The day is not checked against the month.
    constexpr bool IsInRange() const {
        if (year == 0 && month == 0 && day == 0) return true;
        return year >= kMinYear && year <= kMaxYear && month >= 1 && month <= 12 && day >= 1 && day <= 31;
    }
};

struct TimeFields {
    int hours = 0;
    int minutes = 0;
    int seconds = 0;
    int milliseconds = 0;

    static constexpr TimeFields Unpack(TimeEncoded time) {
        int const bits = static_cast<int>(time);
        return {bits >> 27 & 31, bits >> 21 & 63, bits >> 15 & 63, bits & 32767};
    }

    /// Each field keeps the low-order bits that fit.
    constexpr TimeEncoded Pack() const {
        return static_cast<TimeEncoded>(hours) << 27 |
               static_cast<TimeEncoded>((minutes & 63) << 21 | (seconds & 63) << 15 | (milliseconds & 32767));
    }

    constexpr void CopyTo(unsigned short& h, unsigned short& m, unsigned short& s, unsigned short& ms) const {
        h = static_cast<unsigned short>(hours);
        m = static_cast<unsigned short>(minutes);
        s = static_cast<unsigned short>(seconds);
        ms = static_cast<unsigned short>(milliseconds);
    }

    /// Hour 24 is in range.
    constexpr bool IsInRange() const {
        auto const upTo = [](int field, int largest) { return field >= 0 && field <= largest; };
        return upTo(hours, 24) && upTo(minutes, 59) && upTo(seconds, 59) && upTo(milliseconds, 999);
    }

    constexpr int SecondOfDay() const { return hours * 3600 + minutes * 60 + seconds; }
};

constexpr DateTimeEncoded JoinDateTime(DateEncoded date, TimeEncoded time) {
    return DateTimeEncoded{date} << 32 | time;
}

constexpr DateEncoded DatePartOf(DateTimeEncoded dateTime) { return static_cast<DateEncoded>(dateTime >> 32); }

constexpr TimeEncoded TimePartOf(DateTimeEncoded dateTime) { return static_cast<TimeEncoded>(dateTime); }

constexpr bool CheckDateValueLimits(DateEncoded const& date) { return DateFields::Unpack(date).IsInRange(); }

constexpr bool CheckTimeValueLimits(TimeEncoded const& time) { return TimeFields::Unpack(time).IsInRange(); }

}  // namespace qmx
