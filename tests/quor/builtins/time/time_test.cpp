/*
 * Checks dates, times, date-times and durations: their ISO text, their order, their conversion to
 * and from clock instants, and their limits. Script calls report bad input as an Error value,
 * `fromISOString` gives a result that holds the error, and the C++ factories and conversions used
 * here throw. A maintainer has to keep these three ways apart.
 */
#include <array>
#include <limits>

#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"
#include "quor/core/inspection/compare_objects.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using namespace std::chrono_literals;

DateTime parsed(char const* text) { return DateTime::fromISOString(text).unwrap(); }

TEST(Date, PrintsOrdersAndChecksItsParts) {
    EXPECT_EQ(Date(-44, 3, 15).toISOString(), "-0044-03-15");
    EXPECT_EQ(call_quor("Date", 2000, 12, 31).propertyValue("month"), 12);
    // The year decides before month and day, and a negative year comes before year 1.
    EXPECT_LT(compare_objects_value(Date(-44, 12, 31), Date(1, 1, 1)), 0);
    EXPECT_EQ(error_of(call_quor("Date", 2000, 13, 1)), "Invalid date: 2000/13/1.");
}

TEST(Time, PrintsItsFractionAndZone) {
    // The offset is in seconds: 19800 is 5 * 3600 + 30 * 60, printed as +05:30.
    EXPECT_EQ(Time(23, 59, 59, 123456789, 19800).toISOString(), "23:59:59.123456789+05:30");
    EXPECT_EQ(call(call_quor("Time", 7, 5), "toISOString"), "07:05:00");
    // A time without a zone has no offset at all, which differs from an offset of zero.
    EXPECT_FALSE(Time(7, 5, 0).timeZoneOffset());
    EXPECT_TRUE(Error::cast(call_quor("Time", 25)));
}

TEST(Time, OrdersByTheClockThenTheFlagsTheZoneAndTheOffset) {
    // The first entry has the latest zone name but the earliest clock, so it leads. Zone "A" with
    // offset 7200 precedes "B" with 0, because the name counts before the offset. The last entry
    // differs by one nanosecond, which belongs to the clock and outweighs any zone.
    std::array const ascending{Time(9, 0, 0, 0, 3600, "Z", 1), Time(10, 0, 0),
                               Time(10, 0, 0, 0, 7200, "A"),   Time(10, 0, 0, 0, 0, "B"),
                               Time(10, 0, 0, 0, 60, "B"),     Time(10, 0, 0, 1)};
    for (size_t i = 1; i < ascending.size(); ++i)
        EXPECT_EQ(compare_objects_value(ascending[i - 1], ascending[i]), -1) << ascending[i];
}

TEST(DateTime, ReadsAndWritesIsoText) {
    DateTime const value = parsed("1999-12-31T12:00:00.250-0330");
    // An offset without a colon is accepted: -(3 * 3600 + 30 * 60) is -12600. Writing it back adds
    // the colon and drops the fraction's trailing zero.
    EXPECT_EQ(value.time().timeZoneOffset(), -12600);
    EXPECT_EQ(value.toISOString(), "1999-12-31T12:00:00.25-03:30");

    // Besides malformed text, each part is tested just beyond or outside its range: month 13, day
    // 32, hour 25 and minute 60.
    for (char const* text : {"", "1999-12-31", "abcd-ef-ghTij:kl:mn", "1999-13-31T12:00:00", "1999-12-32T12:00:00",
                             "1999-12-31T25:00:00", "1999-12-31T12:60:00", "1999-12-31T12:00:00+xx"})
        EXPECT_TRUE(DateTime::fromISOString(text).isError()) << text;
}

TEST(DateTime, ConvertsToAndFromInstants) {
    using time_point = DateTime::time_point;
    // Noon at five hours ahead of UTC is 07:00 UTC, seven hours after the epoch.
    EXPECT_EQ(time_point(parsed("1970-01-01T12:00:00+05:00")), time_point(7h));
    EXPECT_EQ(DateTime::fromEpochUTC(951782400).date().toISOString(), "2000-02-29");
    // This instant belongs to the last day of 1969, so splitting it into day and time must round
    // down and not toward zero.
    EXPECT_EQ(time_point(DateTime(time_point(-1us))), time_point(-1us));
    EXPECT_THROW(DateTime::fromEpochUTC(std::numeric_limits<int64_t>::max()), Error);

    std::chrono::system_clock::time_point const system_time = DateTime::fromEpochUTC(-1);
    EXPECT_EQ(system_time, time_point(-1s));
    // Where the system clock counts nanoseconds in 64 bits, it reaches about 292 years to either
    // side of 1970, and both dates lie outside.
    for (char const* text : {"1600-01-01T00:00:00", "2300-01-01T00:00:00"})
        EXPECT_THROW((void)static_cast<std::chrono::system_clock::time_point>(parsed(text)), Error) << text;
}

TEST(Duration, SplitsIntoComponentsAndPrintsThem) {
    std::chrono::nanoseconds const span = Duration::fromHours(25);
    // 25 hours and 61.5 seconds make 1 day, 1 hour, 1 minute and 1.5 seconds. The properties give
    // components, not totals, so `milliseconds` is 500.
    Any const sum = call(Duration(span), "__add__", Duration(61500ms));
    EXPECT_EQ(call(sum, "toISOString"), "P1DT1H1M1.5S");
    EXPECT_EQ(sum.propertyValue("milliseconds"), 500);
    // A bare number counts nanoseconds, so 1500 holds one whole microsecond.
    EXPECT_EQ(call_quor("Duration", 1500).propertyValue("microseconds"), 1);
}

TEST(Duration, RefusesToOverflow) {
    // This is the largest whole number of days whose nanoseconds fit in 64 signed bits: about
    // 9.22329e18 against a limit of 9.22337e18.
    Duration const longest = Duration::fromDays(106751);
    EXPECT_THROW(Duration::fromDays(106752), Error);
    EXPECT_EQ(error_of(call(longest, "__add__", longest)), "The duration is out of range.");
    EXPECT_EQ(error_of(call(Duration::fromDays(-106751), "__sub__", longest)), "The duration is out of range.");
}

}  // namespace
}  // namespace quor::test
