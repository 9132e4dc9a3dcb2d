#include <thread>

#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/type/Type.h"
#include "tests/quor/documents/json_fixtures.h"
#include "tests/support/recorder.h"

namespace quor::test {
namespace {

using Heard = std::vector<std::string>;

TEST(JsonArray, IsAListThatChecksItsItemsAndTellsItsWatchers) {
    JsonArray const array = array_in("[1]");
    recorder const watcher(array);
    EXPECT_FALSE(call(array, "append", "a"));
    EXPECT_EQ(error_of(call(array, "append", Integer::getClass())), "[JsonArray::append] An invalid item.");
    EXPECT_EQ(watcher.take().size(), 1u);
    EXPECT_EQ(array.length(), 2);
    EXPECT_EQ(call(array, "at", -1), "a");
}

TEST(JsonArray, ConvertsEveryItemThatItIsGiven) {
    JsonArray const array;
    EXPECT_FALSE(call(array, "append", 1));
    EXPECT_FALSE(call(array, "append", list({6})));
    EXPECT_FALSE(call(array, "appendAt", 0, 2));
    EXPECT_FALSE(call(array, "set", 1, 5));
    EXPECT_EQ(json_of(array), "[2,5,[6]]");
    EXPECT_EQ(call(array, "contains", 5), true);
    EXPECT_EQ(call(array, "contains", Integer::getClass()), false);
    EXPECT_EQ(call(array, "indexOf", 5), 1);
    EXPECT_EQ(call(array, "lastIndexOf", 2), 0);
    EXPECT_EQ(call(array, "count", list({6})), 1);
    EXPECT_EQ(call(array, "removeAll", 2), 1);
    EXPECT_EQ(call(array, "removeOne", 5), true);
    EXPECT_EQ(json_of(array), "[[6]]");
}

TEST(JsonValue, RefusesAnIntegerThatAFloatWouldChange) {
    constexpr int64_t kLast = int64_t{1} << 53;
    enum class flags : uint64_t { all = UINT64_MAX };
    EXPECT_EQ(JsonValue(-kLast), -9007199254740992.);
    EXPECT_THROW(JsonValue(kLast + 1), Error);
    EXPECT_THROW(JsonValue(UINT64_MAX), Error);
    EXPECT_THROW(JsonValue{flags::all}, Error);
}

TEST(JsonArray, SwapsWithAnArrayOrAConvertedList) {
    JsonArray const array{1}, other{2, 3};
    recorder const watcher(other);
    EXPECT_FALSE(array.swap(other).isError());
    EXPECT_FALSE(array.swap(array).isError());
    EXPECT_EQ(json_of(array) + json_of(other), "[2,3][1]");
    EXPECT_EQ(watcher.take().size(), 1u);

    Any const plain = list({4});
    EXPECT_FALSE(call(array, "swap", plain));
    EXPECT_EQ(json_of(array), "[4]");
    EXPECT_EQ(call(plain, "at", 0), 4);

    EXPECT_EQ(error_of(array.swap(freeze(other))), "Cannot modify frozen value");
    EXPECT_EQ(error_of(call(array, "swap", JsonArray::getClass().allocateInstance())), "An invalid object.");
}

TEST(JsonObject, IsAMapForScripts) {
    JsonObject const object = object_in(R"({"a":1,"b":null})");
    EXPECT_EQ(error_of(call(object, "set", "", 1)), "Empty key.");
    EXPECT_EQ(error_of(call(object, "extend", map({{"c", 1}, {"", 1}}))), "Empty key.");
    EXPECT_TRUE(call(object, "contains", "b").isTrue());
    EXPECT_TRUE(is_none(call(object, "get", "b", 5)));
    EXPECT_TRUE(is_none(call(object, "get", "c")));
    EXPECT_EQ(Float::cast(call(object, "get", "c", 5)).value(), 5);
    EXPECT_EQ(object.propertyValue("__len__"), 2);
    EXPECT_EQ(json_of(JsonArray::tryFrom(object.propertyValue("keys"))), R"(["a","b"])");
    EXPECT_EQ(json_of(JsonArray::tryFrom(object.propertyValue("values"))), "[1,null]");
    EXPECT_EQ(json_of(JsonArray::tryFrom(object)), R"([["a",1],["b",null]])");
    EXPECT_EQ(object.keysType(), String::getType());
    EXPECT_EQ(object.valuesType(), JsonValue::getType());
    EXPECT_EQ(Float::cast(call(object, "remove", "a")).value(), 1);
    EXPECT_TRUE(is_none(call(object, "remove", "a")));
}

TEST(JsonObject, TellsItsWatchersOfEachChangeHoweverItWasMade) {
    JsonObject const parsed = object_in(R"({"a":1})");
    Any const reinitialised = call_quor("JsonObject");
    ASSERT_FALSE(call(reinitialised, "__init__", R"({"a":1})"));
    for (Any const& object : {Any(parsed.clone()), Any(parsed), call_quor("JsonObject", parsed), reinitialised}) {
        recorder const watcher(object);
        for (int repeat = 0; repeat < 2; ++repeat) call(object, "set", "b", 2);
        for (int repeat = 0; repeat < 2; ++repeat) call(object, "remove", "b");
        for (int repeat = 0; repeat < 2; ++repeat) call(object, "clear");
        EXPECT_EQ(watcher.take(), (Heard{"9 b", "10 b", "8"}));
    }
}

TEST(JsonObject, IsNotKeptAliveByItsMap) {
    Any object = JsonObject();
    Any const pairs = object.fieldValue("_pairs");
    WeakRef_Generic const reference = WeakRef_Generic::createInstance(object);
    object = {};
    EXPECT_FALSE(reference.resolve());
    EXPECT_FALSE(pairs.get()->has_watchers());
}

TEST(JsonObject, RefusesChangesOnceFrozen) {
    JsonObject const object = freeze(object_in(R"({"a":1})"));
    EXPECT_FALSE(object.set("a", 1).isError());
    EXPECT_EQ(error_of(object.set("a", 2)), "Cannot modify frozen value");
    EXPECT_EQ(error_of(object.clear()), "Cannot modify frozen value");
    EXPECT_EQ(error_of(JsonObject().swap(object)), "Cannot modify frozen value");
    EXPECT_FALSE(object.remove("a"));
    EXPECT_EQ(json_of(object), R"({"a":1})");
}

TEST(JsonObject, ReadsAsEmptyWhenItWasNeverInitialised) {
    JsonObject const blank = JsonObject::cast(JsonObject::getClass().allocateInstance());
    EXPECT_TRUE(blank.empty());
    EXPECT_EQ(json_of(blank.clone()), "{}");
    EXPECT_EQ(error_of(blank.set("a", 1)), "An invalid object.");
}

TEST(JsonContainers, CloneCopiesEveryLevel) {
    JsonArray const inner{1};
    JsonObject const middle{{"a", inner}};
    JsonDocument const document(JsonArray{middle});
    Any const copies[] = {call(document, "clone"), call(document, "deepClone"), call(document.array(), "clone")};
    ASSERT_FALSE(inner.clear().isError());
    ASSERT_FALSE(middle.set("b", 2).isError());
    for (Any const& copy : copies) EXPECT_EQ(json_of(copy), R"([{"a":[1]}])");
}

TEST(JsonContainers, OppositeSwapsOnTwoThreadsEndAndLoseNothing) {
    auto const swap_both_ways = [](auto const& a, auto const& b) {
        auto const swap_often = [](auto const& first, auto const& second) {
            for (int turn = 0; turn < 5000; ++turn) ASSERT_FALSE(first.swap(second).isError());
        };
        std::thread opposite([&] { swap_often(b, a); });
        swap_often(a, b);
        opposite.join();
        return json_of(a) + json_of(b);
    };
    EXPECT_EQ(swap_both_ways(array_in("[1]"), array_in("[2,3]")), "[1][2,3]");
    EXPECT_EQ(swap_both_ways(object_in(R"({"a":1})"), JsonObject()), R"({"a":1}{})");
}

TEST(JsonContainers, CompareByLengthThenContentAndThroughDocuments) {
    struct Row {
        char const* left;
        char const* right;
        int order;
    };
    for (auto [left, right, order] : {
             Row{"[1,2]", "[1,2,0]", -1},
             Row{"[1,3]", "[1,2]", 1},
             Row{"[[1],null]", "[[1],null]", 0},
             Row{R"({"z":1})", R"({"a":1,"b":1})", -1},
             Row{R"({"a":[1],"b":2})", R"({"b":2,"a":[1]})", 0},
         }) {
        JsonDocument const a = JsonDocument::fromString(left).unwrap(), b = JsonDocument::fromString(right).unwrap();
        EXPECT_EQ(compare_objects_value(a, b), order) << left;
        EXPECT_EQ(compare_objects_value(a.container(), b.container()), order) << left;
    }
    JsonArray const array;
    for (Any const& other : {Any(1), Any(JsonObject()), Any(JsonDocument(JsonObject()))})
        EXPECT_NE(compare_objects_value(array, other), 0) << other;
}

}  // namespace
}  // namespace quor::test
