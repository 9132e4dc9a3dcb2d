#include <sys/stat.h>

#include "QMX/publ/Sql/Registries/PointerChecks.h"
#include "QMX/publ/Util_classes/Streams/String_Stream.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"
#include "tests/support/qmx/Unprivileged.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Database, KeepsItsRecordsInAFileThatSqliteReads) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "shop.kmb");
    EXPECT_FALSE(db->isExists());
    db->create();
    db->setSchemaVersion(7);
    db.Run("CREATE TABLE t (a, b, c)");
    db.Run("INSERT INTO t VALUES (?, ?, ?)",
           Values({ValueOf(kTypeLong, "1"), NullValue(kTypeBoolean), ValueOf(kTypeString, "a'b")}));
    db->close();

    EXPECT_EQ(OutputOf(Python("import sqlite3, sys; print(*sqlite3.connect(sys.argv[1]).execute('SELECT * FROM t'))",
                              {folder / "shop.kmb"})),
              "(1, None, \"a'b\")\n");
    EXPECT_GT(db->size(), 0u);
    EXPECT_THAT([&] { db.Run("DELETE FROM t"); }, FailsWith("not open"));
    EXPECT_THAT([&] { db->create(); }, FailsWith("cannot create"));

    db->open();
    EXPECT_EQ(db->name(), "shop.kmb");
    EXPECT_EQ(db->schemaVersion(), 7);
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1,NULL,a'b");
    db->throwOut();
    EXPECT_FALSE(db->isOpen());
    EXPECT_THAT(folder.List(), IsEmpty());
}

TEST(Database, StaysWhereItIsWhateverBecomesOfItsLocation) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    for (auto const& location : {LocationOf(folder / "db"), db->location()}) {
        db->setLocation(location);
        db->setRbJournalFolder(location);
        location->put_Path(String((folder / "backup").c_str()));
        db->rbJournalFolder()->put_Path(String((folder / "backup").c_str()));
        EXPECT_EQ(Utf8(db->location()->get_Path()), folder / "db");
        EXPECT_EQ(Utf8(db->rbJournalFolder()->get_Path()), folder / "db");
    }
    db->setRbJournalFolder(nullptr);
    EXPECT_TRUE(db->rbJournalFolder()->get_IsUndefined());
}

TEST(Database, DoesNotPassForAnEmptyOneWhileItIsClosed) {
    TempFolder const folder;
    for (TestDatabase const& db : {TestDatabase::At(folder / "db"), TestDatabase()}) {
        if (!db->isExists()) {
            EXPECT_EQ(db->schemaVersion() + db->indexCount() + db->tableCount(), 0u);
            db->create();
            db.Run("PRAGMA journal_mode = WAL");
        }
        db->setSchemaVersion(7);
        db.Run("CREATE TABLE t (a UNIQUE)");
        db->close();
        EXPECT_EQ(db->schemaVersion(), 7);
        EXPECT_EQ(db->indexCount(), 1u);
        EXPECT_GT(db->size(), 0u);
        EXPECT_THAT([&] { db->tableCount(); }, FailsWith("not open"));
        EXPECT_THAT([&] { db->links(); }, FailsWith("not open"));
    }
}

TEST(Database, LeavesFilesAloneThatAreNoDatabase) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder.Write("letter.txt", "Dear reader, this is no database."));
    EXPECT_THAT([&] { db->open(); }, FailsWith("not a database"));
    EXPECT_THAT([&] { db->throwOut(); }, FailsWith("not a database"));
    EXPECT_THAT([&] { TestDatabase::At(folder / "missing")->open(); }, FailsWith("No such file"));
    EXPECT_THAT(folder.List(), ElementsAre("letter.txt"));
}

TEST(Database, LeavesNoFileWhoseJournalWouldHaveTooLongAName) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / std::string(255, 'n'));
    EXPECT_THAT([&] { db->create(); }, FailsWith("unable to open"));
    EXPECT_THAT(folder.List(), IsEmpty());
}

