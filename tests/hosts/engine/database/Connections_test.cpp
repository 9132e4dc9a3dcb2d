#include <sqlite3.h>
#include <sys/stat.h>

#include <array>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

#include "QMX/publ/Sql/Results/QueryResult.h"
#include "QMX/publ/Sql/Schema/FieldCreation.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"
#include "tests/support/qmx/Unprivileged.h"

namespace qmx::test {
namespace {

/// Two connections to one file with an empty table `t`.
class Connections : public testing::Test {
protected:
    Connections() {
        db->create();
        db.Run("CREATE TABLE t (a)");
        other->open();
    }

    void Query(char const* sql) { db.sql->sqlQuery(sql, ksql::kClientSide, ksql::kReadOnly, ksql::kRandom, nullptr); }

    /// The query's records in the file and its log as a crash would leave them.
    std::string RowsAfterACrash(char const* query) const {
        for (std::string const file : {"", "-wal"}) folder.Write("crashed" + file, folder.Read("db" + file));
        auto const crashed = TestDatabase::At(folder / "crashed");
        crashed->open();
        return crashed.Rows(query);
    }

    TempFolder const folder;
    TestDatabase const db = TestDatabase::At(folder / "db");
    TestDatabase const other = TestDatabase::At(folder / "db");
};

TEST_F(Connections, EveryFirstChangeOfATransactionWaitsForItsTurn) {
    db->setSchemaVersion(7);
    db.Run("CREATE TABLE a (id INTEGER PRIMARY KEY); CREATE TABLE b (a REFERENCES a)");
    db.Run("INSERT INTO a VALUES (2); INSERT INTO b VALUES (NULL); CREATE TEMP TABLE w (a)");
    auto const table = db->table("t");
    auto const temporary = db->table("w");
    std::pair<char const*, std::function<void()>> const changes[] = {
        {"query", [&] { Query("INSERT INTO t VALUES (1)"); }},
        {"record", [&] { table->AddRecord(); }},
        {"edit", [&] { table->Field("a")->SetValue(ValueOf(kTypeLong, "5")), table->UpdateRecord(0); }},
        {"all records", [&] { table->DeleteAllRecords(nullptr); }},
        {"table", [&] { db->createTable("u", kTblPermanent, kStorage_Default, kTable_Separate); }},
        {"field", [&] { CreateNumericField(table, "b", kTypeLong, kField_Nullable, ""); }},
        {"index", [&] { table->Field("b")->put_IsIndexed(true); }},
        {"no field", [&] { table->DropField(table->Field("b")); }},
        {"store", [&] { db->createKeyValue("first", 0); }},
        {"second store", [&] { db->createKeyValue("second", 0); }},
        {"type", [&] { db->createType("color", vcEnumeratedType); }},
        {"second type", [&] { db->createType("size", vcEnumeratedType); }},
        {"link", [&] { db->link("b_a")->LinkRecords(std::array{2u, 1u}.data()); }},
        {"no linked records",
         [&] { db->link("b_a")->DeleteLinkedRecords(2, db->table("a"), false, kFromParentToChild); }},
        {"no table", [&] { db->dropTable(db->table("u")); }},
        {"undone step",
         [&] { db.Run("SAVEPOINT s; CREATE TEMP TABLE v (a); ROLLBACK TO s; INSERT INTO t (a) VALUES (1)"); }},
        {"undone name",
         [&] {
             db.Run("SAVEPOINT s");
             temporary->put_Name("x");
             db.Run("ROLLBACK TO s; INSERT INTO t (a) VALUES (1)");
         }},
        {"after a temporary column",
         [&] { db.Run("CREATE TEMP TABLE v (a); ALTER TABLE v ADD b; INSERT INTO t (a) VALUES (1); DROP TABLE v"); }},
    };
    for (auto const& [name, change] : changes) {
        other.Run("BEGIN IMMEDIATE; INSERT INTO t (a) VALUES (0)");
        db.Run("BEGIN");
        std::jthread const writer([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            other.Run("COMMIT");
        });
        EXPECT_NO_THROW(change()) << name;
        db.Run("COMMIT");
    }
    EXPECT_EQ(db->tableCount(), 4u);
    EXPECT_EQ(db->schemaVersion(), 7);
    EXPECT_EQ(temporary->get_Name(), "w");
}

TEST_F(Connections, ARollbackLeavesTheFieldsAsTheyAreWhoeverIsWriting) {
    db.Run("INSERT INTO t VALUES (100)");
    auto const table = db->table("t");
    table->FirstRecord();
    I_Value_Ptr const balance = table->Field("a")->get_Value(kAccess_ForUpdate);
    auto const rollBack = [&] {
        db.Run("BEGIN");
        balance->put_Long(95);
        other.Run("BEGIN EXCLUSIVE");
        db.Run("ROLLBACK");
        EXPECT_EQ(balance->get_Long(), 95);
        other.Run("COMMIT");
    };
    rollBack();
    EXPECT_EQ(table->get_RecID(), 1u);
    EXPECT_THAT([&] { table->UpdateRecord(0); }, FailsWith("after a rollback, find the record of t again"));
    table->SetBlank(kAccess_ForAdd);
    rollBack();
    EXPECT_EQ(table->AddRecord(), 2u);
}

TEST_F(Connections, ARollbackWaitsForNobodyAndReadsNoTableThatIsGone) {
    db.Run("INSERT INTO t VALUES (1); CREATE TABLE u (a); INSERT INTO u VALUES (1); CREATE TEMP TABLE scratch (a)");
    auto const table = db->table("t");
    table->FirstRecord();
    I_Value_Ptr const kept = table->Field("a")->get_Value(kAccess_ForUpdate);
    db->table("u")->FirstRecord();
    db.Run("PRAGMA busy_timeout = 0; BEGIN; INSERT INTO scratch VALUES (1)");
    other.Run("DROP TABLE u; BEGIN EXCLUSIVE");
    db.Run("ROLLBACK");
    EXPECT_EQ(kept->get_Long(), 1);
    other.Run("COMMIT; PRAGMA journal_mode = WAL; CREATE TABLE v (a); INSERT INTO v VALUES (1)");
    db->table("v")->FirstRecord();
    db.Run("BEGIN; SELECT * FROM t; INSERT INTO scratch VALUES (1)");
    other.Run("DROP TABLE v; UPDATE t SET a = 2");
    db.Run("ROLLBACK");
    EXPECT_EQ(table->get_RecID(), 1u);
    EXPECT_FALSE(db->table("v"));
}

TEST_F(Connections, TablesFollowTheRollbackOfACommitThatFails) {
    db.Run("PRAGMA journal_mode = WAL; INSERT INTO t VALUES ('old'); BEGIN; UPDATE t SET a = 'new'");
    auto const table = db->table("t");
    table->FirstRecord();
    std::filesystem::rename(folder / "db", folder / "away");
    EXPECT_THAT([&] { db.Run("COMMIT"); }, FailsWith("removed or replaced"));
    EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("after a rollback, find the record of t again"));
}

TEST_F(Connections, NoRecordIsTakenForTheOneThatHasItsNumberNow) {
    std::function<void(I_Table&)> const changes[] = {[](I_Table& table) { table.UpdateRecord(0); },
                                                     [](I_Table& table) { table.DeleteRecord(table.get_RecID()); }};
    auto const table = db->table("t");
    for (auto const& change : changes) {
        db.Run("DELETE FROM t; INSERT INTO t VALUES ('one'), ('two'), ('three')");
        table->put_RecID(2);
        other.Run("UPDATE t SET a = 'drei' WHERE a = 'three'");
        table->Field("a")->SetValue(ValueOf(kTypeText, "zwei"));
        table->UpdateRecord(0);
        table->Field("a")->SetValue(ValueOf(kTypeText, "mine"));
        other.Run("DELETE FROM t WHERE a = 'one'");
        other->compact();
        EXPECT_THAT([&] { change(*table); }, FailsWith("not as it was read any more: read it again"));
        EXPECT_EQ(db.Rows("SELECT * FROM t"), "zwei;drei");
        other.Run("ALTER TABLE t RENAME a TO rowid; UPDATE t SET rowid = 3 - _rowid_");
        table->DeleteRecord(1);
        EXPECT_EQ(db.Rows("SELECT * FROM t"), "1");
        EXPECT_FALSE(table->IsRecordExists(1));
        other.Run("ALTER TABLE t RENAME rowid TO a");
    }

    db.Run("DELETE FROM t; INSERT INTO t VALUES ('one'), ('two'), ('three')");
    table->put_RecID(2);
    other.Run("DELETE FROM t WHERE a = 'one'");
    other->compact();
    table->Field("a")->SetValue(ValueOf(kTypeText, "all"));
    table->UpdateAllRecords(nullptr);
    EXPECT_THAT([&] { table->DeleteRecord(0); }, FailsWith("no current record"));
}

TEST_F(Connections, ABlankRecordIsStoredUnderTheNumberOfAnyRecord) {
    db.Run("INSERT INTO t VALUES (1), (2)");
    auto const table = db->table("t");
    for (unsigned const number : {1u, 2u}) {
        table->put_RecID(1);
        other.Run("INSERT INTO t VALUES (3)");
        table->SetBlank(kAccess_ForUpdate);
        table->Field("a")->SetValue(ValueOf(kTypeLong, "7"));
        table->UpdateRecord(number);
    }
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "7;7;3;3");

