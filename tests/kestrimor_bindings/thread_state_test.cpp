#include <thread>

#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

using kestrimor::Database;
using kestrimor::Value;

void on_another_thread(std::function<void()> const& body) { std::thread(body).join(); }

TEST(ThreadState, ServerModeRefusesTheLocalMembersOnItsThreadOnly) {
    Database const db = memory_database(), target = memory_database();
    on_another_thread([&] {
        Database::setServerMode(true);
        std::pair<char const*, Any> const refused[] = {
            {"constructor", call_kestrimor("Database")},
            {"create", call(db, "create")},
            {"open", call(db, "open")},
            {"close", call(db, "close")},
            {"clone to a database", call(db, "cloneDB", target, true)},
            {"clone to a location", call(db, "cloneDB", "/no/such/copy.kmb"_string, true)},
            {"location", db.setPropertyValue("location", "/no/such")},
            {"mode", db.setPropertyValue("mode", 1)},
            {"rbJournalFolder", db.setPropertyValue("rbJournalFolder", "/no/such")}};
        for (auto const& [member, result] : refused)
            EXPECT_EQ(error_of(result), "Unable to use this method on a server.") << member;

        EXPECT_TRUE(BadArgument::cast(db.setPropertyValue("location", list({}))));
        EXPECT_TRUE(kestrimor::DB_MODE::cast(db.propertyValue("mode")));
        EXPECT_FALSE(call(db, "compact"));
        EXPECT_EQ(selected(db, "SELECT 1"), "1");

        on_another_thread([&] { EXPECT_FALSE(call(db, "close")); });
    });
    EXPECT_FALSE(Database::isServerMode());
}

TEST(ThreadState, TheCurrentDatabaseBelongsToOneThreadAndIsHeldWeakly) {
    auto const current = [] { return kestrimor_member("database"); };
    EXPECT_FALSE(current());
    {
        Any const db = memory_database();
        Database::setCurrentDatabase(Database::cast(db));
        EXPECT_EQ(current().get(), db.get());
        on_another_thread([&] { EXPECT_FALSE(current()); });

        Database::setCurrentDatabase(None());
        EXPECT_FALSE(current());
        Database::setCurrentDatabase(Database::cast(db));
    }
    EXPECT_FALSE(current());
}

TEST(SharedValues, ThreadsTakeTurnsAtOneObjectAndAtTwo) {
    constexpr int kRounds = 100;
    Any const text = call_kestrimor("Value", "text"_string), other = call_kestrimor("Value", "other"_string);
    Any const array = call_kestrimor("ValueArray");
    Any const compound = call_kestrimor("ValueCompound", list({list({1}), 2}));
    Any const member = call(compound, "at", 0);  // Shared with the compound.
    Any const rows = call_kestrimor("RowSet"), more = call_kestrimor("RowSet");

    // Each of the two threads has the two objects of an operation in another order.
    auto const work = [&](Any const& a, Any const& b, Any const& left, Any const& right, int first_id) {
        for (int round = 0; round < kRounds; ++round) {
            call(a, "setString", "x"_string.repeated(round));
            call(a, "assign", b);
            call(a, "compare", b);
            call(a, "toScriptValue");
            call(array, "append", a);
            call(array, "at", -1);
            call(member, "append", round);
            call(compound, "clone");
            call(left, "insert", first_id + 2 * round);
            call(left, "unionInPlace", right);
            call(left, "union", right);
            for (Any const& id : convert_to<I_Iterable_Generic>(right).unwrap()) static_cast<void>(id);
        }
    };
    std::thread second([&] { work(other, text, more, rows, 2); });
    work(text, other, rows, more, 1);
    second.join();

    EXPECT_EQ(array.propertyValue("__len__"), 2 * kRounds);
    EXPECT_EQ(member.propertyValue("__len__"), 2 * kRounds + 1);
    EXPECT_EQ(call(rows, "union", more).propertyValue("__len__"), 2 * kRounds);
}

TEST(SharedSelection, OnlyWhatWasSelectedIsDeletedWhileTheSelectionGrows) {
    Any const db = memory_database(
        "CREATE TABLE t (id INTEGER PRIMARY KEY, parent REFERENCES t); "
        "WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 2000) INSERT INTO t (id) "
        "SELECT i FROM n");
    Any const table = call(db, "table", "t"_string), link = call(table, "link", 1), rows = call_kestrimor("RowSet");
    std::thread other([&] {
        for (int id = 1; id < 2000; id += 2) call(rows, "insert", id);
    });
    for (int round = 0; round < 20; ++round) {
        EXPECT_FALSE(Error::cast(call(link, "findLinkedAsBitSet", rows, table, table)));
        EXPECT_FALSE(Error::cast(call(table, "deleteAllRecords", rows)));
    }
    other.join();
    EXPECT_EQ(selected(db, "SELECT count(*) FROM t WHERE id % 2 = 0"), "1000");
}

