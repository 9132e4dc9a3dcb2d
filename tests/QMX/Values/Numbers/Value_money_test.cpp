#include "QMX/publ/Values/Numbers/Value_money.h"

#include <climits>

#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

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
    EXPECT_EQ(TextOf(ValueOf(kTypeMoney, "-1e300")).size(), 21u);
}

TEST(Money, CountsWholeUnitsExceptAsLong) {
    Value_money value;
    value.put_Medium(5);
    EXPECT_EQ(value.get_Long(), 50000);
    value.put_Long(-25000);
    EXPECT_EQ(value.get_Double(), -2.5);
    EXPECT_EQ(value.get_LLong(), -3);
    value.put_Float(300);
    EXPECT_EQ(value.get_Byte(), 44);
    value.Increment();
    EXPECT_EQ(value.get_String(), "300.0001");
    value.put_LLong(LLONG_MAX);
    EXPECT_EQ(value.get_String(), "-1.0000");
}

TEST(Money, HasNoBooleanForm) {
    Value_money_null value;
    value.put_Boolean(true);
    EXPECT_EQ(value.get_String(), "0.0000");
    value.put_Short(1);
    EXPECT_FALSE(value.get_Boolean());
}

}  // namespace
}  // namespace qmx::test