    table->put_RecID(1);
    other.Run("INSERT INTO t VALUES (3)");
    table->SetBlank(kAccess_ForUpdate);
    EXPECT_THAT([&] { table->UpdateRecord(1); }, FailsWith("no field of t was set"));
}

TEST_F(Connections, EditsOfDroppedColumnsAreMissed) {
    for (auto const change :
         {+[](I_Table& table) { table.UpdateRecord(0); }, +[](I_Table& table) { table.UpdateAllRecords(nullptr); },
          +[](I_Table& table) { table.AddRecord(); }}) {
        other.Run("ALTER TABLE t ADD b; DELETE FROM t; INSERT INTO t VALUES (1, 1)");
        auto const table = db->table("t");
        table->FirstRecord();
        for (char const* field : {"a", "b"}) table->Field(field)->SetValue(ValueOf(kTypeLong, "2"));
        other.Run("ALTER TABLE t DROP b");
        for (int attempt = 0; attempt < 2; ++attempt)
            EXPECT_THAT([&] { change(*table); }, FailsWith("t has no column b any more"));
        table->FirstRecord();
        table->Field("a")->SetValue(ValueOf(kTypeLong, "3"));
        change(*table);
        EXPECT_EQ(RecordOf(*table), "3");
    }
}

TEST_F(Connections, RecordsAreAddedWhileOthersChangeTheColumns) {
    other.Run("ALTER TABLE t ADD b; ALTER TABLE t ADD old");
    auto const table = db->table("t");
    auto const a = table->Field("a");
    auto const add = [&](int value) {
        a->SetValue(ValueOf(kTypeLong, std::to_string(value).c_str()));
        table->AddRecord();
    };
    for (int round = 0; char const* const begin : {"", "BEGIN"}) {
        db.Run(begin);
        other.Run("ALTER TABLE t RENAME old TO older");
        add(++round);
        db.Run(*begin ? "COMMIT" : "");
        other.Run("ALTER TABLE t DROP older");
        table->SetBlank(kAccess_ForAdd);
        other.Run("ALTER TABLE t ADD old NOT NULL DEFAULT 'new'");
        EXPECT_TRUE(table->Field("old"));
        add(++round);
    }
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1,NULL,new;2,NULL,new;3,NULL,new;4,NULL,new");
}