TEST(SharedIterator, GivesEachItemToOneThread) {
    constexpr int64_t kCount = 20000;
    List<Integer> const items;
    for (int64_t item = 1; item <= kCount; ++item) items.append(item).unwrap();
    Any const db = memory_database(
        "CREATE TABLE t (a); "
        "WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 20000) INSERT INTO t SELECT i "
        "FROM n");
    for (Any const& shared : {Any(items), call(call(db, "table", "t"_string), "selectAllRecords")}) {
        I_Iterator_Generic const iterator = I_Iterable_Generic::cast(shared).iter();
        std::atomic<int64_t> sum = 0;
        auto const take_all = [&] {
            while (auto const item = Integer::cast(iterator.next())) sum += item.value();
        };
        std::thread other(take_all);
        take_all();
        other.join();
        EXPECT_EQ(sum, kCount * (kCount + 1) / 2) << shown(shared).substr(0, 20);
    }
}

TEST(SharedRows, EachThreadGetsTheRecordsThatItAsksFor) {
    Any const db = memory_database();
    Any const rows = call(db, "sqlSelect",
                          "WITH RECURSIVE n (i) AS (VALUES (0) UNION ALL SELECT i + 1 FROM n WHERE i < 99) "
                          "SELECT i, replace(hex(zeroblob(20)), '00', i) AS text FROM n"_string);
    auto const read = [&] {
        for (int round = 0; round < 2000; ++round) {
            Any const row = call(rows, "at", round % 100);
            EXPECT_EQ(call(row, "get", "i"_string), round % 100);
            EXPECT_EQ(String::cast(call(row, "get", "text"_string)), String(std::to_string(round % 100)).repeated(20));
        }
    };
    std::thread other(read);
    read();
    other.join();
}

TEST(SharedRecord, IsReadWholeWhileAnotherThreadMoves) {
    // The text of record n is as long as 100 n, and consists of the n-th letter.
    Any const db = memory_database(
        "CREATE TABLE t (text); "
        "WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 26) "
        "INSERT INTO t SELECT replace(hex(zeroblob(100 * i)), '00', char(96 + i)) FROM n");
    for (Any const& records : {call(db, "table", "t"_string), call(db, "sqlSelect", "SELECT * FROM t"_string)}) {
        call(records, "firstRecord");
        std::jthread const mover([&](std::stop_token const& stop) {
            while (!stop.stop_requested())
                if (call(records, "nextRecord") == false) call(records, "firstRecord");
        });
        for (int round = 0; round < 2000; ++round) {
            std::string const text = String::cast(call(call(records, "field", 1), "value")).c_str();
            ASSERT_EQ(text, std::string(100 * (text.at(0) - 'a' + 1), text.at(0)));
        }
    }
}

TEST(SharedRecord, GivesAndTakesValuesWhileAnotherThreadMovesOrRenames) {
    Any const db =
        memory_database("CREATE TABLE one (a); CREATE TABLE two (a); INSERT INTO one VALUES (1), (hex(zeroblob(99)))");
    Any const one = call(db, "table", "one"_string), two = call(db, "table", "two"_string);
    Any const source = call(one, "field", 1), target = call(two, "field", 1);
    auto const work = [](Any const& records, Any const& from, Any const& to) {
        for (int round = 0; round < 500; ++round) {
            if (call(records, "nextRecord") == false) call(records, "firstRecord");
            EXPECT_FALSE(Error::cast(call(to, "assign", from)));
            from.setPropertyValue("name", String("abc").repeated(round % 20 + 1));
            EXPECT_TRUE(String::cast(to.propertyValue("name")).startsWith("a"));
        }
    };
    std::thread other([&] { work(one, source, target); });
    work(two, target, source);
    other.join();
}

TEST(SharedLocation, ItsPathCanBeSetByThreads) {
    Any const place = call_kestrimor("Location", "a"_string);
    auto const rename = [&](char const* letter) {
        for (int length = 1; length < 1000; ++length)
            EXPECT_FALSE(Error::cast(place.setPropertyValue("path", String(letter).repeated(length % 100 + 1))));
    };
    std::thread other(rename, "a");
    rename("b");
    other.join();
}

TEST(SharedValues, OneInUseOutlivesTheFieldThatHeldIt) {
    constexpr int kRounds = 300;
    Any const value = call_kestrimor("Value", 7);
    std::thread second([&] {
        for (int round = 0; round < kRounds; ++round)
            Value::kField.store(value, Value::kField.raw(call_kestrimor("Value", 7)));
    });
    for (int round = 0; round < kRounds; ++round) EXPECT_EQ(call(value, "toScriptValue"), 7);
    second.join();
}

}  // namespace
}  // namespace quor::test
