#include "kestrimor_bindings/schema/KeyValue.h"

#include "kestrimor_bindings/values/ValueCompound.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "tests/support/bindings.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace quor::test {
namespace {

using kestrimor::KeyValue;
using kestrimor::Value;
using qmx::test::TestDatabase;

std::string stored(Any const& store, Any const& key) { return shown(call(call(store, "get", key), "asString")); }

TEST(KeyValueBinding, ATextAndANumberAreDifferentKeysAndPairsSurviveReopening) {
    qmx::test::TempFolder const folder;
    TestDatabase const db = TestDatabase::At(folder / "pairs.db");
    db->create();
    KeyValue const store(db->createKeyValue("s", 0));
    EXPECT_FALSE(call(store, "insert", "5", Value("text"_string)));
    EXPECT_FALSE(call(store, "insert", 5, "number"));
    call(store, "upsert", "k", 1);
    call(store, "upsert", "k", Value(2));
    EXPECT_EQ(error_of(call(store, "insert", "k", 3)), "Unhandled exception.");
    db->close();

    char const* const script =
        "import sqlite3, sys; print(*sqlite3.connect(sys.argv[1]).execute("
        "'SELECT value FROM \"kestrimor$pairs$s\" ORDER BY value'))";
    EXPECT_EQ(qmx::test::OutputOf(qmx::test::Python(script, {folder / "pairs.db"})), "(2,) ('number',) ('text',)\n");

    db->open();
    KeyValue const reopened(db->keyValue("s"));
    EXPECT_EQ(shown(reopened.propertyValue("pairCount")), "3");
    EXPECT_EQ(stored(reopened, "5"), "'text'");
    EXPECT_EQ(stored(reopened, 5), "'number'");
    call(reopened, "update", "k", 4);
    EXPECT_EQ(stored(reopened, "k"), "'4'");
    EXPECT_EQ(shown(call(reopened, "delete", "k")), shown(true));
    EXPECT_EQ(shown(call(reopened, "delete", "k")), shown(false));

    Value const absent = Value::cast(call(reopened, "get", "k"));
    EXPECT_TRUE(absent.isNull());
    EXPECT_EQ(absent.type(), Value(true).type());
    EXPECT_EQ(items_of(reopened.propertyValue("keyStructure")), "");
}

TEST(KeyValueBinding, ADecimalIsKeptAsTheNumberThatSqlTakesItForButFoundByItsText) {
    TestDatabase const db;
    KeyValue const store(db->createKeyValue("s", 0));
    auto const decimal = [](char const* text) -> Any { return Decimal::fromString(text).unwrap(); };
    call(store, "upsert", "price", decimal("9.50"));
    call(store, "upsert", 1, list({"net", tuple({decimal("9.50"), decimal("7"), decimal("0.00001")})}));
    EXPECT_EQ(shown(call(call(store, "get", "price"), "toScriptValue")), "9.5");
    EXPECT_EQ(shown(call(store, "get", 1)), "<ValueArray ['net', <ValueArray [9.5, 7, '0.00001']>]>");

    call(store, "upsert", decimal("9.50"), "found");
    EXPECT_EQ(stored(store, "9.5"), "'found'");
    Any const cycle = list({decimal("9.50")});
    call(cycle, "append", cycle);
    EXPECT_TRUE(Error::cast(call(store, "upsert", "cycle", cycle)));
    call(cycle, "clear");
}

TEST(KeyValueBinding, MomentsThatWouldBecomeOneKeyAreRefused) {
    TestDatabase const db;
    KeyValue const store(db->createKeyValue("s", 0));
    auto const moment = [](char const* text) -> Any { return DateTime::fromISOString(text).unwrap(); };
    Any const exact = moment("2024-01-31T12:00:00.123");
    Any const cut = moment("2024-01-31T12:00:00.123456");
    for (char const* const method : {"insert", "update", "upsert"})
        for (Any const& key : {cut, tuple({"sensor", cut})})
            EXPECT_THAT(error_of(call(store, method, key, 1)), testing::StartsWith("Parts of a millisecond")) << method;
    EXPECT_THAT(error_of(call_kestrimor("ValueCompound", list({"sensor", cut}))),
                testing::StartsWith("Parts of a millisecond"));
    for (Any const& key : {exact, tuple({"sensor", exact}), call_kestrimor("ValueCompound", list({"sensor", exact}))}) {
        EXPECT_FALSE(call(store, "insert", key, cut));
        EXPECT_EQ(shown(call(call(store, "get", key), "toScriptValue")), "<DateTime 2024-01-31T12:00:00.123>");
    }
    // A program may have stored it without its parts of a millisecond before.
    EXPECT_EQ(shown(call(store, "delete", cut)), shown(true));
}

TEST(KeyValueBinding, AKeyMadeByTheStructureFindsItsPair) {
    TestDatabase const db;
    KeyValue const store(db->createKeyValue("grid", qmx::String("LLong, Double"), 0));
    std::string structure;
    for (auto const& type : List<kestrimor::FIELD_TYPE>::cast(store.propertyValue("keyStructure")))
        structure += shown(type.propertyValue("name"));
    EXPECT_EQ(structure, "'LLong''Double'");
    EXPECT_EQ(shown(store.propertyValue("kind").propertyValue("name")), "'WithKey'");

    auto const key_for = [&](int64_t number) {
        Any const key = call(store, "makeNewKeyByStructure");
        EXPECT_TRUE(kestrimor::ValueCompound::cast(key));
        EXPECT_FALSE(call(key, "assign", call_kestrimor("ValueCompound", list({number, 0.5}))));
        return key;
    };
    EXPECT_FALSE(call(store, "insert", key_for(1), "first"));
    EXPECT_FALSE(call(store, "insert", key_for(2), "second"));
    EXPECT_EQ(stored(store, key_for(1)), "'first'");
    EXPECT_EQ(stored(store, key_for(2)), "'second'");
}

}  // namespace
}  // namespace quor::test
