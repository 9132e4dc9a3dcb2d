/*
 * Covers the Json wrapper from parsing through conversion to printing, and the separate strict
 * syntax check. A text is parsed in the constructor; a failure leaves an empty object that answers
 * queries with nothing and keeps the error. Valid documents are turned into typed values, arrays,
 * matrices or strings. Documents can also be built step by step, where each added part is copied,
 * so later changes to the source do not reach the target.
 */
#include "QMX/publ/Util_classes/Json/Json.h"

#include "QMX/publ/Util_classes/Json/JsonSyntax.h"
#include "QMX/publ/Values/Containers/ArrayText.h"
#include "QMX/publ/Values/Containers/I_ValueArray.h"
#include "tests/support/qmx/values.h"

namespace qmx::test {
namespace {

TEST(Json, IsEmptyAfterBadTextAndKeepsItsOwnError) {
    std::string text = "[1, oops]";
    Json const bad(text.c_str());
    // Overwriting the source and failing on a second text show that the error is kept by the
    // object: it neither points into the caller's buffer nor comes from a shared last error.
    text.assign(100, 'x');
    Json const other("{also bad");

    EXPECT_FALSE(bad.isValid());
    EXPECT_EQ(bad.get_ErrorStr(), "oops]");
    EXPECT_EQ(bad.Print(), "");
    EXPECT_EQ(bad.get_ArraySize(), 0);
    EXPECT_FALSE(bad.get_Value(true));
    EXPECT_FALSE(bad.get_Object(nullptr));
    EXPECT_FALSE(bad.get_Matrix("a"));
    EXPECT_FALSE(Json(nullptr).isValid());
}

TEST(Json, TurnsEachKindIntoAValue) {
    struct Row {
        char const* text;
        unsigned kind, type;
        char const* plain;
    };
    for (auto const& [text, kind, type, plain] :
         {Row{"false", 0, kTypeBoolean, "false"}, Row{"true", 1, kTypeBoolean, "true"},
          Row{"null", 2, kTypeBoolean, ""}, Row{"-7", 3, kTypeLLong, "-7"}, Row{"2.5", 3, kTypeDouble, "2.5"},
          Row{"\"é\"", 4, kTypeString, "é"}, Row{"[]", 5, kTypeArray, ""}, Row{"{}", 6, kTypeJSON, ""}}) {
        Json const json(text);
        EXPECT_EQ(json.get_Type(), kind) << text;
        EXPECT_EQ(json.get_Value(false)->get_Type(), type) << text;
        EXPECT_EQ(json.get_Value(false)->get_IsNull(), kind == Json::kNull) << text;
        EXPECT_EQ(Json::GetStringValueFrom(json.get_ObjectByPath_cJSON(nullptr, false)), plain) << text;
    }
    // The number is whole but above 2,147,483,647, the largest signed 32-bit integer, and becomes
    // a double, unlike -7 above.
    EXPECT_EQ(Json("3000000000").get_Value(false)->get_Type(), kTypeDouble);
}

TEST(Json, GivesArraysTheWidestTypeOfTheirElements) {
    // A string outranks a number, and a boolean next to a number gives double. With `true` as
    // argument the elements stay variants whatever they hold.
    for (auto const& [text, type] :
         {std::pair{"[1,\"a\"]", kTypeString}, {"[true,1]", kTypeDouble}, {"[]", kTypeBoolean}}) {
        EXPECT_EQ(query<I_ValueArray>(Json(text).get_Value(false))->get_ItemsType(), type) << text;
        EXPECT_EQ(query<I_ValueArray>(Json(text).get_Value(true))->get_ItemsType(), kTypeVariant) << text;
    }
    // A nested array has no place in an array of simple values and becomes NULL.
    EXPECT_EQ(Array2String(Json("[[1],true]").get_Value(false).get()), "[NULL,true]");
}

TEST(Json, ReadsMembersAsTextsAndMatrices) {
    Json const json(R"({"s":"é","n":1,"flat":[1,"b",[2,"c"]],"rows":[[1,2],[],["c"]],"none":[]})");
    // Member names match regardless of case. A member that is not a string reads as an empty text.
    EXPECT_EQ(json.get_JsonValue("S"), "é");
    EXPECT_EQ(json.get_JsonValue("n"), "");
    EXPECT_EQ(json.get_ObjectItem("flat")->get_ArrayItem(1)->Print(), "\"b\"");

    auto const rows = json.get_Matrix("rows");
    ASSERT_EQ(rows->get_Count(), 3U);
    // Rows and columns count from 1, whereas get_ArrayItem() above counts from 0. The empty row
    // keeps its place as a null pointer.
    EXPECT_EQ(rows->ItemAt(1)->ItemAt(2)->get_Long(), 2);
    EXPECT_FALSE(rows->ItemAt(2));

    // An array that does not start with arrays is taken as a single row, and an array nested in it
    // is delivered as its JSON text.
    auto const flat = json.get_Strings_Matrix("flat");
    ASSERT_EQ(flat->get_Count(), 1U);
    EXPECT_EQ(flat->ItemAt(1)->ItemAt(1), "1");
    EXPECT_EQ(flat->ItemAt(1)->ItemAt(2), "b");
    EXPECT_EQ(flat->ItemAt(1)->ItemAt(3), "[2,\"c\"]");
    // An empty array gives an empty matrix, while a member that is no array gives a null pointer.
    EXPECT_TRUE(json.get_Matrix("none")->IsEmpty());
    EXPECT_FALSE(json.get_Matrix("n"));
}

TEST(Json, PrintsNumbersThatJsonDoesNotAllowInOrder) {
    // The second number is valid JSON and keeps its spelling. The others have leading zeros, or no
    // digit on one side of the point, and are written anew from their value.
    EXPECT_EQ(Json("[0000000000000000012, 0.10e1, 2.e1, -.5e1]").PrintUnformatted(), "[12,0.10e1,20,-5]");
}

TEST(Json, IsBuiltFromCopies) {
    Json array;
    // Adding to an object that holds no array yet has no effect.
    array.AddNullItemToArray();
    EXPECT_FALSE(array.isValid());
    array.CreateArray();
    array.AddNullItemToArray();
    array.AddItemToArray(nullptr);
    // The array receives a copy of itself as it was before the call, [null,""], so no cycle
    // arises. The null pointer added before it shows up as an empty string.
    array.AddItemToArray(&array);

    Json object;
    object.CreateObject();
    object.AddItemToObject("a", &array);
    object.AddNullToObject("b");
    // A null path means the whole document. The copy inside `object` survives the removal, as the
    // printed text shows.
    array.RemoveValue(nullptr);
    EXPECT_FALSE(array.isValid());
    EXPECT_EQ(object.PrintUnformatted(1000), R"({"a":[null,"",[null,""]],"b":null})");
    // The argument limits the output to six characters: brace, newline, tab and the quoted a.
    EXPECT_EQ(object.Print(6), "{\n\t\"a\"");

    array.InsertValue(&object, nullptr);
    EXPECT_EQ(array.Print(), object.Print());
}

TEST(JsonSyntax, TakesExactlyWhatJsonAllows) {
    for (char const* text : {"0", " -1.50e+3 ", "null", "[]", "{ }", R"({"a" : [true, false, "\u00e9\/é"], "b": {}})"})
        EXPECT_TRUE(IsOneJsonValue(String(text).view())) << text;
    for (char const* text : {"", "01", "1.", "-", "1e", "+1", "nan", "1 2", "[1,]", "[1", "{\"a\"}", "{a:1}", "\"a",
                             "\"\t\"", "\"\\x\"", "\"\\u12\"", "truer", "ARRAY[1]"})
        EXPECT_FALSE(IsOneJsonValue(String(text).view())) << text;
    // Such deep nesting has to end in a plain refusal and not exhaust the stack.
    EXPECT_FALSE(IsOneJsonValue(UString(1'000'000, '[')));
}

}  // namespace
}  // namespace qmx::test
