/*
 * Checks that number texts keep the point while the C library uses another decimal sign. The
 * fixture compiles a locale into a temporary folder and switches LC_NUMERIC to it; the test then
 * sends numbers through the text helpers, double and money values, JSON and XML queries.
 */
#include <clocale>

#include "QMX/publ/Util_classes/Readers/XML.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"
#include "QMX/publ/Values/Numbers/Value_Real.h"
#include "QMX/publ/Values/Numbers/Value_money.h"
#include "QMX/publ/Values/Texts/Value_JSON.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/ScopedEnvironment.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

/// The process writes 1234.5 with an Arabic comma, as that of a host in Pashto does. Unlike a plain one it has two
/// bytes.
class CommaLocale : public testing::Test {
protected:
    void SetUp() override {
        mFolder.Write("source",
                      "LC_NUMERIC\ndecimal_point \"<U066B>\"\nthousands_sep \".\"\ngrouping 3\nEND LC_NUMERIC\n");
        // The status tells only that the other categories are missing.
        ChildProcess({"localedef", "--force", "--quiet", "-f", "UTF-8", "-i", mFolder / "source", mFolder / "comma"})
            .Wait();
        // Needed only while setlocale looks for the locale, so the variable is restored when SetUp
        // ends.
        ScopedEnvironment const path("LOCPATH", mFolder.path());
        ASSERT_TRUE(std::setlocale(LC_NUMERIC, "comma"));
        // Without this check the test could pass under a locale that writes a point anyway.
        ASSERT_STREQ(std::localeconv()->decimal_point, "\u066B");
    }

    // The locale belongs to the whole process and would otherwise leak into later tests.
    void TearDown() override { std::setlocale(LC_NUMERIC, "C"); }

private:
    TempFolder const mFolder;
};

TEST_F(CommaLocale, LeavesThePointInEveryNumberText) {
    char text[32];
    va_ftoa(1234.5, text);
    EXPECT_STREQ(text, "1234.5");
    EXPECT_EQ(u_utof("1234.5"_u), 1234.5);

    auto const real = make_smart<Value_double>(0, 2);
    real->put_String("1234.5");
    EXPECT_EQ(real->get_String(), "1234.50");

    Value_money money;
    money.put_String("1234.5");
    EXPECT_EQ(money.get_String(), "1234.5000");

    Value_JSON_null json;
    json.put_String("[0.25]");
    json.insert_ValueToArray(String(), real);
    // JSON writes the number itself, so the two decimals of the real do not appear.
    EXPECT_EQ(json.get_String(), "[0.25,1234.5]");

    XML const xml(R"(<t><r price="1.5"><c Type="float">1234.5</c></r></t>)");
    // Reading 1.25 or 1.5 under the locale would stop at the point and leave 1 on both sides, so
    // no row would match.
    auto const matrix = xml.get_Matrix("/t[r/@price > 1.25]");
    ASSERT_TRUE(matrix);
    EXPECT_EQ((*matrix->ItemAt(1))[0]->get_Double(), 1234.5);
    // The product 4.5 has to become text inside the query, which tests the other direction.
    EXPECT_EQ(xml.get_Value("//r[string(@price * 3) = '4.5']/c"), "1234.5");
}

}  // namespace
}  // namespace qmx::test