TEST(Database, RemovesNoWriteProtectedFile) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    db->close();
    // SQLite writes no file with an unknown write version in its header, not even for the superuser.
    constexpr std::size_t kWriteVersion = 18;
    folder.Write("db", folder.Read("db").replace(kWriteVersion, 1, 1, '\3'));
    db->open();
    ASSERT_TRUE(db->isReadOnly());
    EXPECT_THAT([&] { db->throwOut(); }, FailsWith("read-only"));
    EXPECT_THAT(folder.List(), ElementsAre("db"));
    db->close();

    ::chmod(folder.path().c_str(), 0);
    {
        Unprivileged const unprivileged;
        EXPECT_THAT([&] { db->throwOut(); }, FailsWith("Permission denied"));
    }
    ::chmod(folder.path().c_str(), 0777);
    ::chmod((folder / "db").c_str(), 0444);
    Unprivileged const unprivileged;
    EXPECT_THAT([&] { db->throwOut(); }, FailsWith("read-only"));
    EXPECT_NO_THROW(db->open());
}

TEST(Database, OpensFilesWithTablesThatSqliteCannotRead) {
    TempFolder const folder;
    OutputOf(Python(R"(
import sqlite3, sys
db = sqlite3.connect(sys.argv[1])
db.executescript("""
    CREATE TABLE good (a); CREATE VIRTUAL TABLE damaged USING rtree (id, low, high); DELETE FROM damaged_node;
    PRAGMA writable_schema = ON; PRAGMA user_version = 70000;
    INSERT INTO sqlite_schema VALUES ('table', 'foreign', 'foreign', 0, 'CREATE VIRTUAL TABLE "foreign" USING none (a)');
""")
db.commit())",
                    {folder / "db"}));
    auto const db = TestDatabase::At(folder / "db");
    db->open();
    for (char const* const name : {"damaged", "foreign"}) {
        ASSERT_TRUE(db->table(name)) << name;
        EXPECT_EQ(db->table(name)->get_FieldCount(), 0) << name;
    }
    EXPECT_THAT([&] { db->table("foreign")->get_RecordCount(); }, FailsWith("no such module"));
    db.Run("BEGIN; INSERT INTO good VALUES (1); CREATE TABLE more (a)");
    EXPECT_EQ(db->tableCount(), 7u);
    db.Run("COMMIT");
    EXPECT_EQ(RecordsOf(*db->table("good")), "1");
    EXPECT_THAT([&] { db->schemaVersion(); }, FailsWith("70000"));
}

TEST(Database, InMemoryKeepsWhatWasCommittedUntilItIsThrownOut) {
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES (1); BEGIN; INSERT INTO t VALUES (2)");
    auto const table = db->table("t");
    db->close();
    EXPECT_FALSE(IsValidDbPointer(db.base.get()));
    db->open();
    EXPECT_TRUE(IsValidDbPointer(db.base.get()));
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1");
    EXPECT_THAT([&] { table->get_RecordCount(); }, FailsWith("closed"));
    db->throwOut();
    EXPECT_THAT([&] { db->open(); }, FailsWith("does not exist"));
}

TEST(Database, RefusesChangesWhileReadOnly) {
    TestDatabase const db("CREATE TABLE t (a)");
    db->setIsReadOnly(true);
    EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (1)"); }, FailsWith("readonly"));
    db->setIsReadOnly(false);
    EXPECT_EQ(db.Run("INSERT INTO t VALUES (1)"), 1u);
}

TEST(Database, LivesAsLongAsAnyOfItsObjects) {
    smart_ptr<I_Field> field = TestDatabase("CREATE TABLE t (a); INSERT INTO t VALUES (5)")->table("t")->Field(1);
    I_Database const* const database = field->get_Table()->get_Database().get();
    ASSERT_TRUE(field->get_Table()->FirstRecord());
    EXPECT_EQ(field->get_Value()->get_Long(), 5);
    EXPECT_TRUE(IsValidDbPointer(database));
    field.reset();
    EXPECT_FALSE(IsValidDbPointer(database));
}