TEST_F(Connections, RecordsAreReadWhileOthersRenameTheColumns) {
    db.Run("INSERT INTO t VALUES (1)");
    auto const table = db->table("t");
    std::atomic<bool> isOver = false;
    std::jthread const renamer([&] {
        for (int round = 0; round < 100; ++round) other.Run("ALTER TABLE t RENAME a TO b; ALTER TABLE t RENAME b TO a");
        isOver = true;
    });
    while (!isOver) ASSERT_TRUE(table->FirstRecord());
}

TEST_F(Connections, AResultGoesAndTheDatabaseAnswersWhileItWaits) {
    auto result = db.Select("SELECT * FROM t");
    other.Run("BEGIN IMMEDIATE");
    std::jthread const writer([&] { EXPECT_NO_THROW(db.Run("INSERT INTO t VALUES (1)")); });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    result.reset();
    EXPECT_EQ(db.sql->cursorCount(), 0u);
    EXPECT_TRUE(db->isOpen());
    EXPECT_EQ(Utf8(db->location()->get_Path()), folder / "db");
    other.Run("COMMIT");
}

TEST_F(Connections, OpeningALockedFileHoldsUpNoOtherDatabase) {
    other.Run("BEGIN EXCLUSIVE");
    db->close();
    std::jthread const opener([&] { EXPECT_NO_THROW(db->open()); });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    TestDatabase()->throwOut();
    other.Run("COMMIT");
}

