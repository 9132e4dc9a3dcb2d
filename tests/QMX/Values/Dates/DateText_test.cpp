/*
 * Checks how date and time texts are tested, parsed and printed. The check functions report where
 * a text stops fitting, the parsers build packed numbers or throw xValueError, and the printers
 * turn packed numbers back into text. A DTFormat steers them through its separator and field
 * order. Later tests go through put_String of whole values to see what is stored and what is
 * refused.
 */
#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Values/Dates/Formats/DateParser.h"
#include "QMX/publ/Values/Dates/Formats/DatePrinter.h"
#include "QMX/publ/Values/Dates/Formats/FormatChecks.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

constexpr DTFormat kDefaults;

TEST(DateChecks, PointAtTheFirstCharacterThatDoesNotFit) {
    struct Row {
        int (*check)(std::string_view, DTFormat const*);
        char const* text;
        int position;
    };
    auto* const date = CheckDateStringFormat;
    auto* const time = CheckTimeStringFormat;
    auto* const both = CheckDateTimeStringFormat;
    // Zero means that the text fits. Other positions count from one, and a text that ends too
    // early gives the place just past its end: "12/31/" has six characters and yields 7.
    for (auto [check, text, position] : {
             Row{date, "12/31/2020", 0},
             Row{date, "-12/31/2020", 0},
             Row{date, "123/1/2020", 3},
             Row{date, "12-31-2020", 3},
             Row{date, "12/31/", 7},
             Row{date, "12/31/-", 8},
             Row{date, "12/31/2020x", 11},
             Row{date, "", 1},
             Row{time, "7", 0},
             Row{time, "07:05:09.5", 0},
             Row{time, "07:05:09:123", 0},
             Row{time, "07:05:09.1234", 13},
             Row{time, "07.05", 3},
             Row{time, "123", 3},
             Row{time, "7:", 3},
             Row{time, "", 1},
             Row{both, "12/31/2020", 0},
             Row{both, "12/31/2020 10:20", 0},
             Row{both, " 1/1/1", 1},
             Row{both, "12/31/2020 10:2x", 16},
         })
        EXPECT_EQ(check(text, &kDefaults), position) << text;
}

TEST(DateText, PrintsAndParsesInSixOrders) {
    struct Row {
        EDateFormat order;
        char const *pattern, *full, *brief, *negative;
    };
    DateEncoded const date = DateFields{2020, 3, 7}.Pack(), early = DateFields{-44, 3, 7}.Pack();
    for (auto [order, pattern, full, brief, negative] : {
             Row{kMDY, "MM.DD.YYYY", "03.07.2020", "3.7.20", "03.07.-0044"},
             Row{kDMY, "DD.MM.YYYY", "07.03.2020", "7.3.20", "07.03.-0044"},
             Row{kYMD, "YYYY.MM.DD", "2020.03.07", "20.3.7", "-0044.03.07"},
             Row{kMYD, "MM.YYYY.DD", "03.2020.07", "3.20.7", "03.-0044.07"},
             Row{kDYM, "DD.YYYY.MM", "07.2020.03", "7.20.3", "07.-0044.03"},
             Row{kYDM, "YYYY.DD.MM", "2020.07.03", "20.7.3", "-0044.07.03"},
         }) {
        DTFormat const format{.mDateSep = '.', .mDateFormat = order};
        EXPECT_EQ(GetDateFormat(&format), pattern);
        EXPECT_EQ(PrintDate(date, format).view(), full);
        EXPECT_EQ(PrintDate(early, format).view(), negative);
        // The year-first text with dashes is accepted under each order, although the separator is
        // a dot here. The brief year 20 becomes 2020.
        for (char const* text : {full, brief, "2020-3-7"}) EXPECT_EQ(ParseDate(text, format), date) << text;
        EXPECT_EQ(ParseDate(negative, format), early) << negative;
        // The 4 after the last dot means four milliseconds, not four tenths of a second.
        EXPECT_EQ(ParseDateTime(std::string(brief) + " 1:2:3.4", format),
                  JoinDateTime(date, TimeFields{1, 2, 3, 4}.Pack()))
            << brief;
    }
}

TEST(DateText, KnowsNoSeventhOrder) {
    DTFormat const format{.mDateFormat = static_cast<EDateFormat>(6)};
    EXPECT_EQ(CheckDateTimeStringFormat("1/1/1 1", &format), -1);
    EXPECT_EQ(GetDateFormat(&format), "");
    EXPECT_EQ(PrintDateTime(1, format).view(), "");
    // Year-first text with dashes does not depend on the order, so it parses even with an unknown
    // one.
    EXPECT_EQ(ParseDate("2020-03-07", format), (DateFields{2020, 3, 7}.Pack()));
}

