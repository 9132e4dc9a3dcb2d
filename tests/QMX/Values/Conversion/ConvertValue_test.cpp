/*
 * Converts values into other types and compares values of different types. ConvertValue either
 * makes a new value, from a type or an enumeration type, or fills an existing target and reports
 * success. Assign builds on conversion but leaves these scalar and text targets alone where none
 * exists, and SmartCompare finds a common ground for two values by itself. The tables show lossy
 * cases, so their results are rules to keep and not mere samples.
 */
#include "QMX/publ/Values/Conversion/ConvertValue.h"

#include "QMX/publ/Values/Numbers/Value_Numeric.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"
#include "hosts/engine/text/Localizable.h"
#include "tests/QMX/Values/samples.h"
#include "tests/support/qmx/FakeEnumType.h"

namespace qmx::test {
namespace {

// Enumerators are numbered from 1: red is 1 and green is 2.
smart_ptr<FakeEnumType> Colors() { return make_smart<FakeEnumType>(std::vector<String>{"red", "green"}); }

// Integers wrap to the target's width: 300 becomes 300 - 256 = 44. Doubles lose their fraction,
// -2.9 giving -2, while money rounds, 2.5 giving 3. The long row of nines gives what its first ten
// digits leave after wrapping: 9,999,999,999 - 2 * 4,294,967,296 = 1,410,065,407. TRUE counts as 1
// in capitals only. Pairs without a conversion, such as text to binary, give an empty value.
TEST(ConvertValue, MakesANewValueOfTheType) {
    struct Row {
        I_Value_Ptr source;
        unsigned type;
        std::string text;
    };
    // Longer than the 20 bytes of a default binary value, to show that a new value gets its size
    // from what the variant holds.
    std::string const longText(50, 'x');
    Row const rows[] = {
        {Long(300), kTypeByte, "44"},
        {toValue_short(-1), kTypeULong, "4294967295"},
        {toValue_double(-2.9), kTypeLong, "-2"},
        {toValue_double(1234567), kTypeString, "1.23457E+06"},
        {toValue_bool(1), kTypeText, "1"},
        {Long(5), kTypeDouble, "   5.000000"},
        {Text("TRUE"), kTypeShort, "1"},
        {Text("true"), kTypeByte, "0"},
        {Text("  42"), kTypeLong, "42"},
        {Text("99999999999999"), kTypeULong, "1410065407"},
        {Text("abc"), kTypeJSON, "\"abc\""},
        {Text("abc"), kTypeVarBinary, ""},
        {Binary("12x"), kTypeULLong, "12"},
        {Binary("aé"), kTypeString, "aé"},
        {Binary("01/02/2020"), kTypeDate, "01/02/2020"},
        {ValueOf(kTypeMoney, "2.5"), kTypeLong, "3"},
        {toValue_date(2020, 1, 2), kTypeTime, "00:00:00:000"},
        {toValue_datetime(2020, 1, 2, 3, 4, 5, 6), kTypeDate, "01/02/2020"},
        {toValue_datetime(2020, 1, 2, 3, 4, 5, 6), kTypeString, "01/02/2020 03:04:05:006"},
        {VariantOf(toValue_short(7)), kTypeString, "7"},
        {VariantOf(Text(longText.c_str())), kTypeString, longText},
        {VariantOf(Binary(longText)), kTypeFixedBinary, longText},
        {ArrayOf(kTypeLong, {Long(1)}), kTypeVarBinary, ""},
    };
    for (auto const& [source, type, text] : rows)
        EXPECT_EQ(TextOf(ConvertValue(*source, type)), text) << source->get_Type() << " to " << type;

    // The four decimals come from the step through money; a direct way from the long to a string
    // would not add them.
    EXPECT_EQ(TextOf(ConvertValue(*ConvertValue(*ConvertValue(*Text("42"), kTypeLong), kTypeMoney), kTypeString)),
              "42.0000");
}

// A source can name the enumerator or give its number. A null stays null, an array gives no value
// at all, and an unknown name throws.
TEST(ConvertValue, MakesEnumerationValues) {
    EXPECT_EQ(ConvertValue(*Text("green"), Colors())->get_Long(), 2);
    EXPECT_EQ(TextOf(ConvertValue(*Long(1), Colors())), "red");
    EXPECT_TRUE(ConvertValue(*NullValue(kTypeLong), Colors())->get_IsNull());
    EXPECT_FALSE(ConvertValue(*ArrayOf(kTypeLong, {}), Colors()));
    EXPECT_THAT([] { ConvertValue(*Text("blue"), Colors()); }, ThrowsCode<xValueError>(kErrUnknownEnumerator));
}

TEST(ConvertValue, MakesRoomForTheNumberOfAnEnumeratorWithAShortName) {
    // The names have one character, but the number 12 needs two. A buffer measured by the longest
    // name would cut it to 1.
    I_Value_Ptr const twelfth = ConvertValue(*Long(12), make_smart<FakeEnumType>(std::vector<String>(12, "x")));
    EXPECT_EQ(TextOf(ConvertValue(*twelfth, kTypeString)), "12");
    EXPECT_EQ(TextOf(ArrayOf(kTypeText, {twelfth})->get_ValueAt(1)), "12");
}

TEST(ConvertValue, CutsToTheTargetAndLeavesItsNullFlag) {
    I_Value_Ptr const target = make_smart<Value_string_null>(3);
    for (I_Value_Ptr const& source : {Long(12345), I_Value_Ptr(toValue_text("12345"))}) {
        EXPECT_TRUE(ConvertValue(source.get(), target.get()));
        EXPECT_EQ(TextOf(target), "123");
        // ConvertValue writes the datum but not the null state, so the target still counts as null
        // although it holds 123. The caller has to clear the flag.
        EXPECT_TRUE(target->get_IsNull());
    }
}

TEST(ConvertValue, TakesBytesAsUtf16WithoutAConverter) {
    auto const bare = make_smart<kestrimor::engine::Localizable>("UTF-16", nullptr);
    Value_string target(9, bare);
    // The bytes are the UTF-16 form of the text. Without a converter they are taken over as they
    // are, whereas the binary sample in the table above is read as UTF-8.
    target.Assign(*Binary(Stored(Text("Ωx"))));
    EXPECT_EQ(target.get_String(), "Ωx");
}

TEST(ConvertValue, WrapsAValueThatLivesOnTheStack) {
    // No smart pointer owns this value, so the variant must copy the number and must not take
    // charge of the object.
    Value_long const source(5);
    I_Value_Ptr const variant = NullValue(kTypeVariant);
    variant->Assign(source);
    EXPECT_EQ(Variant2String(variant.get()), "LONG'5'");
}

// An array has no conversion to these types. Assign then keeps both the datum and the null state
// and does not throw.
TEST(Assign, ChangesNothingWithoutAConversion) {
    for (unsigned const type : {kTypeLong, kTypeString, kTypeText, kTypeJSON, kTypeVarBinary}) {
        I_Value_Ptr const target = ValueOf(type, "7"), null = NullValue(type);
        for (I_Value_Ptr const& value : {target, null}) value->Assign(*ArrayOf(kTypeLong, {}));
        EXPECT_EQ(TextOf(target), "7") << type;
        EXPECT_TRUE(null->get_IsNull()) << type;
    }
}

// A number and a plain text are compared as numbers, so 10 is above 9, but against the text from
// ValueOf the order is that of text, where 10 comes before 9. Enumerators go by number: green is
// above red. 9007199254740993 is 2^53 + 1, which a double cannot hold, so rounding would make that
// row equal. A date counts as midnight, and it comes before text that is no date.
TEST(SmartCompare, OrdersValuesOfDifferentTypes) {
    struct Row {
        I_Value_Ptr left, right;
        int order;
    };
    I_Value_Ptr const green = ConvertValue(*Long(2), Colors());
    Row const rows[] = {
        {toValue_float(2.5), toValue_llong(2), 1},
        {Long(-1), toValue_ulong(4294967295), -1},
        {toValue_llong(9007199254740993), toValue_double(9007199254740992), 1},
        {toValue_byte(5), toValue_double(5), 0},
        {toValue_short(5), Text("5"), 0},
        {Long(10), Text("9"), 1},
        {Long(10), ValueOf(kTypeString, "9"), -1},
        {green, Text("red"), 1},
        {green, Long(2), 0},
        {NullValue(kTypeLong), Text(""), -1},
        {NullValue(kTypeLong), NullValue(kTypeDouble), 0},
        {green, ArrayOf(kTypeLong, {}), -1},
        {toValue_date(2024, 1, 31), Text("2023-12-31"), 1},
        {toValue_date(2024, 1, 31), Text("1/31/2024"), 0},
        {toValue_date(2024, 1, 31), Text("2024-01-31 00:00:01"), -1},
        {toValue_date(2024, 1, 31), Text("no date at all"), -1},
        {toValue_date(24, 1, 31), Text("0024-01-31"), 0},
        {toValue_time(9, 0, 0, 0), Text("10:00"), -1},
        {toValue_datetime(2024, 1, 31, 9, 0, 0, 0), Text("2024-01-31 10:00:00:000"), -1},
    };
    for (Row const& row : rows) {
        EXPECT_EQ(Sign(SmartCompare(row.left, row.right)), row.order) << "row " << &row - rows;
        // Swapping the sides must flip the sign, which catches a conversion that depends on which
        // value stands on the left.
        EXPECT_EQ(Sign(SmartCompare(row.right, row.left)), -row.order) << "row " << &row - rows;
    }
}

}  // namespace
}  // namespace qmx::test
