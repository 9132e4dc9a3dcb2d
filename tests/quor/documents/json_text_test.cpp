#include <cmath>
#include <limits>

#include "quor/core/inspection/compare_objects.h"
#include "quor/documents/json/json_print.h"
#include "tests/quor/documents/json_fixtures.h"

namespace quor::test {
namespace {

struct Row {
    char const* text;
    char const* expected;
};

TEST(JsonReader, IsLenientAboutSeparatorsNumbersAndWhatFollows) {
    for (auto [text, expected] : {
             Row{"[1 2 3]", "[1,2,3]"},
             Row{"[,1,,2,]", "[1,2]"},
             Row{",,[1] and more", "[1]"},
             Row{" \t\n\v\f\r[truefalsenull]", "[true,false,null]"},
             Row{R"({"a" 1 "b" :: [{}]})", R"({"a":1,"b":[{}]})"},
             Row{R"({"a":1,"b":null,"a":2})", R"({"a":2,"b":null})"},
             Row{"[0x10, 1e3, -.5, 007, -inf, -NaN, 1e999]", "[16,1000,-0.5,7,null,null,null]"},
         })
        EXPECT_EQ(json_of(JsonDocument::fromString(text)), expected) << text;
}

TEST(JsonReader, SaysWhatIsWrongAndAtWhichByte) {
    for (auto [text, expected] : {
             Row{"", "Unexpected end of data."},
             Row{" \n", "Unexpected end of data."},
             Row{"[1", "Unexpected end of data."},
             Row{R"({"a")", "Unexpected end of data."},
             Row{R"(["a\n)", "Unexpected end of data."},
             Row{"[-]", "Expected number"},
             Row{"]", "Unexpected character at 1"},
             Row{"[}", "Unexpected character at 2"},
             Row{R"({"a":})", "Unexpected character at 6"},
             Row{R"({"a",1})", "Expected property value at 5"},
             Row{"{1:2}", "Expected key at 2"},
             Row{"{[1]:2}", "Expected key at 4"},
             Row{R"({"":1})", "Expected non-empty key at 3"},
             Row{"[+1]", "Expected property name or '}' at 2"},
             Row{"[tru]", "Expected property name or '}' at 2"},
             Row{"[1:2]", "Expected property name or '}' at 3"},
             Row{"[nullx]", "Expected property name or '}' at 6"},
             Row{"[1.5e]", "Expected property name or '}' at 5"},
             Row{R"(["é",x])", "Expected property name or '}' at 7"},
             Row{"[\"a\tb\"]", "Invalid string literal at 3"},
             Row{R"(["\x"])", "Bad escaped character at 3"},
             Row{R"(["\)", "Bad escaped character at 3"},
             Row{R"(["\u12G4"])", "Bad unicode escape at 6"},
             Row{R"(["\u-123"])", "Bad unicode escape at 4"},
             Row{R"(["\ud83d\ude0)", "Bad unicode escape at 13"},
         })
        EXPECT_EQ(error_of(JsonDocument::fromString(text)), expected) << text;
}

TEST(JsonReader, DecodesEscapesAndReplacesLoneSurrogates) {
    struct Escaped {
        char const* text;
        std::u16string_view expected;
    };
    for (auto [text, expected] : {
             Escaped{R"("a\"\\\/\b\f\n\r\tz")", u"a\"\\/\b\f\n\r\tz"},
             Escaped{R"("\u00e9\u20AC1")", u"é€1"},
             Escaped{R"("\ud83d\uDE00")", u"😀"},
             Escaped{R"("a\u0000b")", {u"a\0b", 3}},
             Escaped{R"("a\ud800b\udc00")", u"a\uFFFDb\uFFFD"},
             Escaped{R"("\ud800\u0041\ud800\ud83d\ude00")", u"\uFFFDA\uFFFD😀"},
         })
        EXPECT_EQ(String::cast(JsonValue::fromString(text)), String(expected)) << text;
}

TEST(JsonReader, ReplacesWhatIsNotUtf8) {
    std::string const read =
        json_of(JsonDocument::fromString("{\"stra\xDF"
                                         "e\":\"M\xFCnchen\",\"\xFC\":\"é\x84Gru\x93!\"}"));
    EXPECT_EQ(read, "{\"stra\uFFFDe\":\"M\uFFFDnchen\",\"\uFFFD\":\"é\uFFFDGru\uFFFD!\"}");
    EXPECT_EQ(json_of(JsonDocument::fromString(read)), read);
}

TEST(JsonReader, LetsEachClassRefuseTheWrongTopLevel) {
    EXPECT_EQ(error_of(JsonDocument::fromString("5")), "Internal error");
    EXPECT_EQ(error_of(JsonArray::fromString("5")), "The document doesn't contain an array.");
    EXPECT_EQ(error_of(JsonArray::fromString("{}")), "The document doesn't contain an array.");
    EXPECT_EQ(error_of(JsonObject::fromString("[]")), "The document doesn't contain an object.");
    EXPECT_EQ(Float::cast(JsonValue::fromString("5")).value(), 5);
    EXPECT_TRUE(is_none(JsonValue::fromString("nullx")));
}

TEST(JsonPrinter, WritesWhatPythonWrites) {
    JsonObject const tree =
        object_in(R"({"b":[1,[2.5,[]],{}],"a":{"é":"x\u0001\u001f\t\"\\/😀","😀":null,"\uff5e":true},"B":false})");
    // From json.dumps(tree, sort_keys=True, ensure_ascii=False), with indent="\t" and with separators=(",", ":").
    EXPECT_EQ(tree.toString(JsonFormat::SORT_KEYS),
              "{\n\t\"B\": false,\n\t\"a\": {\n\t\t\"é\": \"x\\u0001\\u001f\\t\\\"\\\\/😀\",\n\t\t\"～\": true,\n"
              "\t\t\"😀\": null\n\t},\n\t\"b\": [\n\t\t1,\n\t\t[\n\t\t\t2.5,\n\t\t\t[]\n\t\t],\n\t\t{}\n\t]\n}");
    EXPECT_EQ(json_of(tree),
              R"({"B":false,"a":{"é":"x\u0001\u001f\t\"\\/😀","～":true,"😀":null},"b":[1,[2.5,[]],{}]})");
    EXPECT_EQ(compare_objects_value(object_in(tree.toString()), tree), 0);
}