TEST(Database, FollowsSchemaChangesOfSqlRollbacksAndOtherConnections) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    db.Run("CREATE TABLE t (a)");
    auto const table = db->table("T");
    auto const first = table->Field(1);

    db.Run("ALTER TABLE t ADD b; BEGIN; CREATE TABLE u (a)");
    EXPECT_EQ(table->get_FieldCount(), 2);
    EXPECT_EQ(table->Field("A"), first);
    EXPECT_EQ(db->tableCount(), 2u);
    db.Run("ROLLBACK; CREATE TABLE v (a)");
    EXPECT_FALSE(db->table("u"));
    EXPECT_EQ(db->tables()->ItemAt(1), table);

    auto const other = TestDatabase::At(folder / "db");
    other->open();
    other.Run("ALTER TABLE t ADD c; INSERT INTO t (c) VALUES (7)");
    EXPECT_TRUE(table->FirstRecord());
    EXPECT_EQ(table->Field("c")->get_Value()->get_Long(), 7);
    other.Run("ALTER TABLE t DROP c");
    EXPECT_TRUE(table->FirstRecord());
    other.Run("ALTER TABLE t ADD d");
    EXPECT_TRUE(table->Field("d"));
    other.Run("DROP TABLE t");
    EXPECT_EQ(db->tableCount(), 1u);
    db.Run("CREATE TABLE t (a)");
    EXPECT_THAT([&] { table->Truncate(); }, FailsWith("dropped"));
}

TEST(Database, KeepsTheTablesThatARollbackBringsBack) {
    TestDatabase const db("CREATE TABLE t (a); CREATE TABLE u (a); BEGIN IMMEDIATE");
    auto const t = db->table("t");
    auto const u = db->table("u");
    t->put_Name("new");
    db->dropTable(u);
    EXPECT_EQ(db->tableCount(), 1u);
    db.Run("ROLLBACK");
    EXPECT_EQ(t->get_Name(), "t");
    db.Run("BEGIN");
    t->put_Name("new");
    db->dropTable(u);
    db.Run("ROLLBACK; CREATE TABLE new (a); INSERT INTO t VALUES (1)");
    EXPECT_EQ(t->get_Name(), "t");
    EXPECT_EQ(t->get_RecordCount(), 1u);
    EXPECT_EQ(db->table("u"), u);
    EXPECT_NE(db->table("new"), t);

    db.Run("SAVEPOINT s; CREATE TABLE v (a)");
    EXPECT_EQ(db->tableCount(), 4u);
    db.Run("ROLLBACK TO s");
    EXPECT_EQ(db->tableCount(), 3u);
    t->put_Name("other");
    EXPECT_EQ(db->table("other"), t);
}

TEST(Database, GivesObjectsTheirNamesBackAfterARollbackToASavepoint) {
    TestDatabase const db("CREATE TABLE t (a, b); INSERT INTO t VALUES (1, 2); BEGIN; CREATE TABLE u (a); SAVEPOINT s");
    auto const t = db->table("t"), u = db->table("u");
    auto const a = t->Field("a"), b = t->Field("b");
    t->put_Name("old");
    u->put_Name("t");
    a->put_Name("z");
    b->put_Name("a");
    db.Run("ROLLBACK TO s");
    db->dropTable(u);
    t->FirstRecord();
    EXPECT_EQ(TextOf(a->get_Value()) + TextOf(b->get_Value()), "12");

    // What is made in their place is gone then.
    db.Run("SAVEPOINT s");
    a->put_Name("z");
    db.Run("ALTER TABLE t ADD a");
    t->DropField(a);
    EXPECT_NE(t->Field("a"), a);
    t->put_Name("old");
    db.Run("CREATE TABLE t (a)");
    db->dropTable(t);
    EXPECT_NE(db->table("t"), t);
    db.Run("ROLLBACK TO s");
    EXPECT_EQ(db->table("t"), t);
    EXPECT_EQ(t->Field("a"), a);
}

