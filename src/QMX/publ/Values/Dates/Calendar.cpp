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
    std::time_t const seconds = milliseconds / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    return {{local.tm_year + 1900, local.tm_mon + 1, local.tm_mday},
            {local.tm_hour, local.tm_min, local.tm_sec, static_cast<int>(milliseconds % 1000)}};
}

long long SecondsOf(long long inDateTime) {
    auto const packed = static_cast<DateTimeEncoded>(inDateTime);
    int year = 0;
    unsigned short month = 0, day = 0;
    DateFields::Unpack(DatePartOf(packed)).CopyTo(year, month, day);
    return GetDaysCount(year, month, day) * kSecondsPerDay + TimeFields::Unpack(TimePartOf(packed)).SecondOfDay();
}

}  // namespace

long long GetUnixTime_Microseconds() { return ReadClock<std::chrono::microseconds, std::chrono::system_clock>(); }

unsigned long long GetMagicTimeStamp() { return static_cast<unsigned long long>(GetUnixTime_Microseconds()) * 10; }

long long GetUnixTimeStamp() {
    auto const [date, time] = Now();
    double const day = GetJDate(date.year, date.month, date.day, time.hours, time.minutes, time.seconds);
    return TruncateToInteger<long long>((day - kJulianDayOfUnixEpoch) * kSecondsPerDay + 0.5);
}

long long GetTimeStamp_Milliseconds() { return ReadClock<std::chrono::milliseconds, std::chrono::steady_clock>(); }

DateEncoded GetCurrentDate() { return Now().date.Pack(); }

void GetCurrentDate(int& outYear, unsigned short& outMonth, unsigned short& outDay) {
    Now().date.CopyTo(outYear, outMonth, outDay);
}

void GetCurrTime(unsigned short& outHours, unsigned short& outMinutes, unsigned short& outSeconds,
                 unsigned short& outMilliseconds) {
    Now().time.CopyTo(outHours, outMinutes, outSeconds, outMilliseconds);
}

DateTimeEncoded GetCurrentDateTime() {
    auto const [date, time] = Now();
    return JoinDateTime(date.Pack(), time.Pack());
}

void GetCurrentDateTime(int& outYear, unsigned short& outMonth, unsigned short& outDay, unsigned short& outHours,
                        unsigned short& outMinutes, unsigned short& outSeconds, unsigned short& outMilliseconds) {
    auto const [date, time] = Now();
    date.CopyTo(outYear, outMonth, outDay);
    time.CopyTo(outHours, outMinutes, outSeconds, outMilliseconds);
}

// Meeus's algorithm, in which January and February end the year before.
double GetJDate(int inYear, int inMonth, int inDay, int inHour, int inMinute, int inSecond) {
    long long const year = inMonth < 3 ? inYear - 1LL : inYear;
    long long const month = inMonth < 3 ? inMonth + 12LL : inMonth;
    long long const days = TruncateToInteger<long long>(365.25 * static_cast<double>(year + 4716)) +
                           TruncateToInteger<long long>(30.6001 * static_cast<double>(month + 1)) + inDay + 2 -
                           year / 100 + year / 400;
    return static_cast<double>(days) - 1524.5 + (inHour * 3600.0 + inMinute * 60.0 + inSecond) / kSecondsPerDay;
}

int GetDaysCount(int inYear, unsigned short inMonth, unsigned short inDay) {
    long long year = inYear;
    if (year < 200) year += year < 70 ? 2000 : 1900;

    long long days = year * 365 + 31 * (inMonth - 1) + inDay;
    if (inMonth > 2)
        days -= (4 * inMonth + 23) / 10;
    else
        --year;  // This year's leap day has not come yet.
    return static_cast<int>(days + year / 4 - (3 * (year / 100) + 3) / 4);
}

long long GetDateTimeDifference(long long inLeft, long long inRight) { return SecondsOf(inLeft) - SecondsOf(inRight); }

DateEncoded GetDate(char const* inText) {
    auto const field = [text = BoundedText(inText)](std::size_t inStart, std::size_t inLength) {
        std::string_view const part = text.substr(inStart, inLength);
        return static_cast<int>(ScanInteger(part.data(), part.size()).AsSigned());
    };
    return DateFields{field(0, 4), field(5, 2), field(8, 2)}.Pack();
}

DateEncoded GetBuildDate() { return GetDate(KESTRIMOR_BUILD_DATE); }

}  // namespace qmx