TEST(DateText, IsStoredAsItReads) {
    struct Row {
        unsigned type;
        char const *text, *stored;
    };
    // Short years get a century, 20 becoming 2020 and 21 becoming 1921, but four digits are taken
    // as written, so 0020 stays the year 20. Days are not held against the length of their month,
    // which lets 2/31 through.
    for (auto [type, text, stored] : {
             Row{kTypeDate, "2/3/21", "02/03/1921"},
             Row{kTypeDate, "2/3/020", "02/03/2020"},
             Row{kTypeDate, "2/3/0020", "02/03/0020"},
             Row{kTypeDate, "-5/1/1", "05/01/-0001"},
             Row{kTypeDate, "2/31/12345", "02/31/2345"},
             Row{kTypeDate, "", "00/00/0000"},
             Row{kTypeDate, "0/0/0", "00/00/0000"},
             Row{kTypeTime, "7:5", "07:05:00:000"},
             Row{kTypeTime, "13:05:09.5", "13:05:09:005"},
             Row{kTypeTime, "24:59:59:999", "24:59:59:999"},
             Row{kTypeDateTime, "12/31/20", "12/31/2020 00:00:00:000"},
             Row{kTypeDateTime, "12/31/0020 10:00", "12/31/0020 10:00:00:000"},
             Row{kTypeDateTime, "2020-12-31 23:59:58.7", "12/31/2020 23:59:58:007"},
         }) {
        I_Value_Ptr const narrow = ValueOf(type, text), wide = NullValue(type);
        wide->put_String(String(text).c_str());
        EXPECT_EQ(TextOf(narrow), stored) << text;
        EXPECT_EQ(TextOf(wide), stored) << text;
        EXPECT_EQ(narrow->get_MaxChars(), narrow->get_Length()) << text;
    }
}

TEST(DateText, DoesNotTakeTheMillisecondsForAShortYear) {
    DTFormat const format{.mDateSep = '.', .mDateFormat = kDMY};
    // The separator is a dot as well, so the final .5 looks like a one-digit year. Taking it for
    // one would lift the year 20 to 2020.
    EXPECT_EQ(DateFields::Unpack(DatePartOf(ParseDateTime("31.12.0020 10:00:00.5", format))).year, 20);
}

TEST(DateText, ChangesNothingWhenRefused) {
    struct Row {
        unsigned type;
        char const* text;
        unsigned code;
    };
    // A character in the wrong place gives the syntax code, a well-formed number beyond its limits
    // the range code. Day 0 is refused beside a real month, although 0/0/0 passes as the empty
    // date. Hour 24 is valid, 25 is not.
    for (auto const& row : {
             Row{kTypeDate, "12.31.2020", kErrDateSyntax},
             Row{kTypeDate, "12/45/2020", kErrDateRange},
             Row{kTypeDate, "17/1/2020", kErrDateRange},
             Row{kTypeDate, "1/0/2020", kErrDateRange},
             Row{kTypeDate, "1/1/4194304", kErrDateRange},
             Row{kTypeDate, "1/1/99999999999999999999999", kErrDateRange},
             Row{kTypeTime, "13.05", kErrTimeSyntax},
             Row{kTypeTime, "10:75", kErrTimeRange},
             Row{kTypeTime, "33", kErrTimeRange},
             Row{kTypeDateTime, "12/31/2020T10:00", kErrDateTimeSyntax},
             Row{kTypeDateTime, "12/31/2020 25:00", kErrDateTimeRange},
             Row{kTypeDateTime, "12/45/2020 10:00", kErrDateTimeRange},
         }) {
        I_Value_Ptr const value = NullValue(row.type);
        EXPECT_THAT([&] { value->put_String(row.text); }, ThrowsCode<xValueError>(row.code)) << row.text;
        // The value began as null and zero, so a field stored before the refusal would show here.
        EXPECT_TRUE(value->get_IsNull()) << row.text;
        EXPECT_EQ(value->get_LLong(), 0) << row.text;
    }
}

TEST(DateText, ErrorsTellTheTextThePositionAndThePattern) {
    try {
        ParseDateTime("2020-12-3x 10:00", kDefaults);
        FAIL();
    } catch (xValueError const& error) {
        EXPECT_EQ(error.get_Param(1), "2020-12-3x 10:00");
        // Counted from one, the x is the tenth character. The third parameter is the pattern of
        // the format, even though this text puts the year first.
        EXPECT_EQ(error.get_Param(2), "10");
        EXPECT_EQ(error.get_Param(3), "MM/DD/YYYY hh:mm:ss:ms");
    }
}

TEST(DateText, ScannersAndBufferPrintersCheckNothing) {
    DateTimeEncoded packed = 0;
    // Without range checks, each field keeps the low bits that fit: day 45 is 101101 and keeps
    // 01101, which is 13, and minute 75 keeps six bits, which is 11. The year 21 gets no century.
    // The result 8 is the length of the date part.
    EXPECT_EQ(Convert_str_datetime_uu_fast("12/45/21T10h75"_u, nullptr, &kDefaults, packed), 8);

    char text[kMaxDateTimeChars + 1];
    EXPECT_EQ(Convert_datetime_str_fast(packed, kYMD, '-', '.', text), 23);
    EXPECT_STREQ(text, "0021-12-13 10.11.00.000");
}

}  // namespace
}  // namespace qmx::test
