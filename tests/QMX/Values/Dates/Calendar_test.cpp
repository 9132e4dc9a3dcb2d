/*
 * Checks day counts and differences against std::chrono, and the clock functions against
 * std::time. Moment packs a date and a time, midnight by default, into the joined number that
 * GetDateTimeDifference takes.
 */
#include "QMX/publ/Values/Dates/Calendar.h"

#include <gtest/gtest.h>

#include <chrono>
#include <ctime>
#include <stdexcept>

namespace qmx {
namespace {

using namespace std::chrono;

long long Moment(DateFields date, TimeFields time = {}) {
    return static_cast<long long>(JoinDateTime(date.Pack(), time.Pack()));
}

TEST(Calendar, CountsDaysAsTheStandardCalendarDoes) {
    // Starts at 200 because lower years such as 150 are moved to another century, and uses day 28
    // because each month has one.
    for (int y = 200; y <= 9999; ++y) {
        for (unsigned short m = 1; m <= 12; ++m) {
            long long const days = sys_days(year(y) / month(m) / 28).time_since_epoch().count();
            ASSERT_EQ(GetDaysCount(y, m, 28) - GetDaysCount(1970, 1, 1), days) << y << '-' << m;
            ASSERT_EQ(GetDateTimeDifference(Moment({y, m, 28}), Moment({1970, 1, 1})), days * 86400) << y << '-' << m;
            ASSERT_EQ(GetJDate(y, m, 28, 12, 0, 0), days + 2440588) << y << '-' << m;
        }
    }
}

TEST(Calendar, MovesEarlyYearsIntoOurCenturies) {
    for (auto [given, meant] : {std::pair{69, 2069}, {70, 1970}, {150, 2050}, {-1, 1999}})
        EXPECT_EQ(GetDaysCount(given, 1, 1), GetDaysCount(meant, 1, 1)) << given;
}

TEST(Calendar, DifferencesIgnoreMilliseconds) {
    // Whole seconds alone count: 10 minus -1 gives 11, although 10.001 seconds lie between the two
    // moments.
    EXPECT_EQ(GetDateTimeDifference(Moment({2020, 1, 1}, {0, 0, 10}), Moment({2019, 12, 31}, {23, 59, 59, 999})), 11);
}

TEST(Calendar, ReadsADateByPosition) {
    // Fields are found by index, whatever the separators are. The day starts at index 8, so a text
    // of eight characters leaves it empty and gives 0, while one of seven ends before it and
    // throws.
    EXPECT_EQ(GetDate("1999x12y31z"), (DateFields{1999, 12, 31}.Pack()));
    EXPECT_EQ(GetDate("1999/12/"), (DateFields{1999, 12, 0}.Pack()));
    EXPECT_THROW(GetDate("1999/12"), std::out_of_range);
    EXPECT_NE(GetBuildDate(), 0u);
    EXPECT_TRUE(CheckDateValueLimits(GetBuildDate()));
}

TEST(Clocks, AgreeWithTheSystemClock) {
    constexpr double kSlack = 30;
    std::time_t const now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);

    EXPECT_NEAR(GetUnixTime_Microseconds() / 1e6, now, kSlack);
    EXPECT_NEAR(GetMagicTimeStamp() / 1e7, now, kSlack);
    // This stamp counts local time, hence the offset from UTC; the two above it do not.
    EXPECT_NEAR(GetUnixTimeStamp(), now + local.tm_gmtoff, kSlack);
    EXPECT_NEAR(GetDateTimeDifference(GetCurrentDateTime(), Moment({1970, 1, 1})), now + local.tm_gmtoff, kSlack);
}

}  // namespace
}  // namespace qmx