TEST_F(Connections, EveryChangeIsStoredOrFails) {
    db.Run("PRAGMA busy_timeout = 0");
    // On a slow disk, `other` may wait long for its lock.
    other.Run("PRAGMA busy_timeout = 60000");
    auto const table = db->table("t");
    std::atomic<bool> isOver = false;
    std::jthread const locker([&] {
        while (!isOver) other.Run("BEGIN EXCLUSIVE; COMMIT");
    });
    std::function<void()> const ways[] = {
        [&] { db.Run("CREATE TEMP TABLE IF NOT EXISTS scratch (a); INSERT INTO t VALUES (1)"); },
        [&] { Query("INSERT INTO t VALUES (2)"); },
        [&] { db.Run("BEGIN IMMEDIATE; INSERT INTO t VALUES (3); CREATE INDEX i ON t (a); DROP INDEX i; COMMIT"); },
        [&] { Query("INSERT INTO t VALUES (4) RETURNING a"); },
    };
    std::string expected = "0";
    for (int round = 0; round < 400; ++round) {
        try {
            ways[round % std::size(ways)]();
            expected = std::to_string(std::stoi(expected) + 1);
        } catch (ksql::xKSQLException const& failure) {
            EXPECT_EQ(failure.get_ErrorCode(), kErrSql + SQLITE_BUSY);
            db.Run("ROLLBACK");
        }
    }
    isOver = true;
    db.Run("PRAGMA busy_timeout = 5000");
    EXPECT_EQ(db.Rows("SELECT count(*) FROM t"), expected);
    EXPECT_EQ(table->get_RecordCount(), static_cast<unsigned>(std::stoi(expected)));
}

TEST_F(Connections, WhatIsInMemoryNeedsNoLock) {
    auto const table = db->table("t");
    db.Run("INSERT INTO t VALUES (7); PRAGMA busy_timeout = 0; BEGIN");
    table->FirstRecord();
    db.Run("COMMIT; BEGIN");
    other.Run("BEGIN EXCLUSIVE");
    EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (8)"); }, FailsWith("locked"));
    EXPECT_EQ(RecordOf(*table), "7");
    EXPECT_NO_THROW(db.Run("ROLLBACK"));
    EXPECT_EQ(db->table("t"), table);
    EXPECT_EQ(RecordOf(*table), "7");
}

TEST_F(Connections, ATransactionSeesTheSchemaAsOfItsBeginningUntilItReads) {
    other.Run("CREATE TABLE u (a)");
    db.Run("BEGIN");
    auto const table = db->table("u");
    ASSERT_TRUE(table);
    other.Run("ALTER TABLE u RENAME a TO b; INSERT INTO u VALUES (7); CREATE TABLE v (a)");
    EXPECT_TRUE(table->Field("a"));
    EXPECT_FALSE(db->table("v"));
    ASSERT_TRUE(table->FirstRecord());
    EXPECT_EQ(table->Field("b")->get_Value()->get_Long(), 7);
    EXPECT_TRUE(db->table("v"));
}

