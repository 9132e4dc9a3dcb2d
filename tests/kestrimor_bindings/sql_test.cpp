#include <sys/mman.h>

#include "kestrimor_bindings/sql/QueryResult.h"
#include "kestrimor_bindings/sql/SqlStatement.h"
#include "kestrimor_bindings/sql/parameters.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/class/builders/class_builder.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

using kestrimor::Database;
using kestrimor::Value;

/// An iterator that gives 1 and 2 and then fails.
Any failing_iterator() {
    internal::class_builder c("Failing");
    c.extends<I_Iterator<Any>>();
    auto const next = [count = std::make_shared<int>()](Any const&) -> Any {
        return ++*count <= 2 ? Any(*count) : Error("The source broke."_string);
    };
    c.method("next", closure(next)).overrides<I_Iterator<Any>>();
    return c.unwrap()();
}

class Sql : public testing::Test {
protected:
    std::string pairs() const { return selected(db, "SELECT * FROM pairs"); }

    Database const db = memory_database("CREATE TABLE pairs(a, b)");
    String const insert = "INSERT INTO pairs VALUES (?, ?)";
    Any const statement = call(db, "createStatement", insert);
};

TEST_F(Sql, AStatementRunsOnceForEachBoundRowUntilInitForgetsThem) {
    EXPECT_FALSE(call(statement, "bind", list({0, 0})));
    EXPECT_FALSE(call(statement, "init"));
    call(statement, "bind", list({1, "a"}));
    EXPECT_FALSE(call(statement, "addBindRow"));
    call(statement, "bind", tuple({2, None()}));
    EXPECT_EQ(shown(call(statement, "sqlExecute")), "2");
    EXPECT_EQ(pairs(), "1,a;2,NULL");

    EXPECT_EQ(text_of(statement.propertyValue("query")), insert.c_str());
    EXPECT_EQ(Database::cast(statement.propertyValue("database")).pointer(), db.pointer());
}

