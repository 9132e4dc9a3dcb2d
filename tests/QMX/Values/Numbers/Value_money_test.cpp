/*
 * Checks an amount that is kept as a 64-bit count of ten-thousandths: how text and doubles are
 * rounded to it, where it stops or wraps, and how the native forms scale it. Text is parsed to the
 * exact amount, beyond what a double can hold.
 */
#include "QMX/publ/Values/Numbers/Value_money.h"

#include <climits>
#include <cmath>

#include "QMX/publ/Values/Numbers/NativeDatum.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

// Halves round away from zero, so -0.00005 becomes -0.0001. The word TRUE sets the count itself to
// 1, which is 0.0001 and not 1.0000.
TEST(Money, ReadsTextToTheNearestTenThousandth) {
    for (auto [text, amount] : {std::pair{"12.5", "12.5000"},
                                {"-0.00005", "-0.0001"},
                                {"0.00004", "0.0000"},
                                {"1e2", "100.0000"},
                                {"TRUE", "0.0001"},
                                {"abc", "0.0000"}}) {
        I_Value_Ptr const value = ValueOf(kTypeMoney, text);
        EXPECT_EQ(TextOf(value), amount) << text;
        value->put_String(String(text).c_str());
        EXPECT_EQ(TextOf(value), amount) << text;
    }
    // 21 units is the length of "-922337203685477.5808", the smallest amount there is.
    EXPECT_EQ(TextOf(ValueOf(kTypeMoney, "-1e300")).size(), 21u);
}

TEST(Money, ReadsAndPrintsEveryAmount) {
    // 900719925474.0993 is 2^53 + 1 ten-thousandths, which a double can't represent, so parsing
    // must not go through one. Rounding 922337203685477.58075 up would overflow, so it stays at
    // the largest amount.
    for (auto [text, amount] : {std::pair{"900719925474.0993", "900719925474.0993"},
                                {"-922337203685477.5808", "-922337203685477.5808"},
                                {"922337203685477.58075", "922337203685477.5807"},
                                {" +.00005x", "0.0001"},
                                {"1.00004999999999999999999", "1.0000"},
                                {"12345678e-7", "1.2346"},
                                {"0.00000000000000000000012e+22", "1.2000"},
                                {"0e99999999999999999999", "0.0000"},
                                {"1e 2", "1.0000"},
                                {"-inf", "0.0000"}})
        EXPECT_EQ(TextOf(ValueOf(kTypeMoney, text)), amount) << text;
}

TEST(Money, TakesEveryCentFromADouble) {
    Value_money value;
    constexpr long long kCentsIn900Billion = 90'000'000'000'000;
    // The odd step samples the range instead of visiting all 90 trillion cents. At its top the
    // count is 9 * 10^15, still below 2^53.
    for (long long cents = 1; cents < kCentsIn900Billion; cents += 987'654'321) {
        value.put_Double(static_cast<double>(cents) / 100);
        ASSERT_EQ(ReadDatum<long long>(&value), cents * 100);
    }
    value.put_Double(-HUGE_VAL);
    EXPECT_EQ(value.get_String(), "-922337203685477.5808");
}

TEST(Money, CountsWholeUnitsExceptAsLong) {
    Value_money value;
    // The other native forms count whole units, but Long is the count of ten-thousandths: 5 units
    // read as 50000, and storing -25000 means -2.5.
    value.put_Medium(5);
    EXPECT_EQ(value.get_Long(), 50000);
    value.put_Long(-25000);
    EXPECT_EQ(value.get_Double(), -2.5);
    EXPECT_EQ(value.get_LLong(), -3);
    value.put_Float(300);
    EXPECT_EQ(value.get_Byte(), 44);
    value.Increment();
    EXPECT_EQ(value.get_String(), "300.0001");
    // Scaling wraps without a check: (2^63 - 1) * 10000 leaves -10000 in 64 bits, which prints as
    // -1.0000.
    value.put_LLong(LLONG_MAX);
    EXPECT_EQ(value.get_String(), "-1.0000");
}

TEST(Money, HasNoBooleanForm) {
    Value_money_null value;
    // Storing true does not change the amount, and reading gives false even for an amount of 1.
    value.put_Boolean(true);
    EXPECT_EQ(value.get_String(), "0.0000");
    value.put_Short(1);
    EXPECT_FALSE(value.get_Boolean());
}

}  // namespace
}  // namespace qmx::test
