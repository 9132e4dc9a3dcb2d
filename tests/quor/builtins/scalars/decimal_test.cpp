/*
 * Compares, prints and builds decimals, both through the C++ functions and through the runtime's
 * callable `Decimal`. Results are mostly compared as text, so a lost digit or a second spelling of
 * the same value shows up. The last test covers refusals, which arrive as an Error result and not
 * as an exception.
 */
#include <cmath>

#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/inspection/compare_objects.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

Decimal decimal(char const* text) { return Decimal::fromString(text).unwrap(); }

TEST(Decimal, OrdersBySignedValueAtAnyLength) {
    // Keep this strictly ascending, because the positions alone give the expected sign: i = 0 and
    // j = 1 expect -1. The last three values lie too close together for a double to tell them
    // apart.
    Decimal const ascending[] = {
        Decimal(-10),
        Decimal(-5),
        Decimal(-0.5),
        Decimal(),
        decimal("0.05"),
        decimal("0.5"),
        Decimal(3),
        decimal("999999999999999999999999999999999999999.9"),
        decimal("1000000000000000000000000000000000000000"),
        decimal("1000000000000000000000000000000000000000.000000000000000000001"),
    };
    for (size_t i = 0; i < std::size(ascending); ++i) {
        for (size_t j = 0; j < std::size(ascending); ++j)
            EXPECT_EQ(compare_objects_value(ascending[i], ascending[j]), (i > j) - (i < j)) << i << ' ' << j;
    }
}

TEST(Decimal, HasOneTextForEachValue) {
    // A comma is read like a point, and outer zeros are dropped, so "00,500" becomes 0.5.
    EXPECT_EQ(Decimal(0.5).toString(), decimal("00,500").toString());
    EXPECT_EQ(compare_objects_value(Decimal(0.5), decimal("0.5")), 0);
    EXPECT_EQ(decimal("").toString(), "0");
    EXPECT_EQ(decimal("12").toInteger().unwrap().value(), 12);
    // Each pair is an input and its normal form. Negative zero loses its sign.
    for (auto const& [text, normal_form] :
         {std::pair{"-12.50", "-12.5"}, {" -007 ", "-7"}, {"-,5", "-0.5"}, {"-0.0", "0"}})
        EXPECT_EQ(decimal(text).toString(), normal_form) << text;
}

TEST(Decimal, MadeFromADecimalKeepsEveryDigit) {
    // The whole part is 2^53 + 1, which a double would round to an even neighbour.
    char const* const digits = "9007199254740993.123456789";
    EXPECT_EQ(Decimal::cast(call_quor("Decimal", decimal(digits))).toString(), digits);
}

TEST(Decimal, RefusesWhatIsNoNumber) {
    EXPECT_EQ(shown(call_quor("Decimal")), "<Decimal 0>");
    // Passing an absent value is refused, although passing nothing gives zero.
    for (Any const& value : {list({1}), Any(None()), Any(Undefined()), Any()})
        EXPECT_TRUE(BadArgument::cast(call_quor("Decimal", value))) << value;
    for (char const* text : {"1e5", "abc", "1.2.3", "1.-5", "--1", "-", "-."})
        EXPECT_TRUE(Decimal::fromString(text).isError()) << text;
    EXPECT_TRUE(error_of(call_quor("Decimal", std::nan(""))).starts_with("Not a number: "));
}

}  // namespace
}  // namespace quor::test
