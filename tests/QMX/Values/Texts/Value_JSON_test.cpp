/*
 * Checks values that hold a JSON document: which text they accept, how items are found by name or
 * path, and how edits change the document. Reading and editing go through the I_ValueJson
 * interface, which query obtains from the value, while TextOf shows the whole document afterwards.
 * A path is an array of strings in which array positions are written as digits, and an empty
 * string names the document itself. Edits that find no place leave the document unchanged, and
 * text outside the edited item has to survive exactly.
 */
#include "QMX/publ/Values/Texts/Value_JSON.h"

#include <functional>

#include "QMX/publ/Util_classes/Json/Json.h"
#include "QMX/publ/Values/Containers/ArrayText.h"
#include "tests/QMX/Values/samples.h"
#include "tests/support/qmx/ChildProcess.h"

namespace qmx::test {
namespace {

I_ValueJson::Path PathOf(std::initializer_list<char const*> keys) {
    auto path = make_smart<ArrayOfStrings>();
    for (char const* key : keys) path->AddItem(key);
    return path;
}

TEST(JsonValues, RefuseOtherText) {
    I_Value_Ptr const value = ValueOf(kTypeJSON, "[1]");
    // The last text is given with its length, since its zero would otherwise end it after the 1
    // and leave valid JSON.
    for (String const& text : {String("{\"a\":"), String(""), String("12 apples"), String("é"), String("1\0x", 3)}) {
        EXPECT_THAT([&] { value->put_String(text); }, ThrowsCode<xValueError>(kErrNotJson)) << text.getBufferA();
        // A refused text must not disturb the document that is already stored.
        EXPECT_EQ(TextOf(value), "[1]");
    }
    // The empty name stands for the whole document, and removing that would leave no JSON behind.
    EXPECT_THAT([&] { query<I_ValueJson>(value)->remove_Value(String()); }, ThrowsCode<xValueError>(kErrNotJson));
    EXPECT_EQ(TextOf(value), "[1]");
}

TEST(JsonValues, TakeOtherTextAsAJsonString) {
    I_Value_Ptr const value = NullValue(kTypeJSON);
    value->Assign(*Text("{\"x\":true}"));
    EXPECT_EQ(TextOf(value), "{\"x\":true}");
    // Assign is more lenient than put_String: text that is no JSON becomes a JSON string with its
    // quote escaped, whereas text that already is JSON is taken as it stands.
    value->Assign(*VariantOf(Text("a\"b")));
    EXPECT_EQ(TextOf(value), R"("a\"b")");
}

TEST(JsonValues, TravelWhenNull) {
    // The receiver starts with a document, so its null state can come from nothing but the
    // transfer.
    I_Value_Ptr const received = ValueOf(kTypeJSON, "[1]");
    Transfer(NullValue(kTypeJSON), received);
    EXPECT_TRUE(received->get_IsNull());
}

TEST(JsonValues, ReadItemsByKeyOrPath) {
    I_Value_Ptr const value = ValueOf(kTypeJSON, R"({"a":[1,"é",null],"a.b":2.5})");
    I_ValueJson const& json = *query<I_ValueJson>(value);
    EXPECT_EQ(json.get_JsonValue(String()), value->get_String());
    // Names are found regardless of case.
    EXPECT_EQ(json.get_JsonValue("A"), R"([1,"é",null])");
    EXPECT_EQ(json.get_Type("a"), Json::kArray);
    EXPECT_EQ(json.get_ArraySize("a"), 3);
    // The dot is part of the name; a single string is never split into a path.
    EXPECT_EQ(json.get_Value("a.b")->get_Double(), 2.5);
    EXPECT_EQ(TextOf(json.get_Value(PathOf({"a", "1"}))), "é");
    EXPECT_EQ(json.get_ValueFromArray("a", 0)->get_Long(), 1);
    EXPECT_FALSE(json.get_ValueFromArray("a", 3));
    EXPECT_EQ(Array2SQL(json.get_Value("a").get()), "ARRAY[LLONG'1','é',NULL]");

    // These fail in different ways: a missing name, a position that is no number, a negative
    // position, and a step below a number. All of them give empty results instead of an exception.
    for (auto const& nowhere : {PathOf({"b"}), PathOf({"a", "x"}), PathOf({"a", "-1"}), PathOf({"a.b", "c"})}) {
        EXPECT_EQ(json.get_JsonValue(nowhere), "");
        EXPECT_FALSE(json.get_Value(nowhere));
        EXPECT_EQ(json.get_Type(nowhere), 0U);
    }
}

TEST(JsonValues, LeaveWhatIsNotEditedAsItIs) {
    // These members would change if they were parsed and printed anew: 1e400 exceeds a double, the
    // id exceeds a signed 64-bit integer, and the escapes could come back in another form.
    char const* const rest =
        R"("pattern":"^[^\u0000-\u007f]+$","\u0000":"\\u0000","big":1.7976931348623157e308,"id":12345678901234567890,)"
        R"("list":[0.5,1e400,{"-1.0":0.30000000000000004}]})";
    I_Value_Ptr const value = ValueOf(kTypeJSON, (std::string(R"({"n":1,)") + rest).c_str());
    I_ValueJson& json = *query<I_ValueJson>(value);
    // 9007199254740993 is 2^53 + 1, so a detour through a double would change its last digit.
    json.set_Value("n", ValueOf(kTypeLLong, "9007199254740993"), false);
    EXPECT_EQ(TextOf(value), std::string(R"({"n":9007199254740993,)") + rest);

    // Reading an item does decode its escapes. The result has 9 units, one of them zero, so the
    // length must be given.
    EXPECT_EQ(json.get_Value("pattern")->get_String(), String("^[^\0-\x7f]+$", 9));
    // The name is a single zero unit, while the item is a backslash followed by u0000, because its
    // backslash was escaped.
    EXPECT_EQ(TextOf(json.get_Value(String("\0", 1))), "\\u0000");
    EXPECT_EQ(json.get_JsonValue("id"), "12345678901234567890");
    EXPECT_EQ(json.get_Value("big")->get_Double(), 1.7976931348623157e308);

    value->put_String(R"({"path":"C:\users","n":1})");
    json.set_Value("n", Long(2), false);
    EXPECT_EQ(TextOf(value), R"({"path":"C:\\users","n":2})");
}

TEST(JsonValues, PreferTheExactNameAndKeepIt) {
    I_Value_Ptr const value = ValueOf(kTypeJSON, R"({"m":1,"M":2,"Name":3})");
    I_ValueJson& json = *query<I_ValueJson>(value);
    // Both spellings exist, so the exact one is changed. "name" has no exact match and changes
    // "Name", which keeps its spelling even though creation is allowed.
    json.set_Value("M", Long(9), true);
    json.set_Value("name", Long(8), true);
    EXPECT_EQ(TextOf(value), R"({"m":1,"M":9,"Name":8})");
    json.remove_Value("M");
    // With "M" gone, the second call falls back to "m".
    json.remove_Value("M");
    EXPECT_EQ(TextOf(value), R"({"Name":8})");
}

TEST(JsonValues, EditItemsAndStayJson) {
    char const* const original = R"({"a":[1,2],"n":7})";
    I_Value_Ptr const five = Long(5);
    struct Row {
        std::function<void(I_ValueJson&)> edit;
        char const* result;
    };
    // The last argument of set_Value allows a missing member to be created, but not a missing
    // parent: x, y changes nothing. insert_Value does the reverse of replacing: it leaves an
    // existing member alone, shifts array items back, and appends when the position lies beyond
    // the end, as 9 does for two items.
    Row const rows[] = {
        {[&](auto& json) { json.set_Value("b", five, true); }, R"({"a":[1,2],"n":7,"b":5})"},
        {[&](auto& json) { json.set_Value("b", five, false); }, original},
        {[&](auto& json) { json.set_Value("n", Text("\"\n"), false); }, R"({"a":[1,2],"n":"\"\n"})"},
        {[&](auto& json) { json.set_Value("n", NullValue(kTypeJSON), false); }, R"({"a":[1,2],"n":null})"},
        {[&](auto& json) { json.set_Value(PathOf({"a", "1"}), ValueOf(kTypeJSON, "{}"), false); },
         R"({"a":[1,{}],"n":7})"},
        {[&](auto& json) { json.set_Value(PathOf({"a", "0"}), five, false); }, R"({"a":[5,2],"n":7})"},
        {[&](auto& json) { json.set_Value(String(), five, false); }, "5"},
        {[&](auto& json) { json.set_Value(PathOf({"x", "y"}), five, true); }, original},
        {[&](auto& json) { json.set_Value(PathOf({"n", "y"}), five, true); }, original},
        {[&](auto& json) { json.set_Value(PathOf({"a", "y"}), five, true); }, original},
        {[&](auto& json) { json.insert_Value(PathOf({"a", "0"}), five); }, R"({"a":[5,1,2],"n":7})"},
        {[&](auto& json) { json.insert_Value(PathOf({"a", "1"}), five); }, R"({"a":[1,5,2],"n":7})"},
        {[&](auto& json) { json.insert_Value(PathOf({"a", "2"}), five); }, R"({"a":[1,2,5],"n":7})"},
        {[&](auto& json) { json.insert_Value(PathOf({"a", "9"}), five); }, R"({"a":[1,2,5],"n":7})"},
        {[&](auto& json) { json.insert_Value("n", five); }, original},
        {[&](auto& json) { json.insert_Value("b", ArrayOf(kTypeLong, {five, nullptr})); },
         R"({"a":[1,2],"n":7,"b":[5,null]})"},
        {[&](auto& json) { json.insert_ValueToArray("a", Text("x")); }, R"({"a":[1,2,"x"],"n":7})"},
        {[&](auto& json) { json.insert_ValueToArray("b", five); }, original},
        {[&](auto& json) { json.insert_ValueToArray(String(), five); }, original},
        {[&](auto& json) { json.remove_Value("a"); }, R"({"n":7})"},
        {[&](auto& json) { json.remove_Value(PathOf({"a", "0"})); }, R"({"a":[2],"n":7})"},
        {[&](auto& json) { json.remove_Value(PathOf({"a", "1"})); }, R"({"a":[1],"n":7})"},
        {[&](auto& json) { json.remove_Value(PathOf({"a", "x"})); }, original},
    };

    std::vector<std::string> results;
    for (Row const& row : rows) {
        I_Value_Ptr const value = ValueOf(kTypeJSON, original);
        row.edit(*query<I_ValueJson>(value));
        // emplace_back returns the stored text, so the comparison and the check below use the same
        // string. The pointer difference is the row's index.
        EXPECT_EQ(results.emplace_back(TextOf(value)), row.result) << "row " << &row - rows;
    }
    // A second parser judges the results: Python loads each argument and prints how many there
    // were. If one of them is not JSON, the script fails and the count is missing.
    EXPECT_EQ(OutputOf(Python("import json, sys; print(len([json.loads(a) for a in sys.argv[1:]]), end='')", results)),
              std::to_string(results.size()));
}

}  // namespace
}  // namespace qmx::test