/// A connection with objects that another connection has dropped or renamed since.
struct Stale {
    explicit Stale(std::string const& path) : db(TestDatabase::At(path)) {
        db->create();
        db.Run("PRAGMA synchronous = OFF; CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p, a)");
        db.Run("CREATE TABLE t (a); INSERT INTO p VALUES (1); INSERT INTO c VALUES (1, 1)");
        type = db->createType("colour", vcEnumeratedType);
        store = db->createKeyValue("free", 0);
        table = db->table("t");
        notes = table->CreateKeyValue("notes", 0);
        link = db->link("c_p");
        field = db->table("c")->Field("a");

        TestDatabase const other = TestDatabase::At(path);
        other->open();
        other->dropType(other->type("colour"));
        other->dropKeyValue(other->keyValue("free"));
        other->dropLink(other->link("c_p"));
        other.Run("ALTER TABLE c RENAME a TO b; ALTER TABLE t RENAME TO u");
    }

    TestDatabase db;
    smart_ptr<I_Type> type;
    smart_ptr<I_KeyValue> store, notes;
    smart_ptr<I_Table> table;
    smart_ptr<I_Link> link;
    smart_ptr<I_Field> field;
};

TEST(StaleObjects, ChangeNothing) {
    static constexpr unsigned kPair[] = {1, 1};
    std::pair<char const*, void (*)(Stale&)> const changes[] = {
        {"type", [](Stale& old) { old.type->put_IsFinal(true); }},
        {"enumerator", [](Stale& old) { query<I_Type_Enumerated>(old.type)->AddValue("red"); }},
        {"store", [](Stale& old) { old.store->put_Compressed(true); }},
        {"pair", [](Stale& old) { old.store->Upsert("key", nullptr); }},
        {"linking", [](Stale& old) { old.link->LinkRecords(kPair); }},
        {"unlinking", [](Stale& old) { old.link->UnlinkRecords(kPair); }},
        {"linked", [](Stale& old) { old.link->DeleteAllLinkedRecords(old.db->table("p"), false, kFromParentToChild); }},
        {"link's store", [](Stale& old) { old.link->CreateKeyValue("weights", 0); }},
        {"index", [](Stale& old) { old.field->put_IsIndexed(true); }},
        {"unique index", [](Stale& old) { old.field->put_IsUnique(true); }},
        {"column", [](Stale& old) { old.field->put_Name("c"); }},
        {"new column", [](Stale& old) { CreateNumericField(old.table, "c", kTypeLong, kField_Nullable, ""); }},
        {"table", [](Stale& old) { old.table->put_Name("v"); }},
        {"table's store", [](Stale& old) { old.table->CreateKeyValue("more", 0); }},
        {"table's old store", [](Stale& old) { old.table->DropKeyValue(old.notes); }},
    };
    TempFolder const folder;
    for (auto const& [name, change] : changes) {
        Stale old(folder / name);
        std::string const before = old.db.Rows("SELECT sql FROM sqlite_schema");
        EXPECT_THROW(change(old), ksql::xKSQLException) << name;
        EXPECT_EQ(old.db.Rows("SELECT sql FROM sqlite_schema"), before) << name;
        EXPECT_EQ(old.db.Rows("SELECT * FROM c"), "1,1") << name;
    }
}

TEST_F(Connections, ALinkGoesAndTheColumnsOfOthersStay) {
    db.Run(
        "CREATE TABLE c (id INTEGER PRIMARY KEY, up CONSTRAINT above REFERENCES c, a); INSERT INTO c (a) VALUES (1)");
    auto const link = db->link("above");
    db.Run("BEGIN");
    other.Run("ALTER TABLE c ADD b DEFAULT 2; ALTER TABLE c DROP a");
    db->dropLink(link);
    db.Run("COMMIT");
    EXPECT_EQ(db.Rows("SELECT up, b FROM c"), "NULL,2");
    EXPECT_EQ(other->linkCount(), 0u);
}