TEST(Database, KeepsTheStoresLinksAndTypesThatARollbackBringsBack) {
    TestDatabase const db("CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p)");
    auto const store = db->createKeyValue("notes", 0);
    auto const type = db->createType("colour", vcEnumeratedType);
    store->Insert("key", ValueOf(kTypeLong, "1"));
    for (char const* const end : {"ROLLBACK", "ROLLBACK TO step", "ROLLBACK TO step; COMMIT",
                                  "ROLLBACK TO step; CREATE TABLE more (a); COMMIT"}) {
        db.Run("BEGIN; DROP TABLE IF EXISTS early; CREATE TABLE early (a); SAVEPOINT step");
        db->dropKeyValue(store);
        // In the first transaction, nobody has asked for links before.
        auto const link = db->link("c_p");
        db->dropLink(link);
        db->dropType(type);
        auto const newStore = db->createKeyValue("notes", 0);
        db->createType("colour", vcEnumeratedType);
        db.Run("DROP TABLE c; CREATE TABLE c (p REFERENCES p)");
        auto const newLink = db->link("c_p");
        EXPECT_NE(newLink, link);
        db.Run(end);
        EXPECT_EQ(TextOf(store->Get("key")), "1") << end;
        EXPECT_FALSE(newStore->get_Exists()) << end;
        EXPECT_TRUE(link->get_Exists()) << end;
        EXPECT_FALSE(newLink->get_Exists()) << end;
        EXPECT_EQ(db->type("colour"), type) << end;
        db.Run("ROLLBACK");
    }

    // Nobody holds the old store, so its successor may go on. Those beside it don't notice.
    auto const first = db->createKeyValue("cache of the user 1", 0);
    db->createKeyValue("cache of the user 2", 0)->Insert("key", ValueOf(kTypeLong, "2"));
    auto const third = db->createKeyValue("cache of the user 3", 0);
    db.Run("BEGIN");
    db->dropKeyValue(db->keyValue("cache of the user 2"));
    auto const second = db->createKeyValue("Cache of the user 2", 0);
    db.Run("ROLLBACK");
    EXPECT_EQ(TextOf(second->Get("key")), "2");
    EXPECT_TRUE(first->get_Exists() && third->get_Exists());
    db->dropKeyValue(second);
    EXPECT_FALSE(db->keyValue("cache of the user 2"));

    db->createKeyValue("late", 0)->Insert("key", ValueOf(kTypeLong, "3"));
    db.Run("BEGIN; SAVEPOINT step");
    db->dropKeyValue(db->keyValue("late"));
    EXPECT_FALSE(db->keyValue("late"));
    db.Run("ROLLBACK TO step");
    auto const late = db->keyValue("late");
    db->dropKeyValue(late);
    db->createKeyValue("late", 0);
    db.Run("ROLLBACK");
    EXPECT_EQ(TextOf(late->Get("key")), "3");
}

TEST(Database, GivesATableItsOldNameHoweverTheRenamingIsTakenBack) {
    TestDatabase const db("CREATE TABLE t (a); CREATE TEMP TABLE s (a); CREATE TABLE u (a UNIQUE)");
    for (char const* const name : {"t", "s"}) {
        auto const table = db->table(name);
        for (char const* const end : {"ROLLBACK", "INSERT OR ROLLBACK INTO u VALUES (1), (1)"}) {
            db.Run("BEGIN");
            table->put_Name("new");
            try {
                db.Run(end);
            } catch (xException const&) {
            }
            EXPECT_EQ(table->get_Name(), name) << end;
        }
    }
}

TEST(Database, ListsATableThatARollbackBringsBackWithItsFields) {
    TestDatabase const db("CREATE TABLE t (a); CREATE TABLE u (a, b); BEGIN; DROP TABLE u");
    EXPECT_EQ(db->tables()->get_Count(), 1u);
    db.Run("ROLLBACK");
    ASSERT_EQ(db->tables()->get_Count(), 2u);
    EXPECT_EQ(db->tables()->ItemAt(2)->get_FieldCount(), 2);
}

TEST(Database, KeepsTheFieldsThatARollbackBringsBack) {
    TestDatabase const db("CREATE TABLE t (a, b, c); INSERT INTO t VALUES (1, 2, 3)");
    auto const t = db->table("t");
    t->FirstRecord();
    smart_ptr<I_Field> const fields[] = {t->Field("a"), t->Field("b"), t->Field("c")};
    for (bool const isReadBetween : {false, true}) {
        db.Run("BEGIN");
        fields[0]->put_Name("new");
        t->DropField(fields[1]);
        db.Run("ALTER TABLE t RENAME c TO d");
        if (isReadBetween) {
            EXPECT_EQ(t->get_FieldCount(), 2);
        }
        db.Run("ROLLBACK");
        for (auto const& field : fields) field->get_Value(kAccess_ForUpdate)->Increment();
        t->UpdateRecord(0);
        EXPECT_EQ(db.Rows("SELECT a, b, c FROM t"), isReadBetween ? "3,4,5" : "2,3,4");
    }
}