TEST_F(Sql, BytesThatTheEngineCannotCountAreRefusedAndNotCut) {
    constexpr int64_t kSize = (int64_t{1} << 32) + 1;
    void* const bytes = mmap(nullptr, kSize, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    ASSERT_NE(bytes, MAP_FAILED);
    Any const huge = ByteArray::fromRawDataUnsafe(static_cast<unsigned char const*>(bytes), kSize);
    EXPECT_EQ(error_of(call(statement, "bindBinary", 1, huge)), "The data is too long.");
    munmap(bytes, kSize);
}

TEST_F(Sql, EachTypedBindingKeepsItsValue) {
    constexpr unsigned char kBytes[] = {0, 0xff};
    Any const quote = call(db, "createStatement", "SELECT quote(?)"_string);
    struct Row {
        char const* method;
        Any value;
        char const* expected;
    };
    for (auto const& [method, value, expected] :
         {Row{"bindBool", true, "1"}, Row{"bindInt", INT64_MIN, "-9223372036854775808"}, Row{"bindDouble", 1.5, "1.5"},
          Row{"bindString", "a'𝄞", "'a''𝄞'"}, Row{"bindBinary", ByteArray(kBytes, 2), "X'00FF'"},
          Row{"bindBinary", ByteArray(), "X''"}, Row{"bindValue", Value(7), "7"}}) {
        EXPECT_FALSE(call(quote, method, 1, value)) << method;
        EXPECT_EQ(rows_of(call(quote, "sqlSelect")), expected) << method;
    }
    call(quote, "bindNull", 1);
    EXPECT_EQ(rows_of(call(quote, "sqlSelect")), "NULL");
    for (int64_t const index : {-1L, 4294967296L}) EXPECT_TRUE(BadArgument::cast(call(quote, "bindNull", index)));
}

TEST_F(Sql, WhatHasNoCounterpartIsRefused) {
    Any const one = "INSERT INTO pairs(a) VALUES (?)"_string;
    Any const byte = ByteArray(1, 'x');
    for (Any const& item : std::initializer_list<Any>{closure([] {}), map({{"", 1}}), map({{1, 2}}),
                                                      map({{"when", closure([] {})}}), db}) {
        EXPECT_EQ(error_of(call(db, "sqlExecute", one, list({item}))), error_of(call_kestrimor("Value", item))) << item;
        EXPECT_THAT(error_of(call(statement, "bind", list({1, item}))), testing::StartsWith("Invalid argument: "));
    }
    for (Any const& whole : {Any("x"), Any(""), byte}) {
        EXPECT_THAT(error_of(call(db, "sqlExecute", one, whole)), testing::StartsWith("Invalid argument: ")) << whole;
        EXPECT_THAT(error_of(call(statement, "bind", whole)), testing::StartsWith("Invalid argument: ")) << whole;
    }
    EXPECT_EQ(error_of(call(db, "sqlExecute", one, map({{"a", 1}}))), "Values go by position: give them in a list.");
    for (char const* method : {"bindString", "bindInt", "bindDouble", "bindBool", "bindBinary"})
        for (Any const& null : {Any(), Any(Undefined()), Any(Value(None()))})
            EXPECT_TRUE(BadArgument::cast(call(statement, method, 1, null))) << method << null;
    for (char const* method : {"sqlExecute", "sqlQuery", "sqlSelect", "createStatement"})
        for (Any const& null : {Any(), Any(Undefined()), Any(Value(None()))})
            EXPECT_TRUE(BadArgument::cast(call(db, method, null))) << method << null;
    for (uint64_t const number : {uint64_t{1} << 63, UINT64_MAX})
        EXPECT_TRUE(BadArgument::cast(call(statement, "bindInt", 1, number))) << number;
    EXPECT_EQ(pairs(), "");
}

TEST_F(Sql, AValueIsBoundAsItself) {
    call(db, "sqlExecute", insert, list({Value(7), None()}));
    EXPECT_EQ(pairs(), "7,NULL");

    Value const array = Value::tryFrom(list({1, 2})).unwrap();
    auto const parameters = kestrimor::to_parameters(I_Iterable_Generic::cast(list({array})));
    EXPECT_EQ(*parameters->begin(), array.pointer());
}

TEST_F(Sql, ADecimalIsTheNumberThatSqlWritesLikeItHoweverItIsGiven) {
    Any const query = call(db, "createStatement", "SELECT quote(?)"_string);
    Any const table = call(db, "table", "pairs"_string);
    for (auto const& [number, expected] : {std::pair("10.5", "10.5"),
                                           {"-12345678901234.5", "-12345678901234.5"},
                                           {"0.000123456789012345", "0.000123456789012345"},
                                           {"7", "7"},
                                           {"123456789012345.5", "'123456789012345.5'"},
                                           {"0.00001", "'0.00001'"}}) {
        Decimal const decimal = Decimal::fromString(number).unwrap();
        call(query, "bind", list({decimal}));
        EXPECT_EQ(rows_of(call(query, "sqlSelect")), expected);
        call(query, "bindValue", 1, decimal);
        EXPECT_EQ(rows_of(call(query, "sqlSelect")), expected);
        call(query, "init");
        call(call(table, "field", "a"_string), "setValue", decimal);
        call(table, "addRecord");
        EXPECT_EQ(selected(db, "SELECT quote(a) FROM pairs ORDER BY rowid DESC LIMIT 1"), expected);
    }
}

TEST_F(Sql, NothingRunsWhenTheParametersFail) {
    EXPECT_EQ(error_of(call(db, "sqlExecute", insert, failing_iterator())), "The source broke.");
    EXPECT_EQ(error_of(call(statement, "bind", failing_iterator())), "The source broke.");
    EXPECT_EQ(error_of(call(db, "sqlExecute", insert, list({1, Error("No item."_string)}))), "No item.");
    EXPECT_TRUE(BadArgument::cast(call(db, "sqlExecute", insert, 5)));
    EXPECT_EQ(pairs(), "");
}

TEST_F(Sql, BadSqlGivesAnErrorCausedByTheEngineAndLeavesTheDatabaseUsable) {
    Any const result = call(db, "sqlExecute", "DELETE FROM nowhere"_string);
    ASSERT_EQ(error_of(result), "Unhandled exception.");
    EXPECT_THAT([&] { std::rethrow_exception(Error::cast(result).cause()); }, qmx::test::FailsWith("nowhere"));
    EXPECT_EQ(shown(call(db, "sqlExecute", insert, list({1, 2}))), "1");
}

TEST_F(Sql, AQueryGivesACountOrACursor) {
    call(db, "sqlExecute", "INSERT INTO pairs VALUES (1, 'a'), (2, 'b')"_string);
    Any const update = call(db, "sqlQuery", "UPDATE pairs SET a = a + 10"_string);
    EXPECT_EQ(shown(update.propertyValue("type")), "4");
    EXPECT_EQ(shown(call(update, "asULong")), "2");

    Any const select = call(db, "sqlQuery", "SELECT b FROM pairs WHERE a = ?"_string, 1, 2, 1, list({12}));
    EXPECT_EQ(shown(select.propertyValue("type")), "1");
    EXPECT_EQ(rows_of(call(select, "asCursor")), "b");
    EXPECT_EQ(shown(db.propertyValue("cursorCount")), "1");
    EXPECT_EQ(rows_of(call(db, "cursor", 1)), "b");
    EXPECT_EQ(error_of(call(call(db, "cursor", 2), "firstRecord")), "Empty pointer.");

    Any const create = call(db, "createStatement", "CREATE TABLE more(a)"_string);
    EXPECT_TRUE(BadArgument::cast(call(create, "sqlQueryEx", 65536)));
    Any const created = call(create, "sqlQueryEx", 5);
    EXPECT_EQ(shown(created.propertyValue("options")), "5");
    EXPECT_EQ(created.propertyValue("flags").get(), constant("QUERY_FLAGS", "SchemaWasModified").get());
}

TEST(QueryResult, OneMadeByAScriptIsEmptyAndKeepsSixteenBitsOfItsOptions) {
    Any const empty = call_kestrimor("QueryResult");
    EXPECT_EQ(shown(empty.propertyValue("type")), "0");
    EXPECT_EQ(items_of(empty.propertyValue("warnings")), "");
    EXPECT_EQ(error_of(call(call(empty, "asCursor"), "firstRecord")), "Empty pointer.");
    for (auto const& [given, kept] : {std::pair(7, "7"), std::pair(65537, "1"), std::pair(-1, "65535")})
        EXPECT_EQ(shown(call_kestrimor("QueryResult", given).propertyValue("options")), kept) << given;
}

TEST(QueryResult, ShowsAllThatTheEngineStored) {
    auto const outcome = qmx::make_smart<qmx::ksql::QueryResult>(7);
    outcome->put_AsBoolean(true);
    outcome->put_AsString("text");
    outcome->put_Explanation("plan");
    outcome->put_LastRecID(9);
    outcome->SetFlags(qmx::ksql::SchemaWasModified);
    outcome->SetFlags(qmx::ksql::DatabaseWasChanged);
    outcome->get_Warnings()->AddItem("w");
    outcome->get_Tunes()->AddItem("t");
    outcome->get_Outputs()->AddItem("o");

    Any const result = kestrimor::QueryResult(outcome);
    EXPECT_EQ(call(result, "asBoolean").get(), Any(true).get());
    EXPECT_EQ(text_of(call(result, "asString")), "text");
    EXPECT_EQ(kestrimor::QUERY_FLAGS::cast(result.propertyValue("flags")).value(), 3);
    for (auto const& [name, text] : {std::pair("type", "10"), {"explanation", "plan"}, {"lastRecID", "9"}})
        EXPECT_EQ(text_of(result.propertyValue(name)), text) << name;
    for (auto const& [name, text] : {std::pair("warnings", "w"), {"tunes", "t"}, {"outputs", "o"}})
        EXPECT_EQ(text_of(call(result.propertyValue(name), "at", 0)), text) << name;
}

}  // namespace
}  // namespace quor::test
