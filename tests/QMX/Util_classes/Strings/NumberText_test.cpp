/*
 * Compares the number readers and writers with the C library or with fixed results. The narrow
 * readers have to match the strtol family even on overflow and malformed text, whereas the wide
 * ones stop after a set number of units. The writers fill a buffer of the caller and return the
 * position of the terminator.
 */
#include "QMX/publ/Util_classes/Strings/NumberText.h"

#include <climits>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

TEST(NumberText, NarrowReadersAgreeWithTheCLibrary) {
    for (char const* text : {"", "x", "-", " \t+42abc", "-1", "- 1", "2147483648", "4294967296", "9223372036854775807",
                             "-9223372036854775808", "-9223372036854775809", "18446744073709551615",
                             "18446744073709551616", "-99999999999999999999999", "0x1F", "017", "1.5e3", "\xB2"}) {
        // The library result is narrowed to int: with a 64-bit long, "2147483648" becomes INT_MIN,
        // and a text too large for long saturates and ends as -1.
        EXPECT_EQ(va_atol(text), static_cast<int>(std::strtol(text, nullptr, 10))) << text;
        EXPECT_EQ(va_atoul(text), static_cast<unsigned>(std::strtoul(text, nullptr, 10))) << text;
        // This reader alone detects the base: "0x1F" is 31 and "017" is 15, where the decimal ones
        // give 0 and 17.
        EXPECT_EQ(va_atoll(text), std::strtoll(text, nullptr, 0)) << text;
        EXPECT_EQ(va_atoull(text), std::strtoull(text, nullptr, 10)) << text;
        EXPECT_EQ(va_atof(text), std::atof(text)) << text;
    }
}

TEST(NumberText, ANullTextIsZero) {
    EXPECT_EQ(va_atol(nullptr), 0);
    EXPECT_EQ(va_atoll(nullptr), 0);
    EXPECT_EQ(va_atof(nullptr), 0.0);
    EXPECT_EQ(u_ustoull(nullptr), 0u);
    EXPECT_EQ(u_utof(nullptr), 0.0);
}

TEST(NumberText, WideReadersLookAtALimitedNumberOfAsciiUnits) {
    // Eleven units are read here and ten in the next line, the lengths of "-2147483648" and
    // "4294967295".
    EXPECT_EQ(u_utol("000000000123456"_u), 12);
    EXPECT_EQ(u_ustoul("000000000123456"_u), 1u);
    EXPECT_EQ(u_utoll("-92233720368547758080"_u), LLONG_MIN);
    EXPECT_EQ(u_utoll("010"_u), 10);
    EXPECT_EQ(u_ustoull("184467440737095516150"_u), ULLONG_MAX);
    // 37 spaces and "2.5" make 40 units, so the final 1 is not seen.
    EXPECT_EQ(u_utof((String(0, ' ', 37) << "2.51").c_str()), 2.5);
    // The low byte of U+0132 is 0x32, the digit 2, so a reader that merely narrowed its units
    // would return 12.
    EXPECT_EQ(u_utol(u"1\u0132"_u), 1);
    EXPECT_EQ(u_utof(u"1\u0132"_u), 1.0);
}

TEST(NumberText, WritersPrintByTheRealTypeAndReturnTheTerminator) {
    // Room for the 11 characters of INT_MIN and a terminator.
    char narrow[12];
    EXPECT_EQ(va_ltoa(INT_MIN, narrow), narrow + 11);
    EXPECT_STREQ(narrow, "-2147483648");

    UChar wide[11];
    EXPECT_EQ(u_ultous(UINT_MAX, wide), wide + 10);
    EXPECT_EQ(String(wide), "4294967295");

    EXPECT_STREQ(ToCharPtr(short{SHRT_MIN}), "-32768");
    EXPECT_STREQ(ToCharPtr(LLONG_MIN), "-9223372036854775808");
    EXPECT_EQ(String(ToUCharPtr(ULLONG_MAX)), "18446744073709551615");
}

TEST(NumberText, FloatsAreWrittenAsByPrintf) {
    // The values surround the points where "%g" changes its form: 100000 stays plain, 999999.5
    // rounds to 1e+06, 0.0001 stays plain and 0.00001 becomes 1e-05.
    for (double const value :
         {0.0, -0.0, 0.1, 100000.0, 1000000.0, 999999.5, 0.0001, 0.00001, -1.23456789e-300, HUGE_VAL, std::nan("")}) {
        char expected[32];
        std::snprintf(expected, sizeof expected, "%g", value);
        UChar wide[32];
        EXPECT_EQ(String(wide, u_ftos(value, wide)), expected);
    }
}

}  // namespace
}  // namespace qmx::test
