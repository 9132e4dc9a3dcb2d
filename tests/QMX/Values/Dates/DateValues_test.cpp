/*
 * Exercises the date, time and date-time value classes: their setters, null state, increment,
 * order and above all where they get their format. A value may use a format lent by pointer, that
 * of a database, or the defaults, and its clones follow the same source. Packed fields are set
 * without range checks, and null is tracked apart from the stored number.
 */
#include <optional>

#include "QMX/publ/Values/Containers/Value_Variant.h"
#include "QMX/publ/Values/Dates/Value_date.h"
#include "QMX/publ/Values/Dates/Value_datetime.h"
#include "QMX/publ/Values/Dates/Value_time.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

TEST(DateValues, ApplyTheCenturyRuleInSomeSettersOnly) {
    Value_date date;
    // The century rule touches two-digit years here: up to 20 they go to the 2000s, from 21 to the
    // 1900s, while 100 and -5 stay. For Value_date, put_Date stores the year as given; for
    // Value_datetime, put_Date applies the rule but the constructor does not.
    for (auto [given, stored] : {std::pair{5, 2005}, {20, 2020}, {21, 1921}, {100, 100}, {-5, -5}}) {
        date.put_Year(given);
        EXPECT_EQ(date.get_Year(), stored);
    }
    date.put_Date(5, 1, 1);
    EXPECT_EQ(date.get_Year(), 5);

    Value_datetime moment(20, 1, 2, 3, 4, 5, 6);
    EXPECT_EQ(moment.get_Year(), 20);
    moment.put_Date(20, 5, 6);
    EXPECT_EQ(moment.get_String(), "05/06/2020 03:04:05:006");
}

TEST(DateValues, FollowALentFormatAlsoWhenCloned) {
    DTFormat format{.mCenturyBound = 0};
    Value_date_null date(1, 3, 7, &format);
    date.put_Year(5);
    I_Value_Ptr const clone = date.Clone(true);
    // Changed after cloning, yet the clone prints year first, so both values read this one object,
    // which has to outlive them. A century bound of 0 left the year 5 alone.
    format.mDateFormat = kYMD;
    EXPECT_EQ(TextOf(clone), "0005/03/07");
}

TEST(DateValues, AskTheirDatabaseForItsFormatAtEveryUse) {
    TestDatabase const database;
    Value_date date(database.base);
    date.put_String("3/7/2020");
    I_Value_Ptr const clone = date.Clone(true);
    database->setDateFormat(kDMY);
    database->setDateSep('.');
    EXPECT_EQ(TextOf(clone), "07.03.2020");
    // Day first by now, so 1.2.2021 is the first of February.
    clone->put_String("1.2.2021");
    EXPECT_EQ(query<I_ValueDate>(clone)->get_Month(), 2);
}

TEST(DateValues, OutliveTheirDatabaseWithTheFormatTheyWereMadeWith) {
    // Held in an optional so that the database can be destroyed while values bound to it live on.
    std::optional<TestDatabase> database(std::in_place);
    (*database)->setDateFormat(kYMD);
    I_Value_Ptr const date = new Value_date(2020, 3, 7);
    I_Value_Ptr const bound = new Value_date(database->base);
    I_Value_Ptr const variant = new Value_Variant(database->base);
    bound->Assign(*date);
    query<I_ValueVariant>(variant)->put_VariantValue(date);
    EXPECT_EQ(TextOf(query<I_ValueVariant>(variant)->get_VariantValue()), "2020/03/07");

    database.reset();
    // The bound date falls back to the format that the database had when the value was made. The
    // date inside the cloned variant falls back to the defaults instead.
    EXPECT_EQ(TextOf(bound->Clone(true)), "2020/03/07");
    EXPECT_EQ(TextOf(query<I_ValueVariant>(variant->Clone(true))->get_VariantValue()), "03/07/2020");
    EXPECT_TRUE(variant->Clone(false));
}

TEST(DateValues, TheEmptyDateStaysEmptyAsADateTime) {
    Value_datetime value(2020, 3, 7, 0, 0, 0, 0);
    value.Assign(Value_date());
    EXPECT_EQ(value.get_LLong(), 0);
}