TEST_F(Connections, AStoreStaysWithItsTableHoweverThatIsRenamed) {
    auto const table = db->table("t");
    table->CreateKeyValue("notes", 0);
    other.Run("ALTER TABLE t RENAME TO u; CREATE TABLE t (a)");
    EXPECT_EQ(db->table("t")->get_KeyValueCount(), 0u);
    EXPECT_TRUE(db->table("u")->KeyValue("notes"));
    other->table("u")->put_Name("v");
    other->table("t")->put_Name("u");
    db.Run("DROP TABLE u");
    EXPECT_TRUE(db->table("v")->KeyValue("notes"));
}

TEST_F(Connections, StoresGoWithATableThatTheirDropperHasNotSeen) {
    for (char const* const begin : {"", "BEGIN;"}) {
        other->createTable("u", kTblPermanent, kStorage_Default, kTable_Separate)->CreateKeyValue("notes", 0);
        db.Run(String(std::string(begin) + "DROP TABLE IF EXISTS u; CREATE TABLE u (a)"));
        EXPECT_EQ(db->table("u")->get_KeyValueCount(), 0u) << begin;
        db.Run(String(*begin ? "COMMIT; DROP TABLE u" : "DROP TABLE u"));
    }
    other.Run("BEGIN IMMEDIATE");
    EXPECT_NO_THROW(db.Run("PRAGMA busy_timeout = 0; DROP TABLE IF EXISTS u"));
    other.Run("COMMIT");
}

TEST_F(Connections, BothSeeAndExtendTheTypesOfTheOther) {
    auto const colour = db->createType("colour", vcEnumeratedType);
    auto const same = other->type("colour");
    db->createType("size", vcScalarType);
    EXPECT_TRUE(other->type("size"));
    for (auto const& [type, name] : {std::pair(colour, "red"), std::pair(same, "green"), std::pair(colour, "blue")})
        query<I_Type_Enumerated>(type)->AddValue(name);
    EXPECT_EQ(other->typeCount(), 2u);
    EXPECT_EQ(query<I_Type_Enumerated>(same)->get_ValueByName("blue"), 3);
    db.Run("BEGIN; SAVEPOINT s");
    query<I_Type_Enumerated>(colour)->AddValue("pink");
    db.Run("ROLLBACK TO s");
    query<I_Type_Enumerated>(colour)->AddValue("grey");
    db.Run("COMMIT");
    EXPECT_EQ(other->typeCount(), 2u);
    EXPECT_EQ(query<I_Type_Enumerated>(same)->get_ValueByName("grey"), 4);
}

TEST_F(Connections, MayBothFindTheFileEmpty) {
    folder.Write("new", "");
    TestDatabase const databases[] = {TestDatabase::At(folder / "new"), TestDatabase::At(folder / "new")};
    for (TestDatabase const& database : databases) database->open();
    databases[0].Run("CREATE TABLE t (a)");
    databases[1]->createType("colour", vcEnumeratedType);
    EXPECT_TRUE(databases[0]->table("t"));
}

TEST_F(Connections, AFileThatAnotherIsFillingStaysAsItFillsIt) {
    TestDatabase const source("CREATE TABLE t (a)");
    std::pair<char const*, std::function<void(TestDatabase const&)>> const ways[] = {
        {"open", [](auto const& file) { file->open(); }},
        {"clone",
         [&](auto const& file) { EXPECT_THAT([&] { source->cloneDB(file.base, true); }, FailsWith("target")); }},
        {"bare clone",
         [&](auto const& file) { EXPECT_THAT([&] { source->cloneDB(file.base, false); }, FailsWith("target")); }},
    };
    for (auto const& [name, way] : ways) {
        auto const filler = TestDatabase::At(folder.Write(name, ""));
        filler->setIsReadOnly(true);
        filler->open();
        filler->setIsReadOnly(false);
        filler.Run("BEGIN IMMEDIATE; PRAGMA user_version = 7; CREATE TABLE mine (a)");
        std::jthread const writer([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            filler.Run("COMMIT");
        });
        auto const file = TestDatabase::At(folder / name);
        way(file);
        EXPECT_EQ(file->schemaVersion(), 7) << name;
        EXPECT_EQ(file.Rows("SELECT name FROM sqlite_schema"), "mine") << name;
    }
}

