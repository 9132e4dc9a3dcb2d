/*
 * Checks the text that cursors are dumped to, as JSON and as XML, and the JSON messages about
 * schema changes and DuckDB values. Rows come from real queries, from a scripted engine cursor or
 * from the in-memory cursor that Source builds. Where the layout matters, the output is compared
 * character by character; where only validity and content matter, it is handed to Python or
 * xmllint and the parsed result is compared.
 */
#include "QMX/publ/Sql/Dumps/CursorToJSON.h"
#include "QMX/publ/Sql/Dumps/CursorToXML.h"
#include "QMX/publ/Sql/Dumps/DuckDBEnvelopes.h"
#include "QMX/publ/Sql/Dumps/SchemaMessage.h"
#include "tests/QMX/Sql/StandIns.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"

namespace qmx::test {
namespace {

using namespace ksql;
using kestrimor::engine::Blob;
using Rows = std::vector<std::vector<I_Value_Ptr>>;

// The interface chooses which overload of the dump functions is called, and with it the DuckDB or
// SQLite element names in XML. Names and rows are moved into the cursor, which then owns them.
template <class Interface = I_SqliteCursor>
smart_ptr<Interface> Source(std::vector<String> names, Rows rows) {
    struct Cursor : Implements<Interface> {
        unsigned get_ColumnCount() const override { return static_cast<unsigned>(names.size()); }
        String const& get_ColumnName(unsigned column) const override { return names.at(column); }
        // The cursor starts before the first row, so Step must succeed before a value is read.
        // After the first Step `steps` is 1 and row 0 is current; with no rows the first call
        // already returns false.
        bool Step() override { return ++steps <= rows.size(); }
        I_Value_Ptr get_ColumnValue(unsigned column) override { return rows.at(steps - 1).at(column); }

        std::vector<String> names;
        Rows rows;
        std::size_t steps = 0;
    };
    auto cursor = make_smart<Cursor>();
    cursor->names = std::move(names);
    cursor->rows = std::move(rows);
    return cursor;
}

// Covers a number, text that XML must escape, a null and binary data. The bytes of AB appear as
// QUI= in JSON and as 41 42 in XML.
Rows TwoRows() {
    return {{ValueOf(kTypeLong, "1"), ValueOf(kTypeString, "<a>")},
            {NullValue(kTypeLong), ValueOf(kTypeVarBinary, "AB")}};
}

// The text travels as a program argument and not inside the script, so its quotes and backslashes
// need no escaping. The empty `end` keeps Python from adding a newline to the result.
std::string Evaluated(char const* expression, String const& text) {
    return OutputOf(
        Python(std::string("import base64, json, sys, xml.etree.ElementTree as xml\ntext = sys.argv[1]\nprint(") +
                   expression + ", end='')",
               {Utf8(text)}));
}

TEST(CursorToJSON, LaysOutTheEnginesCursors) {
    TestDatabase const db;
    // A null cursor gives bare braces, an engine cursor without fields keeps the empty lines, and
    // one without rows has no records section.
    EXPECT_EQ(CursorToJSON(smart_ptr<I_Cursor>()), "{}");
    EXPECT_EQ(CursorToJSON(smart_ptr<I_Cursor>(make_smart<ScriptedCursor>(db))), "{\n\t\n}");
    EXPECT_EQ(CursorToJSON(db.Select("SELECT 1 AS a WHERE 0")), "{\n\t\n\t\"fields\": [\"a\"]\n}");
    EXPECT_EQ(CursorToJSON(db.Select("SELECT 1 AS a, 'x' AS b UNION SELECT 2, NULL")),
              "{\n\t\n\t\"fields\": [\"a\",\"b\"],\n\t\"records\": [\n\t\t[1,\"x\"],\n\t\t[2,null]\n\t]\n}");
}

TEST(CursorToJSON, LaysOutTheCursorsOfDataSources) {
    std::string const fields = "\t\"fields\": [\"a\",\"b\"]";
    std::string const records = "\t\"records\": [\n\t\t[1,\"<a>\"],\n\t\t[null,\"QUI=\"]\n\t]";
    EXPECT_EQ(Utf8(CursorToJSON(Source({"a", "b"}, TwoRows()))), "{\n" + fields + ",\n" + records + "\n}");
    EXPECT_EQ(Utf8(CursorToJSON(Source({"a", "b"}, {}))), "{\n" + fields + "\n}");
    EXPECT_EQ(Utf8(CursorStructureToJSON(Source<I_DuckDBCursor>({"a", "b"}, TwoRows()))), "{\n" + fields + "\n}");
    // The data alone leaves an empty line where the fields would be, and the structure alone omits
    // the records although the cursor has rows.
    EXPECT_EQ(Utf8(CursorDataToJSON(Source<I_DuckDBCursor>({"a", "b"}, TwoRows()))), "{\n\t\n" + records + "\n}");
    EXPECT_EQ(CursorDataToJSON(Source({"a"}, {})), "{\n\t\n}");
    EXPECT_EQ(CursorToJSON(Source({}, {})), "{}");
}

TEST(CursorToJSON, IsValidWhateverTheFieldsHold) {
    auto const cursor = make_smart<ScriptedCursor>(TestDatabase());
    // The field's name holds quotes and a backslash, which must be escaped for the document to
    // parse. The blobs are compared after decoding, and Python's decoder skips line breaks, so how
    // the base64 is wrapped does not matter here.
    cursor->AddField(kTypeBLOB, Blob{std::string(300, 'b')}).Redefine({.name = "say \"hi\"\\"});
    cursor->AddField(kTypePicture, Blob{std::string(100, 'p')});
    cursor->AddField(kTypeMovie, Blob{});
    cursor->AddField(kTypeText, {});
    cursor->AddField(kTypeText, "\"\n");
    cursor->AddField(kTypeBoolean, std::int64_t{1});
    cursor->AddField(kTypeEnum8, "7");
    // JSON is embedded as a structure, whereas the variant after it must stay a quoted string:
    // written bare, 1],[2 would close the record and open another.
    cursor->AddField(kTypeJSON, "{\"a\": [1]}");
    cursor->AddField(kTypeVariant, "1],[2");
    cursor->AddField(kTypeDouble, 2.5);

    String const json = CursorToJSON(smart_ptr<I_Cursor>(cursor));
    EXPECT_EQ(Evaluated("json.loads(text)['fields'][0]", json), "say \"hi\"\\");
    EXPECT_EQ(
        Evaluated(
            "[base64.b64decode(item) for item in json.loads(text)['records'][0][:3]] == [b'b' * 300, b'p' * 100, b'']",
            json),
        "True");
    EXPECT_EQ(Evaluated("json.loads(text)['records'][0][3:]", json),
              "[None, '\"\\n', True, '7', {'a': [1]}, '1],[2', 2.5]");
    // JSON has no number for infinity, so it has to arrive as a string; strip() would fail on a
    // number.
    EXPECT_EQ(Evaluated("json.loads(text)['records'][0][0].strip()",
                        CursorToJSON(Source({"a"}, {{ValueOf(kTypeDouble, "inf")}}))),
              "inf");
}

TEST(CursorToJSON, WritesEachDatumAsWhatItIs) {
    TestDatabase const db;
    // SQLite lets a column hold values of other types than the declared one, so the dump must
    // follow each value. The text 'null' stays a string, and the blob x'41' in the integer column
    // becomes QQ==.
    db.Run("CREATE TABLE t(b BLOB, i INTEGER, s TEXT)");
    db.Run("INSERT INTO t VALUES (123456789012, 'null', x'4142'), (2.5, x'41', '7')");
    String const json = CursorToJSON(db.Select("SELECT * FROM t"));
    EXPECT_EQ(Evaluated("json.loads(text)['records']", json), "[[123456789012, 'null', 'QUI='], [2.5, 'QQ==', '7']]");
}

TEST(CursorToXML, LaysOutBothSections) {
    std::string const fields = "\t\t<field name=\"a\"/>\n\t\t<field name=\"b\"/>\n\n";
    // A null is written without quotes, which tells it apart from the text NULL.
    std::string const data =
        "\t<data>\n"
        "\t\t<ROW>\n\t\t\t<a>\"1\"</a>\n\t\t\t<b>\"&lt;a&gt;\"</b>\n\t\t</ROW>\n"
        "\t\t<ROW>\n\t\t\t<a>NULL</a>\n\t\t\t<b>\"41 42\n\"</b>\n\t\t</ROW>\n"
        "\n\t</data>\n";
    EXPECT_EQ(Utf8(CursorToXML(Source({"a", "b"}, TwoRows()))),
              "<SqliteCursor>\n\t<structure>\n" + fields + "\t</structure>\n" + data + "</SqliteCursor>\n");
    EXPECT_EQ(Utf8(CursorStructureToXML(Source<I_DuckDBCursor>({"a", "b"}, TwoRows()))),
              "<DuckDBCursor>\n\t<Structure>\n" + fields + "\t</Structure>\n</DuckDBCursor>\n");
    EXPECT_EQ(CursorDataToXML(smart_ptr<I_SqliteCursor>()), "<SqliteCursor>\n\t<data>\n\n\t</data>\n</SqliteCursor>\n");

    // The variant that takes a dumper appends to the text already there and must bring the
    // indentation level back to 0.
    StringDumper dumper{.mText = "start\n"};
    EXPECT_EQ(CursorStructureToXML_(dumper, Source({"a"}, {})), "start\n\t<field name=\"a\"/>\n\n");
    EXPECT_EQ(dumper.mLevel, 0);
}

TEST(CursorToXML, KeepsHostileNamesOutOfTheMarkup) {
    I_Value_Ptr const value = ValueOf(kTypeText, "</ROW>&");
    // The names serve both as attribute values, which keep them by escaping, and as element names,
    // which cannot. There a forbidden character becomes an underscore, so the four between a and b
    // give a____b, and the empty name becomes a single one.
    String const xml = CursorToXML(Source({"a\"/><b", "1 x", "", "größe-2", "n:s"}, {std::vector(5, value)}));
    EXPECT_EQ(Evaluated("*[field.get('name') for field in xml.fromstring(text)[0]]", xml), "a\"/><b 1 x  größe-2 n:s");
    EXPECT_EQ(Evaluated("*[item.tag for item in xml.fromstring(text)[1][0]]", xml), "a____b __x _ größe-2 n_s");
    EXPECT_EQ(Evaluated("xml.fromstring(text)[1][0][0].text", xml), "\"</ROW>&\"");
}

TEST(CursorToXML, ReplacesTheCharactersThatXmlForbids) {
    // XML 1.0 allows neither U+0001, U+001B nor U+FFFF, even as references, so U+FFFD takes their
    // place. Tab and the emoji are allowed. A parser turns a literal tab in an attribute into a
    // space, so the tab expected in the name has to be written as a reference.
    char const* const hostile = "a\x01\t\uFFFF\U0001F600\x1B";
    String const xml = CursorToXML(Source({hostile}, {{ValueOf(kTypeText, hostile)}}));
    TempFolder const folder;
    std::string const file = folder.Write("dump.xml", Utf8(xml));
    EXPECT_EQ(OutputOf({"xmllint", "--xpath", "concat(//field/@name, ' ', //ROW/*)", file}),
              "a\uFFFD\t\uFFFD\U0001F600\uFFFD \"a\uFFFD\t\uFFFD\U0001F600\uFFFD\"\n");
}

TEST(Messages, DescribeSchemaChangesAndDuckDBValues) {
    // The enum constants appear by name, and the quote in the object's name is escaped.
    EXPECT_EQ(CreateMessage(kDeleteActionType, kFieldObjectType, "F\""),
              R"({ "Action": "kDeleteActionType", "ObjectType": "kFieldObjectType", "ObjectName": "F\"" })");
    EXPECT_EQ(Evaluated("json.loads(text)", CreateDuckDBValueEnvelope("UUID", "12")->get_String()),
              "{'duckdb_value': True, 'value_type': 'UUID', 'value': '12'}");
    EXPECT_EQ(Evaluated("json.loads(text)", CreateDuckDBVariantEnvelope("LIST", "[1]")->get_String()),
              "{'duckdb_variant': True, 'variant_type': 'LIST', 'value': '[1]'}");
}

}  // namespace
}  // namespace qmx::test
