/*
 * Checks how floating-point values print, read, compare, sort as index keys and clone. Printed
 * creates a value with a precision and a scale, stores a double and returns the text, which is
 * held against the C library's output or against fixed strings. NaN follows two sets of rules:
 * Compare never finds it equal, while the index order gives it a fixed place.
 */
#include "QMX/publ/Values/Numbers/Value_Real.h"

#include <cmath>
#include <cstdio>

#include "QMX/publ/Values/Numbers/NumberForms.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

template <class Value>
std::string Printed(double number, unsigned short precision, unsigned short scale) {
    // Precision acts as the least width of the text and scale as the number of decimals, just as
    // the two stars in "%*.*f" do.
    Value value(precision, scale);
    value.put_Double(number);
    return Utf8(value.get_String());
}

// An int parameter alone would accept a double through implicit conversion, so refusing it takes a
// deliberate step in the class.
static_assert(std::is_constructible_v<Value_double, int> && !std::is_constructible_v<Value_double, double>);

TEST(Reals, PrintAsTheCLibraryDoes) {
    for (double const number :
         {0.0, -0.0, 2.5, 3.5, -3.14159, 2.5e-7, 1234567.0, 123456789.123456789, 1e32, HUGE_VAL}) {
        char expected[200];
        for (auto [precision, scale] : {std::pair{15, 6}, {0, 0}, {40, 3}, {0, 100}}) {
            if (precision == 40 && std::isinf(number)) continue;
            std::snprintf(expected, sizeof expected, "%*.*f", precision, scale, number);
            // The text of a double ends after 39 units: 1e32 with 100 decimals would need 134.
            EXPECT_EQ(Printed<Value_double>(number, precision, scale), std::string(expected).substr(0, 39));
        }
        std::snprintf(expected, sizeof expected, "%G", number);
        EXPECT_EQ(PrintNumber(number).view(), expected);
    }
}

// A float's text has 19 units. The 19 digits of 2^63 fill them, so the decimals are dropped, but
// the sign of -2^63 would make 20 and forces the exponent form. The width of 40 is held to 19 as
// well.
TEST(Reals, NeverLoseDigitsOfTheIntegerPart) {
    EXPECT_EQ(Printed<Value_float>(1e20, 6, 5), " 1e+20");
    EXPECT_EQ(Printed<Value_float>(0x1p63, 6, 5), "9223372036854775808");
    EXPECT_EQ(Printed<Value_float>(-0x1p63, 6, 5), "-9.223372e+18");
    EXPECT_EQ(Printed<Value_float>(0x1p59, 6, 5), "576460752303423488");
    EXPECT_EQ(Printed<Value_float>(12.5, 40, 5), "           12.50000");
    EXPECT_EQ(Printed<Value_double>(-1.7976931348623157e308, 0, 65535), "-1.7976931348623157e+308");
}

TEST(Reals, PrintNaNWithoutASignAndNeverEqualIt) {
    EXPECT_EQ(Printed<Value_double>(-NAN, 5, 6), "  nan");

    I_Value_Ptr const nan = ValueOf(kTypeDouble, "nan"), one = ValueOf(kTypeDouble, "1");
    // The result is 1 in both directions, so a 1 from Compare does not prove an order when NaN is
    // involved.
    EXPECT_EQ(nan->Compare(*nan), 1);
    EXPECT_EQ(nan->Compare(*one), 1);
    EXPECT_EQ(one->Compare(*nan), 1);
}

TEST(Reals, SortNaNKeysAfterAllOthers) {
    Value_double judge;
    double const keys[] = {-HUGE_VAL, 0, HUGE_VAL, NAN};
    // The keys stand in ascending order, so comparing their addresses gives the expected result.
    // The loops must use references, since copies would have no place in the array.
    for (double const& left : keys) {
        for (double const& right : keys)
            EXPECT_EQ(judge.CompareIndexValues(&left, &right, false), (&left > &right) - (&left < &right));
    }
    double const negative = -NAN;
    EXPECT_EQ(judge.CompareIndexValues(&negative, &keys[3], false), 0);
}

TEST(Reals, ReadNumbersAndTheWordTrue) {
    // A number may have a tail, but the words nan and inf may not: "Nancy" and "infant" give 0.
    for (auto [text, number] : {std::pair{"  -1.5e2x", -150.0},
                                {"TRUE", 1.0},
                                {"tru", 0.0},
                                {"", 0.0},
                                {"Nancy", 0.0},
                                {"infant", 0.0},
                                {"inf", HUGE_VAL}}) {
        I_Value_Ptr const value = ValueOf(kTypeFloat, text);
        EXPECT_FALSE(value->get_IsNull()) << text;
        EXPECT_EQ(value->get_Double(), number) << text;
        value->put_String(String(text).c_str());
        EXPECT_EQ(value->get_Double(), number) << text;
    }
}

TEST(Reals, ClonesKeepPrecisionAndScale) {
    // Without copyData the datum is not taken over, yet width 6 and one decimal still come from
    // the original.
    I_Value_Ptr const clone = Value_double_null(6, 1).Clone(false);
    clone->Init();
    clone->Increment();
    EXPECT_EQ(TextOf(clone), "   2.0");
}

}  // namespace
}  // namespace qmx::test
