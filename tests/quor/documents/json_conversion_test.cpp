#include <cstring>

#include "quor/builtins/enums/JsonFormat.h"
#include "quor/builtins/iteration/Generator.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/builtins/time/Date.h"
#include "quor/core/module/modules.h"
#include "quor/core/type/Type.h"
#include "quor/documents/xml/XmlNode.h"
#include "tests/quor/documents/json_fixtures.h"

namespace quor::test {
namespace {

constexpr int64_t kExactLimit = int64_t{1} << 53;

struct Row {
    Any value;
    char const* expected;
};

TEST(JsonValue, CastTakesOnlyWhatNeedsNoRebuilding) {
    EXPECT_EQ(Float::cast(JsonValue::cast(-kExactLimit)).value(), -9007199254740992.);
    EXPECT_EQ(Float::cast(JsonValue::cast(JsonFormat(JsonFormat::SORT_KEYS))).value(), 2);
    for (Any const& refused : {Any(kExactLimit + 1), Any(UINT64_MAX), list({}), map({}), Any(Undefined())})
        EXPECT_FALSE(JsonValue::cast(refused)) << refused;

    JsonDocument const document(JsonArray{});
    EXPECT_EQ(JsonValue::cast(document).get(), document.get());
    Any const dead = WeakRef_Generic::createInstance(list({}));
    EXPECT_EQ(JsonValue::cast(dead).get(), None().get());
}

TEST(JsonValue, IsANamedTypeOfTheModule) {
    Type const type = Type::cast(get_module("quor").unwrap().propertyValue("JsonValue"));
    ASSERT_EQ(type.get(), JsonValue::getType().get());
    EXPECT_EQ(type.name(), "JsonValue");
    for (Any const& value : {Any(), Any(true), Any(.5), Any("a"), Any(JsonArray()), Any(JsonObject())})
        EXPECT_TRUE(type.matches(value)) << value;
    EXPECT_FALSE(type.matches(list({})));
}

TEST(JsonArray, ConvertsDeeplyOrNotAtAll) {
    for (auto const& [value, expected] : {
             Row{list({1, "a", None(), tuple({true, list({None()})})}), R"([1,"a",null,[true,[null]]])"},
             Row{list({kExactLimit + 1, UINT64_MAX}), "[9007199254740992,18446744073709551616]"},
             Row{list({map({{"a", None()}}), map({{1, 2}})}), R"([{"a":null},[[1,2]]])"},
             Row{list({JsonDocument(JsonArray{1})}), "[[1]]"},
             Row{list({XmlNode("a")}), R"(["<a/>"])"},
             Row{"[1]", "[1]"},
             Row{"[1", "Unexpected end of data."},
             Row{"5", "Internal error"},
             Row{"{}", "none"},
             Row{JsonDocument(JsonObject()), "none"},
             Row{5, "none"},
             Row{list({list({1, Undefined()})}), "none"},
             Row{list({map({{"a", Undefined()}})}), "none"},
         })
        EXPECT_EQ(json_of(JsonArray::tryFrom(value)), expected) << value;
}

TEST(JsonObject, ConvertsMapsWithNonEmptyStringKeys) {
    for (auto const& [value, expected] : {
             Row{map({{"A", 123}, {"B", list({true})}, {"C", None()}}), R"({"A":123,"B":[true],"C":null})"},
             Row{R"({"A":1})", R"({"A":1})"},
             Row{map({{1, 2}}), "none"},
             Row{map({{"", 2}}), "none"},
             Row{map({{"a", list({Undefined()})}}), "none"},
             Row{"[]", "none"},
             Row{list({}), "none"},
         })
        EXPECT_EQ(json_of(JsonObject::tryFrom(value)), expected) << value;
}

TEST(JsonConversion, SharesNestedContainersButCopiesADocument) {
    JsonArray const inner{1};
    JsonArray const shared = JsonArray::tryFrom(list({inner})).unwrap().unwrap();
    JsonArray const copied = JsonArray::tryFrom(JsonDocument(JsonArray{JsonValue(inner)})).unwrap().unwrap();
    JsonDocument const document = JsonDocument::tryFrom(inner).unwrap().unwrap();
    ASSERT_FALSE(inner.append(2.).isError());
    EXPECT_EQ(json_of(shared), "[[1,2]]");
    EXPECT_EQ(json_of(copied), "[[1]]");
    EXPECT_EQ(json_of(document), "[1]");
}

TEST(JsonConversion, ADocumentBecomesAPartOfTheTreeThatItIsPutInto) {
    JsonDocument const document = JsonDocument::fromString(R"({"a":1})").unwrap();
    JsonObject const object;
    JsonArray const array;
    EXPECT_TRUE(is_none(call(object, "set", "limits", document)));
    EXPECT_TRUE(is_none(call(array, "append", document)));
    EXPECT_TRUE(is_none(call(object.deepClone().get("limits"), "set", "a", 2)));
    EXPECT_TRUE(is_none(call(array.deepClone().at(0), "set", "a", 2)));
    EXPECT_EQ(json_of(JsonObject::tryFrom(map({{"copied", object}}))), R"({"copied":{"limits":{"a":1}}})");
    EXPECT_EQ(json_of(array), R"([{"a":1}])");
}

TEST(JsonConversion, FailsOnACycleAndOnTooDeepANesting) {
    Any const cycle = map({});
    ASSERT_FALSE(call(cycle, "set", "self", list({cycle, cycle})));
    EXPECT_EQ(json_of(JsonDocument::tryFrom(cycle)), "none");
    ASSERT_FALSE(call(cycle, "clear"));

    Any nested = 1;
    for (int level = 1; level <= 1000; ++level) {
        nested = map({{"a", nested}});
        if (level == 200) {
            EXPECT_TRUE(JsonObject::cast(JsonObject::tryFrom(nested)));
        }
    }
    EXPECT_EQ(json_of(JsonObject::tryFrom(nested)), "none");
}

TEST(JsonConversion, NeverTakesABrokenIterationForTheWhole) {
    auto const broken = [] { return Generator_Generic::make(closure([]() -> Any { return Error("broken"); })); };
    EXPECT_EQ(json_of(JsonArray::tryFrom(broken())), "broken");
    EXPECT_EQ(json_of(JsonArray::tryFrom(list({broken()}))), "none");
}

TEST(JsonConversion, ArgumentsNeverTurnIntoBooleans) {
    JsonObject const object;
    EXPECT_FALSE(call(object, "set", "list", list({1})));
    EXPECT_FALSE(call(object, "set", "big", list({kExactLimit + 1})));
    EXPECT_TRUE(BadArgument::cast(call(object, "set", "bad", kExactLimit + 1)));
    EXPECT_FALSE(call(object, "extend", map({{"map", map({})}})));
    EXPECT_TRUE(BadArgument::cast(call(object, "set", "bad", Undefined())));
    EXPECT_EQ(json_of(object), R"({"big":[9007199254740992],"list":[1],"map":{}})");
    EXPECT_EQ(json_of(call(object, "get", "absent", list({}))), "[]");

    JsonArray const array;
    EXPECT_FALSE(call(array, "extend", list({1, list({2}), None()})));
    EXPECT_TRUE(Error::cast(call(array, "extend", list({3, Undefined()}))));
    EXPECT_EQ(json_of(array), "[1,[2],null]");
    EXPECT_EQ(json_of(JsonArray::tryFrom(call(array, "__add__", list({4})))), "[1,[2],null,4]");
}

TEST(JsonClasses, AreConstructedFromTextsAndCollections) {
    struct Construction {
        char const* cls;
        Any from;
        char const* expected;
    };
    for (auto const& [cls, from, expected] : {
             Construction{"JsonArray", None(), "[]"},
             Construction{"JsonArray", R"(["A", 123])", R"(["A",123])"},
             Construction{"JsonArray", list({"A", list({123})}), R"(["A",[123]])"},
             Construction{"JsonArray", "{}",
                          "[Option<JsonArray>] Bad option access. [JsonArray] Invalid argument: {}."},
             Construction{"JsonArray", "[", "Unexpected end of data."},
             Construction{"JsonObject", None(), "{}"},
             Construction{"JsonObject", R"({"B": [true]})", R"({"B":[true]})"},
             Construction{"JsonObject", map({{"A", 123}, {"B", list({true})}}), R"({"A":123,"B":[true]})"},
             Construction{"JsonObject", map({{1, 2}}),
                          "[Option<JsonObject>] Bad option access. [JsonObject] Invalid argument: <HashMap"},
             Construction{"JsonDocument", "[1, 2]", "[1,2]"},
             Construction{"JsonDocument", list({1, 2}), "[1,2]"},
             Construction{"JsonDocument", map({{"A", list({1})}}), R"({"A":[1]})"},
             Construction{"JsonDocument", "5", "Internal error"},
             Construction{
                 "JsonDocument", map({{"a", list({1, Date(2000, 1, 2)})}}),
                 "[Option<JsonDocument>] Bad option access. [JsonDocument] Invalid argument: <Date 2000-01-02>."},
         })
        EXPECT_EQ(json_of(call_quor(cls, from)).substr(0, std::strlen(expected)), expected) << cls << ' ' << from;
}

TEST(JsonClasses, ConvertToTheirTextAndADocumentAlsoToItsContainer) {
    JsonArray const array{1};
    JsonDocument const document(array);
    for (Any const& value : {Any(array), Any(document)}) {
        EXPECT_EQ(call(value, "__tryConvertTo__", String::getClass()), "[\n\t1\n]");
        EXPECT_EQ(call(value, "__display__"), "[\n\t1\n]");
        EXPECT_EQ(error_of(call(value, "__tryConvertTo__", Integer::getClass())), "Unsupported conversion");
    }
    EXPECT_EQ(call(array, "__display__", JsonFormat::COMPACT), "[1]");
    EXPECT_EQ(call(document, "__tryConvertTo__", JsonArray::getClass()).get(), array.get());
    EXPECT_TRUE(is_none(call(document, "__tryConvertTo__", JsonObject::getClass())));
    EXPECT_EQ(document.propertyValue("array").get(), array.get());
    EXPECT_TRUE(is_none(document.propertyValue("object")));
    EXPECT_EQ(call(document, "toString", document.propertyValue("COMPACT")), "[1]");
}

}  // namespace
}  // namespace quor::test