TEST(Database, ForgetsFieldsThatItFirstReadInsideAStepThatIsRolledBack) {
    TestDatabase const db("CREATE TABLE t (a); CREATE TABLE u (a); SAVEPOINT step; ALTER TABLE t ADD b");
    EXPECT_EQ(db->table("t")->get_FieldCount(), 2);
    db.Run("ROLLBACK TO step");
    EXPECT_EQ(db->tableCount(), 2u);
    db.Run("ROLLBACK");
    EXPECT_EQ(db->table("t")->get_FieldCount(), 1);
}

TEST(Database, KnowsTheRecordThatItsCallerInsertedLast) {
    TestDatabase const source("CREATE VIEW v AS SELECT 1");
    source->createKeyValue("notes", 0);
    TestDatabase const db("CREATE TEMP TABLE t (a); INSERT INTO t (rowid) VALUES (42)");
    std::pair<char const*, std::function<void()>> const changes[] = {
        {"schema of another", [&] { source->cloneDB(db.base, false); }},
        {"store", [&] { db->createKeyValue("pairs", 0); }},
        {"type", [&] { db->createType("colour", vcEnumeratedType); }},
        {"compacting", [&] { db->compact(); }},
        {"virtual table", [&] { db.Run("CREATE VIRTUAL TABLE temp.words USING fts5 (a)"); }},
    };
    for (auto const& [name, change] : changes) {
        change();
        EXPECT_EQ(db->lastInsertedRecID(), 42u) << name;
    }
}

TEST(Database, TellsWhetherOpeningWillRollBack) {
    TempFolder const folder;
    // The small cache makes SQLite write records into the file before they are committed.
    OutputOf(Python(R"(
import os, sqlite3, sys
db = sqlite3.connect(sys.argv[1], isolation_level=None)
db.executescript('PRAGMA cache_size = 2; CREATE TABLE t (a); BEGIN')
db.executemany('INSERT INTO t VALUES (zeroblob(?))', [(4000,)] * 50)
os._exit(0))",
                    {folder / "db"}));
    auto const db = TestDatabase::At(folder / "db");
    EXPECT_TRUE(db->checkRollback());
    db->open();
    EXPECT_EQ(db->table("t")->get_RecordCount(), 0u);
    db->close();
    EXPECT_FALSE(db->checkRollback());
}

TEST(Database, GivesItsDateSettingsToValues) {
    TestDatabase const db;
    I_Value_Ptr const date = CreateValueDate(false, db.base.get());
    date->put_String("12/31/2020");
    db->setDateFormat(kYMD);
    db->setDateSep('-');
    EXPECT_EQ(TextOf(date), "2020-12-31");
}

TEST(Database, DiagnosisFindsBrokenReferences) {
    TestDatabase const db("CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p)");
    String report;
    EXPECT_TRUE(db->diagnose(make_smart<String_Stream>(&report), kVerbose_Normal));
    db.Run("PRAGMA foreign_keys = OFF; INSERT INTO c VALUES (9)");
    EXPECT_TRUE(db->table("p")->Diagnose(nullptr, kVerbose_Normal));
    EXPECT_FALSE(db->diagnose(make_smart<String_Stream>(&report), kVerbose_Normal));
    EXPECT_THAT(Utf8(report), testing::HasSubstr("record 1 of 'c' refers to no record of 'p'"));
    EXPECT_THAT([&] { db->repair(); }, IsRefused());
}

TEST(Database, DiagnosisGoesOnWhereDamageEndsACheck) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    db.Run(R"(CREATE TABLE t (a); CREATE TABLE p (id INTEGER PRIMARY KEY); CREATE TABLE c (p REFERENCES p);
              PRAGMA foreign_keys = OFF; INSERT INTO c VALUES (9))");
    db->close();
    constexpr std::size_t kPage = 4096;
    folder.Write("db", folder.Read("db").replace(kPage, kPage, kPage, '\0'));
    db->open();
    String report;
    EXPECT_FALSE(db->diagnose(make_smart<String_Stream>(&report), kVerbose_Normal));
    EXPECT_THAT(Utf8(report), testing::AllOf(testing::HasSubstr("malformed"), testing::HasSubstr("record 1 of 'c'")));
}

}  // namespace
}  // namespace qmx::test