TEST(JsonPrinter, KeepsSixDecimalsAndWritesNoExponent) {
    JsonArray const numbers{1, 0.5, -0.5, -2.25, 1. / 3, 2.0000004, 1e-7, -1e-7, 1e20, std::nan(""), -HUGE_VAL};
    EXPECT_EQ(json_of(numbers), "[1,0.5,-0.5,-2.25,0.333333,2,0,-0,100000000000000000000,null,null]");
}

TEST(JsonPrinter, PrefersTheNaturalOrderOfKeys) {
    JsonObject const object{{"item10", 1}, {"item2", 2}, {"B", 3}, {"a", 4}, {"b", 5}};
    EXPECT_EQ(json_of(object), R"({"B":3,"a":4,"b":5,"item10":1,"item2":2})");
    EXPECT_EQ(object.toString(JsonFormat::COMPACT | JsonFormat::SORT_KEYS | JsonFormat::SORT_KEYS_NATURAL),
              R"({"a":4,"B":3,"b":5,"item2":2,"item10":1})");
}

TEST(JsonPrinter, PrintsADocumentAsItsContainer) {
    Any const blank = JsonDocument::getClass().allocateInstance();
    JsonObject const object;
    EXPECT_FALSE(call(object, "set", "full", JsonDocument(JsonArray{1})));
    EXPECT_FALSE(call(object, "set", "blank", blank));
    EXPECT_EQ(json_of(object), R"({"blank":null,"full":[1]})");
    EXPECT_EQ(json_of(blank), "");
}

TEST(JsonNesting, TwoHundredLevelsArePrintedCopiedAndCompared) {
    std::string objects = "1";
    for (int level = 0; level < 200; ++level) objects = R"({"a":)" + objects + "}";
    for (std::string const& text : {nested_arrays(200), objects}) {
        JsonDocument const document = JsonDocument::fromString(text).unwrap();
        EXPECT_EQ(json_of(document.clone()), text);
        EXPECT_EQ(compare_objects_value(document, document.clone()), 0);
    }
}

TEST(JsonPrinter, StopsWhereNoMoreIsWanted) {
    EXPECT_EQ(internal::json_print_value(JsonArray{"abcdef", 1}, JsonFormat::COMPACT, 3), "[\"abc\"");
}

TEST(JsonNesting, EndlessDepthIsReadAndReleasedButNotPrintedOrCopied) {
    JsonArray const deep = array_in(nested_arrays(300'000));
    EXPECT_EQ(json_of(deep), "Recursion detected!");
    EXPECT_EQ(error_of(call(deep, "clone")), "Recursion detected!");
    EXPECT_NE(compare_objects_value(deep, array_in(nested_arrays(1000))), 0);
    EXPECT_EQ(error_of(JsonArray::fromString(std::string(300'000, '['))), "Unexpected end of data.");
}

TEST(JsonNesting, AContainerThatHoldsItselfGivesAnError) {
    JsonObject const object;
    ASSERT_FALSE(object.set("self", JsonArray{object, object}).isError());
    EXPECT_EQ(json_of(object), "Recursion detected!");
    EXPECT_EQ(shown(object), "<JsonObject >");
    EXPECT_EQ(error_of(call(object, "deepClone")), "Recursion detected!");
    EXPECT_EQ(error_of(JsonDocument::tryFrom(object)), "Recursion detected!");
    EXPECT_FALSE(object.clear().isError());
}

}  // namespace
}  // namespace quor::test