TEST_F(Connections, NoDatabaseIsThrownOutThatAnotherIsChanging) {
    db.Run("PRAGMA busy_timeout = 0");
    other.Run("BEGIN IMMEDIATE; INSERT INTO t VALUES (1)");
    EXPECT_THAT([&] { db->throwOut(); }, FailsWith("locked"));
    other.Run("COMMIT; PRAGMA journal_mode = WAL; INSERT INTO t VALUES (2)");
    db->open();
    db.Run("PRAGMA busy_timeout = 0");
    EXPECT_THAT([&] { db->throwOut(); }, FailsWith("locked"));
    EXPECT_EQ(other.Rows("SELECT * FROM t"), "1;2");
    other->close();
    db->throwOut();
    EXPECT_THAT(folder.List(), testing::IsEmpty());
}

TEST_F(Connections, NothingIsCommittedIntoAFileThatIsGone) {
    db.Run("PRAGMA journal_mode = WAL; INSERT INTO t VALUES (0)");
    std::filesystem::remove(folder / "db");
    EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (1)"); }, FailsWith("was removed"));
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "0");
}

TEST_F(Connections, AFileThatWasThrownOutDoesNotDisturbTheNextOne) {
    db.Run("DROP TRIGGER IF EXISTS none");
    other->throwOut();
    EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (1)"); }, FailsWith("was removed"));
    EXPECT_EQ(db.Rows("SELECT count(*) FROM t"), "0");
    other->create();
    // More than SQLite holds in memory, so that there is a journal.
    other.Run("CREATE TABLE t (a); PRAGMA cache_size = 1; BEGIN; INSERT INTO t VALUES (zeroblob(100000))");
    EXPECT_THAT([&] { db.Rows("SELECT * FROM t"); }, FailsWith("replaced"));
    EXPECT_THAT([&] { db.Rows("SELECT * FROM unknown"); }, FailsWith("replaced"));
    EXPECT_THAT([&] { db.Run("DROP TRIGGER IF EXISTS none"); }, FailsWith("replaced"));
    EXPECT_THAT([&] { db->throwOut(); }, FailsWith("replaced"));
    other.Run("COMMIT");
    EXPECT_EQ(other.Rows("SELECT count(*) FROM t"), "1");
}

TEST_F(Connections, AWriteAheadLogKeepsWhatIsCommittedAfterALargeStepWasUndone) {
    other.Run("PRAGMA journal_mode = WAL");
    db.Run(R"(BEGIN; INSERT INTO t VALUES (1); PRAGMA cache_spill = 100; SAVEPOINT step;
              WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 6000)
                  INSERT INTO t SELECT zeroblob(1000) FROM n)");
    for (int const size : {999, 998}) {
        db->flush();
        db.Run(String("UPDATE t SET a = zeroblob(" + std::to_string(size) + ") WHERE rowid > 3000"));
    }
    db->flush();
    db.Run("ROLLBACK TO step; COMMIT; INSERT INTO t VALUES (2)");
    EXPECT_EQ(RowsAfterACrash("SELECT * FROM t"), "1;2");
}

TEST_F(Connections, AWriteAheadLogKeepsWhatFollowsACommandThatAtFirstHadNothingToDo) {
    db.Run("PRAGMA journal_mode = WAL; PRAGMA cache_size = 1; CREATE TABLE u (a UNIQUE, b)");
    for (int round = 0; round < 3; ++round) {
        db.Run("BEGIN; DROP TRIGGER IF EXISTS r; INSERT INTO t VALUES (1)");
        EXPECT_THAT(
            [&] {
                db.Run(R"(WITH n (i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 999)
                              INSERT INTO u SELECT i % 999, zeroblob(100) FROM n)");
            },
            FailsWith("UNIQUE"));
        db.Run("CREATE TRIGGER r INSERT ON u BEGIN SELECT 1; END; COMMIT; INSERT INTO t VALUES (2)");
    }
    EXPECT_EQ(RowsAfterACrash("SELECT * FROM t"), "1;2;1;2;1;2");
}