TEST(DateValues, ClonesOutliveTheFormatOfTheirSource) {
    // The source is a temporary that dies at the end of this line, so the clone may not lean on
    // it.
    I_Value_Ptr const clone = ValueOf(kTypeTime, "13:05")->Clone(true);
    EXPECT_EQ(TextOf(clone, 5), "13:05");
}

TEST(DateValues, SettersKeepTheBitsThatFitAndTheOtherFields) {
    Value_datetime value(-44, 3, 15, 10, 20, 30, 40);
    // Each number loses its high bits: 17 is 10001 and keeps four bits, giving 1; 33 keeps five,
    // giving 1; 69 keeps six, giving 5. The neighbouring fields must not take up the overflow.
    value.put_Month(17);
    value.put_Hours(33);
    value.put_Seconds(69);
    EXPECT_EQ(value.get_String(), "01/15/-0044 01:20:05:040");
}

TEST(DateValues, SomeSettersLeaveTheValueNull) {
    Value_date_null date;
    // The raw number is stored, yet the value stays null; put_Double stores nothing at all. Which
    // setter clears null differs by class: put_Milliseconds does so for a date-time but not for a
    // time.
    date.put_ULong(1);
    date.put_Double(2);
    EXPECT_TRUE(date.get_IsNull());
    EXPECT_EQ(date.get_LLong(), 1);
    EXPECT_EQ(date.get_Double(), 0);

    Value_time_null time;
    time.put_Long(1);
    time.put_Milliseconds(5);
    EXPECT_TRUE(time.get_IsNull());
    time.put_Seconds(5);
    EXPECT_EQ(time.get_String(), "00:00:05:005");

    Value_datetime_null moment;
    moment.put_Long(1);
    EXPECT_TRUE(moment.get_IsNull());
    moment.put_Milliseconds(5);
    EXPECT_FALSE(moment.get_IsNull());
}

TEST(DateValues, IncrementCarriesThroughTheFields) {
    struct Row {
        unsigned type;
        char const *before, *after;
    };
    // February runs to 29 even in 2021, and hour 24 counts as the last hour. After the highest
    // value, a date restarts at 01/01/2001 and a time at one millisecond, the same results that
    // the empty values give.
    for (auto [type, before, after] : {
             Row{kTypeDate, "", "01/01/2001"},
             Row{kTypeDate, "2/28/2021", "02/29/2021"},
             Row{kTypeDate, "2/31/2021", "03/01/2021"},
             Row{kTypeDate, "12/31/2021", "01/01/2022"},
             Row{kTypeDate, "12/31/9999", "01/01/2001"},
             Row{kTypeTime, "", "00:00:00:001"},
             Row{kTypeTime, "1:2:3:4", "01:02:03:005"},
             Row{kTypeTime, "1:2:3:999", "01:02:04:000"},
             Row{kTypeTime, "1:2:59:999", "01:03:00:000"},
             Row{kTypeTime, "23:59:59:999", "24:00:00:000"},
             Row{kTypeTime, "24:59:59:999", "00:00:00:001"},
             Row{kTypeDateTime, "", "01/01/2001 00:00:00:001"},
             Row{kTypeDateTime, "12/31/2020 23:59:59:999", "12/31/2020 24:00:00:001"},
             Row{kTypeDateTime, "12/31/2020 24:59:59:999", "01/01/2021 00:00:00:001"},
         }) {
        I_Value_Ptr const value = ValueOf(type, before);
        value->Increment();
        EXPECT_EQ(TextOf(value), after) << before;
    }
}

TEST(DateValues, SortNegativeYearsFirstAndLateHoursLast) {
    // The earlier date of the third row has the later hour, so the date must decide before the
    // time does.
    for (auto [type, earlier, later] : {std::tuple{kTypeDate, "1/1/-1", "1/1/0001"},
                                        {kTypeTime, "0:0:0:1", "24"},
                                        {kTypeDateTime, "1/1/-1 23", "1/1/0000 1"},
                                        {kTypeDateTime, "1/1/2020 1", "1/1/2020 23"}})
        EXPECT_EQ(ValueOf(type, earlier)->Compare(*ValueOf(type, later)), -1) << earlier;
}

}  // namespace
}  // namespace qmx::test
