/*
 * Compares the text that LiteralText gives for sample values in plain, SQL array, typed and JSON
 * form. Escaping is checked apart from that, because it depends on the quote character around the
 * text and not on the type.
 */
#include "QMX/publ/Values/Conversion/LiteralText.h"

#include <array>
#include <cmath>

#include "tests/QMX/Values/samples.h"

namespace qmx::test {
namespace {

TEST(Literals, TakeFourForms) {
    // The last form sets two flags to show that JSON wins: 42 stays 42 instead of becoming
    // LONG'42'.
    constexpr std::array<unsigned short, 4> kForms{kPlainForm, kSqlArrayForm, kTypedForm, kJsonForm | kTypedForm};
    struct Row {
        I_Value_Ptr value;
        std::array<char const*, 4> texts;
    };
    // The texts stand in the order of kForms. JSON has no infinity, so -inf turns into null there,
    // and the bytes 01 FF turn into the base64 text Af8=.
    Row const rows[] = {
        {NullValue(kTypeString), {"NULL", "NULL", "NULL", "null"}},
        {toValue_bool(1), {"true", "BOOLEAN'true'", "BOOLEAN'true'", "true"}},
        {Long(42), {"42", "42", "LONG'42'", "42"}},
        {ValueOf(kTypeMoney, "1.5"), {"1.5000", "1.5000", "MONEY'1.5000'", "1.5000"}},
        {toValue_float(-INFINITY), {"  -inf", "  -inf", "FLOAT'  -inf'", "null"}},
        {toValue_date(2020, 1, 2), {"'01/02/2020'", "'01/02/2020'", "DATE'01/02/2020'", "\"01/02/2020\""}},
        {Text(R"(O'\")"), {R"('O\'\\"')", R"('O\'\\"')", R"('O\'\\"')", R"("O'\\\"")"}},
        {Binary("\x01\xFF"), {"X'01 FF'", "VARBINARY'01 FF'", "VARBINARY'01 FF'", "\"Af8=\""}},
        {ValueOf(kTypeObjectPtr, "7"), {"7", "ULONG'7'", "ULONG'7'", "7"}},
        {VariantOf(Long(5)), {"LONG'5'", "LONG'5'", "LONG'5'", "5"}},
        {ArrayOf(kTypeLong, {Long(1), Long(2)}), {"[1,2]", "ARRAY[1,2]", "[LONG'1',LONG'2']", "[1,2]"}},
        {ValueOf(kTypeJSON, "[]"), {"nullptr", "nullptr", "nullptr", "null"}},
    };
    for (auto const& [value, texts] : rows) {
        for (std::size_t form = 0; form < kForms.size(); ++form)
            EXPECT_EQ(LiteralText(value->get_Type(), value.get(), kForms[form]), texts[form]);
    }
}

TEST(Literals, EscapeWhateverStandsBetweenQuotes) {
    String text = "x=";
    WriteValueWithType("DATE", "01'02", text);
    EXPECT_EQ(text, R"(x=DATE'01\'02')");

    // A text is passed off as a date, since a real date would bring no quotes to escape.
    I_Value_Ptr const quotedDate = Text("01'02\"");
    EXPECT_EQ(LiteralText(kTypeDate, quotedDate.get(), kPlainForm), R"('01\'02"')");
    EXPECT_EQ(LiteralText(kTypeDate, quotedDate.get(), kJsonForm), R"("01'02\"")");
}

}  // namespace
}  // namespace qmx::test