TEST_F(Connections, AWriteAheadLogKeepsWhatIsCommittedWhileTheFileHasFreePages) {
    // To hand back a free page, SQLite moves the last page. Here that has its children all over the file, and so takes
    // many changes.
    db.Run(R"(PRAGMA page_size = 512; PRAGMA auto_vacuum = INCREMENTAL; VACUUM; PRAGMA journal_mode = WAL;
              CREATE TABLE unused (a); INSERT INTO unused VALUES (zeroblob(3000));
              CREATE TABLE u (id INTEGER PRIMARY KEY, a);
              WITH n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 985)
                  INSERT INTO u SELECT i * 77 % 10007, zeroblob(150) FROM n;
              DELETE FROM unused; PRAGMA cache_size = 1)");
    db->table("t")->AddRecord();
    db.Run("INSERT INTO t VALUES (2)");
    EXPECT_EQ(RowsAfterACrash("SELECT * FROM t"), "NULL;2");
}

TEST_F(Connections, AWriteAheadLogTakesNothingThatIsRolledBack) {
    db.Run("PRAGMA journal_mode = WAL; BEGIN; INSERT INTO t VALUES (zeroblob(40000000)); ROLLBACK");
    EXPECT_LT(folder.Read("db-wal").size(), 1'000'000u);
}

TEST_F(Connections, AWriteAheadLogTakesWhatMemoryNeedNotHold) {
    db.Run("PRAGMA journal_mode = WAL; PRAGMA synchronous = OFF; BEGIN");
    sqlite3_memory_highwater(true);
    for (char const* const insert : {"INSERT INTO t VALUES (zeroblob(1000000))",
                                     "SAVEPOINT s; INSERT INTO t VALUES (zeroblob(1000000)); RELEASE s"}) {
        for (int record = 0; record < 60; ++record) db.Run(insert);
    }
    db.Run("COMMIT; UPDATE t SET a = zeroblob(999999)");
    db->compact();
    EXPECT_LT(sqlite3_memory_highwater(false), 45'000'000);
}

TEST_F(Connections, NothingIsCommittedIntoALogThatIsGone) {
    db.Run("PRAGMA journal_mode = WAL; INSERT INTO t VALUES (1)");
    other->close();
    // The system drops a program's locks on a file when the program closes it once, as after making a copy.
    folder.Read("db");
    auto const readElsewhere =
        Python("import sqlite3, sys; print(*sqlite3.connect(sys.argv[1]).execute('SELECT a FROM t'))", {folder / "db"});
    EXPECT_EQ(OutputOf(readElsewhere), "(1,)\n");
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (2)"); }, FailsWith("log of"));
        other->open();
    }
    other->close();
    db->close();
    db->open();
    db.Run("INSERT INTO t VALUES (3)");
    EXPECT_EQ(OutputOf(readElsewhere), "(1,) (3,)\n");
}

TEST_F(Connections, AFileInAFolderThatMayNotBeReadAnyMoreIsStillTheSame) {
    db.Run("PRAGMA journal_mode = WAL; INSERT INTO t VALUES (0)");
    ::chmod(folder.path().c_str(), 0);
    {
        Unprivileged const unprivileged;
        EXPECT_NO_THROW(db.Run("INSERT INTO t VALUES (1)"));
    }
    ::chmod(folder.path().c_str(), 0700);
    EXPECT_EQ(other.Rows("SELECT * FROM t"), "0;1");
}

TEST_F(Connections, AttachMakesAFile) {
    std::string const attach = "ATTACH '" + folder / "archive" + "' AS archive; ";
    db.Run(String(attach + "CREATE TABLE archive.old (a)"));
    EXPECT_EQ(other.Run(String(attach + "INSERT INTO old VALUES (1)")), 1u);
    other.Run("CREATE TABLE archive.recent (a)");
    EXPECT_NO_THROW(db.Run("DROP TABLE IF EXISTS archive.recent; CREATE TABLE archive.recent (a)"));
}

}  // namespace
}  // namespace qmx::test
