/*
 * Checks reading XML by XPath, either as the text of one node or as a matrix of typed cells. The
 * text is parsed in the constructor, and if that fails, later queries answer with nothing while
 * the error text stays available. For a matrix, the children of the selected nodes are rows and
 * their children are cells, whose Type attribute picks the value type.
 */
#include "QMX/publ/Util_classes/Readers/XML.h"

#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

TEST(XML, GivesTheTextOfTheFirstNodeSelected) {
    XML const xml("<a><b>1 &lt; é</b><b>2</b><c/></a>");
    EXPECT_TRUE(xml.isValid());
    EXPECT_EQ(xml.get_Value("//b"), "1 < é");
    // A node without text and a path without a match give the same empty string; a path that is
    // not valid XPath throws.
    EXPECT_EQ(xml.get_Value("//c"), "");
    EXPECT_EQ(xml.get_Value("//d"), "");
    EXPECT_FALSE(xml.get_Matrix("//c"));
    EXPECT_THROW(xml.get_Value("//["), std::exception);
}

TEST(XML, AnswersNothingForATextThatIsNotWellFormed) {
    XML const xml("<a><r><b>1</b></r></c>");
    EXPECT_FALSE(xml.isValid());
    EXPECT_EQ(xml.get_ErrorStr(), "Start-end tags mismatch");
    EXPECT_EQ(xml.get_Value("//b"), "");
    EXPECT_FALSE(xml.get_Matrix("/a"));
}

TEST(XML, ReadsTheRowsOfAllSelectedTablesAsTypedValues) {
    std::string const longText(5000, 'x');
    XML const xml(String(R"(<all>
        <t><r><c Type="bool">yes</c><c Type="null">5</c><c Type="FLOAT">2.5</c></r><r/></t>
        <u><r><c Type="integer">-5000000000</c><c Type="integer">abc</c><c Type="date">é</c><c/><c>)" +
                         longText + "</c></r></u></all>"));
    // XPath unions come in document order, so the rows of t precede that of u although u is named
    // first.
    auto const matrix = xml.get_Matrix("//u | //t");
    ASSERT_TRUE(matrix);
    ASSERT_EQ(matrix->get_Count(), 3u);

    // The matrix counts rows from 1, but the index operator of a row starts at 0.
    XML::Row const& first = *matrix->ItemAt(1);
    EXPECT_TRUE(first[0]->get_Boolean());
    EXPECT_TRUE(first[1]->get_IsNull());
    EXPECT_EQ(first[2]->get_Double(), 2.5);
    EXPECT_TRUE(matrix->ItemAt(2)->IsEmpty());

    std::vector<unsigned> types;
    std::vector<std::string> texts;
    for (auto const& cell : first) types.push_back(cell->get_Type());
    for (auto const& cell : *matrix->ItemAt(3)) {
        types.push_back(cell->get_Type());
        texts.push_back(TextOf(cell));
    }
    // Type names match in any case, and a null cell is a boolean that ignores its content.
    // Integers are 64 bits wide, and text that is no number gives 0. An unhandled type such as
    // date, or none, leaves a string.
    EXPECT_THAT(types, testing::ElementsAre(kTypeBoolean, kTypeBoolean, kTypeDouble, kTypeLLong, kTypeLLong,
                                            kTypeString, kTypeString, kTypeString));
    EXPECT_THAT(texts, testing::ElementsAre("-5000000000", "0", "é", "", longText));
}

}  // namespace
}  // namespace qmx::test
