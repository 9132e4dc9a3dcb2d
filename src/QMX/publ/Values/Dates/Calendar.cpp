/*
 * Reads the clocks and does day arithmetic on dates and times, packed or in fields. The functions
 * for the current local date and time each take one reading through Now, then pack its fields or
 * copy them out. A date and a time that must belong together should come from one
 * GetCurrentDateTime call, since midnight can pass between two separate ones.
 */
#include "QMX/publ/Values/Dates/Calendar.h"

#include <chrono>
#include <ctime>
#include <string_view>

#include "QMX/publ/Util_classes/Strings/ScanInteger.h"
#include "QMX/publ/Values/Numbers/BoundedText.h"
#include "QMX/publ/Values/Numbers/NumberCast.h"

namespace qmx {
namespace {

constexpr long long kSecondsPerDay = 86400;
// Ends in a half because Julian days begin at noon while the Unix epoch is a midnight.
constexpr double kJulianDayOfUnixEpoch = 2440587.5;

template <class Unit, class Clock>
long long ReadClock() {
    return std::chrono::duration_cast<Unit>(Clock::now().time_since_epoch()).count();
}

struct LocalTime {
    DateFields date;
    TimeFields time;
};

LocalTime Now() {
    long long const milliseconds = ReadClock<std::chrono::milliseconds, std::chrono::system_clock>();
    // Seconds and milliseconds come from the same reading, so the fraction belongs to the second
    // beside it.
    std::time_t const seconds = milliseconds / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    // std::tm counts years from 1900 and months from 0.
    return {{local.tm_year + 1900, local.tm_mon + 1, local.tm_mday},
            {local.tm_hour, local.tm_min, local.tm_sec, static_cast<int>(milliseconds % 1000)}};
}

// The start of this count has no meaning of its own; only differences between two results do.
// Milliseconds are left out.
long long SecondsOf(long long dateTime) {
    auto const packed = static_cast<DateTimeEncoded>(dateTime);
    int year = 0;
    unsigned short month = 0, day = 0;
    DateFields::Unpack(DatePartOf(packed)).CopyTo(year, month, day);
    return GetDaysCount(year, month, day) * kSecondsPerDay + TimeFields::Unpack(TimePartOf(packed)).SecondOfDay();
}

}  // namespace

long long GetUnixTime_Microseconds() { return ReadClock<std::chrono::microseconds, std::chrono::system_clock>(); }

// Counts in tenths of a microsecond, though the clock is read in whole microseconds, so the last
// digit is 0.
unsigned long long GetMagicTimeStamp() { return static_cast<unsigned long long>(GetUnixTime_Microseconds()) * 10; }

long long GetUnixTimeStamp() {
    auto const [date, time] = Now();
    double const day = GetJDate(date.year, date.month, date.day, time.hours, time.minutes, time.seconds);
    // A day held as a double is slightly inexact, so adding 0.5 before truncating rounds to the
    // nearest second instead of losing one.
    return TruncateToInteger<long long>((day - kJulianDayOfUnixEpoch) * kSecondsPerDay + 0.5);
}

// The steady clock is not tied to the calendar and does not go back when the system time is set.
// Use it for intervals only.
long long GetTimeStamp_Milliseconds() { return ReadClock<std::chrono::milliseconds, std::chrono::steady_clock>(); }

DateEncoded GetCurrentDate() { return Now().date.Pack(); }

void GetCurrentDate(int& year, unsigned short& month, unsigned short& day) { Now().date.CopyTo(year, month, day); }

void GetCurrTime(unsigned short& hours, unsigned short& minutes, unsigned short& seconds,
                 unsigned short& milliseconds) {
    Now().time.CopyTo(hours, minutes, seconds, milliseconds);
}

DateTimeEncoded GetCurrentDateTime() {
    auto const [date, time] = Now();
    return JoinDateTime(date.Pack(), time.Pack());
}

void GetCurrentDateTime(int& year, unsigned short& month, unsigned short& day, unsigned short& hours,
                        unsigned short& minutes, unsigned short& seconds, unsigned short& milliseconds) {
    auto const [date, time] = Now();
    date.CopyTo(year, month, day);
    time.CopyTo(hours, minutes, seconds, milliseconds);
}

// Meeus's algorithm, in which January and February end the year before.
double GetJDate(int year, int month, int day, int hour, int minute, int second) {
    long long const shiftedYear = month < 3 ? year - 1LL : year;
    long long const shiftedMonth = month < 3 ? month + 12LL : month;
    // For noon on 1 January 2000 the shifted year is 1999 and the month 13: 2452653 + 428 + 1 + 2
    // - 19 + 4 gives 2453069. Taking off 1524.5 and adding half a day gives 2451545.
    long long const days = TruncateToInteger<long long>(365.25 * static_cast<double>(shiftedYear + 4716)) +
                           TruncateToInteger<long long>(30.6001 * static_cast<double>(shiftedMonth + 1)) + day + 2 -
                           shiftedYear / 100 + shiftedYear / 400;
    return static_cast<double>(days) - 1524.5 + (hour * 3600.0 + minute * 60.0 + second) / kSecondsPerDay;
}

int GetDaysCount(int year, unsigned short month, unsigned short day) {
    long long fullYear = year;
    // Short years are completed: 69 becomes 2069, 70 becomes 1970 and 124, counted from 1900,
    // becomes 2024.
    if (fullYear < 200) fullYear += fullYear < 70 ? 2000 : 1900;

    // Counts every month as 31 days at first. From March on, the next step takes off the excess:
    // for March (12 + 23) / 10 is 3, and 62 - 3 leaves the 59 days of January and February.
    long long days = fullYear * 365 + 31 * (month - 1) + day;
    if (month > 2)
        days -= (4 * month + 23) / 10;
    else
        --fullYear;  // This year's leap day has not come yet.
    // Adds a leap day for every fourth year and takes off those of centuries not divisible by 400:
    // for 2000 that is 500 - 15 = 485.
    return static_cast<int>(days + fullYear / 4 - (3 * (fullYear / 100) + 3) / 4);
}

// Positive when the left moment is the later one, in whole seconds.
long long GetDateTimeDifference(long long left, long long right) { return SecondsOf(left) - SecondsOf(right); }

// Reads fixed positions, so 2024-03-09 gives 2024, 3 and 9. The characters between the fields are
// not looked at.
DateEncoded GetDate(char const* text) {
    auto const field = [digits = BoundedText(text)](std::size_t start, std::size_t length) {
        std::string_view const part = digits.substr(start, length);
        return static_cast<int>(ScanInteger(part.data(), part.size()).AsSigned());
    };
    return DateFields{field(0, 4), field(5, 2), field(8, 2)}.Pack();
}

// The build must define the date in the layout that GetDate reads.
DateEncoded GetBuildDate() { return GetDate(KESTRIMOR_BUILD_DATE); }

}  // namespace qmx
