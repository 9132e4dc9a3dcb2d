#include <sqlite3.h>

#include <climits>

#include "QMX/publ/Sql/Results/QueryResult.h"
#include "qmx_engine_interfaces/ksql/I_SqlStatement.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using namespace ksql;

TEST(Sql, BindsEachKindOfValue) {
    struct Case {
        unsigned type;
        char const* text;
        char const* stored;
    };
    TestDatabase const db;
    for (auto [type, text, stored] : {
             Case{kTypeBoolean, "true", "1"},
             Case{kTypeLLong, "-9223372036854775808", "-9223372036854775808"},
             Case{kTypeULLong, "9223372036854775807", "9223372036854775807"},
             Case{kTypeDouble, "2.5", "2.5"},
             Case{kTypeMoney, "1.25", "1.25"},
             Case{kTypeText, "größer 𝄞 \\'", "'größer 𝄞 \\'''"},
             Case{kTypeVarBinary, "AB", "X'4142'"},
             Case{kTypeDate, "2/3/2021", "'2021-02-03'"},
             Case{kTypeDate, "3/15/-44", "'-0044-03-15'"},
             Case{kTypeTime, "4:05:06", "'04:05:06'"},
             Case{kTypeDateTime, "2/3/2021 4:05:06:007", "'2021-02-03 04:05:06.007'"},
         })
        EXPECT_EQ(db.Rows("SELECT quote(?)", Values({ValueOf(type, text)})), stored) << text;

    EXPECT_THAT([&] { db.Select("SELECT ?", Values({ValueOf(kTypeULLong, "9223372036854775808")})); }, IsRefused());
    I_Value_Ptr const compound = CreateValueCompound(Values({NullValue(kTypeLong)}));
    EXPECT_THAT([&] { db.Select("SELECT ?", Values({compound})); }, IsRefused());
}

TEST(Sql, RunsNothingOfACommandThatItCannotRunWhole) {
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES (1)");
    auto const one = Values({ValueOf(kTypeLong, "1")});
    EXPECT_THAT([&] { db.Run("DELETE FORM t"); }, FailsWith("syntax error"));
    EXPECT_THAT([&] { db.Run("DELETE FROM t WHERE a = ? OR a = ?", one); }, FailsWith("2 parameters"));
    for (char const* const text : {"DELETE FROM t WHERE a = ?; PRAGMA foreign_keys = OFF",
                                   ";PRAGMA foreign_keys = OFF; DELETE FROM t WHERE a = ?"}) {
        EXPECT_THAT([&] { db.Run(text, one); }, FailsWith("one command"));
        EXPECT_THAT([&] { db.sql->sqlQuery(text, kClientSide, kReadOnly, kRandom, one); }, FailsWith("one command"));
    }
    EXPECT_EQ(db.Rows("PRAGMA foreign_keys"), "1");
    EXPECT_THAT([&] { db.Run(String(u"DELETE FROM t\0 WHERE 0", 22)); }, FailsWith("zero"));
    EXPECT_THAT([&] { db.Select("DELETE FROM t"); }, FailsWith("no records"));
    EXPECT_EQ(db.Rows("SELECT * FROM t; \v-- still there"), "1");
}

TEST(Sql, FailsWithTheCodeOfSqlite) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    db.Run("CREATE TABLE t (a UNIQUE); INSERT INTO t VALUES (1); PRAGMA busy_timeout = 0");
    auto const other = TestDatabase::At(folder / "db");
    other->open();
    for (auto [before, sql, status] :
         {std::tuple{"", "SELEC 1", SQLITE_ERROR}, std::tuple{"", "INSERT INTO t VALUES (1)", SQLITE_CONSTRAINT},
          std::tuple{"BEGIN IMMEDIATE", "INSERT INTO t VALUES (2)", SQLITE_BUSY}}) {
        other.Run(before);
        EXPECT_THAT([&] { db.Run(sql); }, ThrowsCode<ksql::xKSQLException>(kErrSql + status)) << sql;
    }
    auto const homeless = TestDatabase::At(folder / "missing/db");
    EXPECT_THAT([&] { homeless->create(); }, ThrowsCode<ksql::xKSQLException>(kErrSql + SQLITE_CANTOPEN));
}

TEST(Sql, RollsBackWithoutAComplaintWhatAFailureHasEnded) {
    TestDatabase const db("CREATE TABLE t (a UNIQUE); BEGIN; INSERT INTO t VALUES (1)");
    EXPECT_THAT([&] { db.Run("INSERT OR ROLLBACK INTO t VALUES (1)"); }, FailsWith("UNIQUE"));
    EXPECT_NO_THROW(db.Run("ROLLBACK"));
    EXPECT_THAT([&] { db.Run("COMMIT"); }, FailsWith("no transaction"));
}

TEST(Sql, ReachesNothingBelowTheDatabase) {
    TestDatabase const db("CREATE TABLE t (a); PRAGMA writable_schema = ON");
    EXPECT_THAT([&] { db.Select("SELECT fts3_tokenizer('simple', x'4141414141414141')"); }, FailsWith("disabled"));
    EXPECT_THAT([&] { db.Run("DELETE FROM sqlite_schema"); }, FailsWith("may not be modified"));
}

/// What SQLite itself gives for the query after the script.
std::string RowsOfSqlite(std::string const& script, char const* query) {
    sqlite3* database = nullptr;
    sqlite3_open(":memory:", &database);
    std::string rows;
    auto const append = [](void* text, int count, char** cells, char**) {
        for (int i = 0; i < count; ++i)
            *static_cast<std::string*>(text) += (i == 0 ? ";" : ",") + std::string(cells[i] ? cells[i] : "NULL");
        return 0;
    };
    EXPECT_EQ(sqlite3_exec(database, script.c_str(), nullptr, nullptr, nullptr), SQLITE_OK) << script;
    sqlite3_exec(database, query, append, &rows, nullptr);
    sqlite3_close(database);
    return rows.erase(0, 1);
}

TEST(Sql, AddsColumnsAsSqliteItselfDoes) {
    for (std::string script : {
             "CREATE TABLE t (a INTEGER PRIMARY KEY); CREATE TABLE u (a REFERENCES t); CREATE VIEW v AS SELECT 1",
             "CREATE TABLE t (a INTEGER PRIMARY KEY); CREATE TRIGGER r INSERT ON t BEGIN SELECT 1; END",
             "CREATE TABLE t (a INTEGER PRIMARY KEY); CREATE TEMP TRIGGER r INSERT ON t BEGIN SELECT 1; END",
             "CREATE TABLE t (a INTEGER PRIMARY KEY); CREATE INDEX i ON t (a)",
             "CREATE TABLE t (a INTEGER PRIMARY KEY); INSERT INTO t VALUES (1)",
             "CREATE TABLE t (a INTEGER PRIMARY KEY AUTOINCREMENT); INSERT INTO t VALUES (7); DELETE FROM t",
             "PRAGMA case_sensitive_like = ON; CREATE TABLE t (a INTEGER PRIMARY KEY autoincrement);"
             "INSERT INTO t VALUES (7); DELETE FROM t",
             "CREATE TABLE t (a INTEGER PRIMARY KEY); CREATE TABLE u (a REFERENCES t ON DELETE CASCADE);"
             "CREATE TABLE wrong (a REFERENCES u)",
             "CREATE TEMP TABLE t (a INTEGER PRIMARY KEY, CHECK (a > 0)); CREATE TEMP TABLE u (a)",
         }) {
        script += R"(; ALTER TABLE T ADD b REFERENCES t; ALTER TABLE t ADD COLUMN "c, d" INT DEFAULT 5 NOT NULL;
                       ALTER TABLE t ADD e AS ("c, d" * 2); INSERT INTO t DEFAULT VALUES)";
        TestDatabase const db(script.c_str());
        for (char const* const query : {"SELECT name, sql FROM main.sqlite_schema",
                                        "SELECT name, sql FROM temp.sqlite_schema", "SELECT * FROM t"})
            EXPECT_EQ(db.Rows(query), RowsOfSqlite(script, query)) << script;
    }
}

TEST(Sql, TellsTheCommandsOfAScriptApart) {
    TestDatabase const db(R"(;-- one; comment
        CREATE TABLE "a;b" (a /* ; */, [b;], `c;`);
        CREATE TEMP TRIGGER counts AFTER INSERT ON "a;b" BEGIN
            UPDATE "a;b" SET a = CASE WHEN new.a THEN 'it''s;' END; UPDATE "a;b" SET "b;" = 2;
        END;
        INSERT INTO "a;b" VALUES (1, 1, 1); SELECT 1)");
    EXPECT_EQ(db.Rows("SELECT * FROM \"a;b\""), "it's;,2,1");
    EXPECT_NO_THROW(db.Run("\uFEFFCREATE TRIGGER marked AFTER DELETE ON \"a;b\" BEGIN SELECT 1; SELECT 2; END"));
}

TEST(Sql, CountsOnlyWhatTheCommandsThemselvesChange) {
    TestDatabase const db("CREATE TABLE t (a)");
    EXPECT_EQ(db.Run("INSERT INTO t VALUES (1), (2); UPDATE t SET a = 3 WHERE a = 1"), 3u);
    EXPECT_EQ(db.Run("CREATE TABLE u (a)"), 0u);
    EXPECT_EQ(db->lastInsertedRecID(), 2u);
    EXPECT_EQ(db.Run("PRAGMA foreign_keys; SELECT a FROM t"), 0u);
    EXPECT_EQ(db.Run("INSERT INTO t VALUES (1) RETURNING a"), 1u);
    EXPECT_EQ(db.Run("WITH n AS (SELECT 2) INSERT INTO t SELECT * FROM n"), 1u);
    for (char const* const query :
         {"/* how many? */ select count(*) FROM t;", "WITH n AS (SELECT * FROM t) SELECT count(*) FROM n", "VALUES (0)",
          "SELECT * FROM json_each('[]')"}) {
        EXPECT_THAT([&] { db.Run(query); }, FailsWith("sqlSelect")) << query;
        EXPECT_THAT([&] { db.sql->createStatement(query)->sqlExecute(); }, FailsWith("sqlSelect")) << query;
    }
}

TEST(Sql, QueryGivesACursorOrACount) {
    TestDatabase const db;
    auto const query = [&](char const* text) {
        return db.sql->sqlQuery(text, kClientSide, kReadOnly, kRandom, nullptr);
    };
    EXPECT_EQ(query("CREATE TABLE t (a)")->get_Flags(), SchemaWasModified);

    auto const inserted = query("INSERT INTO t VALUES (7), (8)");
    EXPECT_EQ(inserted->get_TypeEx(), fResultULong);
    EXPECT_EQ(inserted->get_AsULong(), 2u);
    EXPECT_EQ(inserted->get_LastRecID(), 2u);
    EXPECT_EQ(inserted->get_Flags(), NoQueryFlags);

    auto const returning = query("INSERT INTO t VALUES (9) RETURNING a");
    EXPECT_EQ(RecordOf(*returning->get_AsCursor()), "9");
    EXPECT_EQ(returning->get_LastRecID(), 3u);

    auto const selected = query("SELECT * FROM t");
    EXPECT_EQ(selected->get_TypeEx(), fResultCursor);
    EXPECT_EQ(RecordOf(*selected->get_AsCursor()), "7");
}

TEST(Statement, RunsEveryBoundRowOrNone) {
    TestDatabase const db("CREATE TABLE t (a UNIQUE, b)");
    auto const insert = db.sql->createStatement("INSERT INTO t VALUES (?, ?)");
    I_Value_Ptr const reused = ValueOf(kTypeLong, "1");
    insert->bind(Values({reused, reused}));
    insert->addBindRow();
    reused->put_Long(2);
    insert->bindValue(1, reused);
    insert->addBindRow();
    EXPECT_EQ(insert->sqlExecute(), 2u);

    insert->init();
    insert->bindString(1, "new");
    insert->addBindRow();
    insert->bindBool(1, true);
    EXPECT_THAT([&] { insert->sqlExecute(); }, FailsWith("UNIQUE"));
    db.Run("BEGIN");
    auto const returning = db.sql->createStatement("INSERT INTO t (a) VALUES (?) RETURNING a");
    for (char const* value : {"new", "new"}) {
        returning->bindString(1, value);
        returning->addBindRow();
    }
    EXPECT_THAT([&] { returning->sqlSelect(kClientSide, kReadOnly, kRandom); }, FailsWith("UNIQUE"));
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1,1;2,NULL");

    for (unsigned const index : {0u, 3u}) EXPECT_THAT([&] { insert->bindNull(index); }, FailsWith("no such parameter"));
    EXPECT_THAT([&] { db.sql->createStatement("SELECT * FROM nowhere"); }, FailsWith("no such table"));
}

TEST(Statement, BeginsNewRowsWithTheFirstValueAfterARun) {
    TestDatabase const db("CREATE TABLE t (a UNIQUE, b)");
    auto const insert = db.sql->createStatement("INSERT INTO t VALUES (?, ?)");
    auto const store = [&](std::initializer_list<char const*> keys) {
        for (char const* const key : keys) {
            insert->bind(Values({ValueOf(kTypeLong, key), ValueOf(kTypeText, "x")}));
            insert->addBindRow();
        }
        return insert->sqlExecute();
    };
    EXPECT_EQ(store({"1", "2"}), 2u);
    EXPECT_EQ(store({"3"}), 1u);
    EXPECT_THAT([&] { store({"4", "1"}); }, FailsWith("UNIQUE"));
    EXPECT_EQ(store({"4", "5"}), 2u);
    db.Run("DELETE FROM t WHERE a > 3");
    EXPECT_EQ(insert->sqlExecute(), 2u);

    insert->bindInt(1, 6);
    insert->bindString(2, "y");
    insert->sqlExecute();
    insert->bindInt(1, 7);
    EXPECT_EQ(insert->sqlExecute(), 1u);
    EXPECT_EQ(db.Rows("SELECT a, b FROM t ORDER BY a"), "1,x;2,x;3,x;4,x;5,x;6,y;7,y");

    insert->bindInt(1, 8);
    insert->addBindRow();
    insert->bindInt(1, 9);
    insert->bindString(2, "z");
    insert->sqlExecute();
    insert->bindInt(1, 10);
    insert->sqlExecute();
    EXPECT_EQ(db.Rows("SELECT quote(b) FROM t WHERE a > 7 ORDER BY a"), "'y';'z';NULL");
}

TEST(Statement, KeepsEmptyAndZeroHoldingDataApartFromNull) {
    TestDatabase const db;
    auto const select = db.sql->createStatement("SELECT ?, ?, ?");
    String const text(u"\uFEFFa\0b", 4);
    select->bindBinary(1, nullptr, 0);
    select->bindString(2, "");
    select->bindString(3, text);
    auto const cursor = select->sqlSelect(kClientSide, kReadOnly, kRandom);
    for (auto const& field : *cursor->get_Fields()) EXPECT_FALSE(field->get_Value()->get_IsNull()) << field->get_Id();
    EXPECT_EQ(cursor->Field(3)->get_Value()->get_String().view(), text.view());
}

TEST(Statement, RefusesAZeroInAPathAndInNoOtherText) {
    TestDatabase const db("CREATE TABLE t (a)");
    auto const run = [&](char const* sql) {
        auto const statement = db.sql->createStatement(sql);
        statement->bindString(1, String(u":memory:\0.db", 12));
        statement->sqlExecute();
    };
    for (char const* const sql : {"ATTACH ? AS other", "VACUUM INTO ?"})
        EXPECT_THAT([&] { run(sql); }, FailsWith("path")) << sql;
    for (char const* const sql :
         {"INSERT INTO t VALUES (?)", "CREATE TABLE copy AS SELECT ?", "DELETE FROM t WHERE a = ?"})
        EXPECT_NO_THROW(run(sql)) << sql;
    EXPECT_EQ(db.Rows("SELECT count(*) FROM t"), "0");
}

TEST(Cursor, IsASnapshotThatDescribesItsColumns) {
    TestDatabase const db("CREATE TABLE t (a INTEGER, b TEXT); INSERT INTO t VALUES (1, 'x'), ('one', NULL)");
    auto cursor = db.Select("SELECT a AS x, b AS x, 0.5 FROM t");
    EXPECT_EQ(cursor->Field(2)->get_OriginalTableID(), db->table("t")->get_Id());
    EXPECT_EQ(db.sql->cursor(1), cursor.get());
    db->close();

    EXPECT_EQ(cursor->OriginalTableName(1), "t");
    EXPECT_EQ(cursor->Field("x"), cursor->Field(1));
    EXPECT_EQ(cursor->Field(2)->get_Name(), "x");
    EXPECT_EQ(cursor->Field(2)->get_OriginalFieldID(), 2);
    EXPECT_EQ(cursor->Field(3)->get_Type(), kTypeVariant);
    EXPECT_EQ(cursor->Field(1)->get_Value()->get_Type(), kTypeLLong);
    ASSERT_TRUE(cursor->put_Position(2));
    EXPECT_EQ(TextOf(cursor->Field(1)->get_Value()), "one");
    EXPECT_FALSE(cursor->put_Position(3));
    EXPECT_EQ(cursor->get_Position(), 0u);
    EXPECT_TRUE(cursor->Field(1)->get_Value()->get_IsNull());
    EXPECT_THAT(IdsOf(cursor->SelectAllRecords()), testing::ElementsAre(1, 2));

    EXPECT_THAT([&] { cursor->AddRecord(); }, IsRefused());
    EXPECT_THAT([&] { cursor->Field(1)->get_Value(kAccess_ForUpdate); }, IsRefused());
    cursor.reset();
    EXPECT_EQ(db.sql->cursorCount(), 0u);
}

TEST(Cursor, TellsTablesOfOneNameApart) {
    TestDatabase const db(R"(ATTACH ':memory:' AS other; CREATE TABLE t (a); CREATE TABLE other.t (a);
                             CREATE TEMP TABLE t (a))");
    auto const origin = [&](char const* query) { return db.Select(query)->Field(1)->get_OriginalTableID(); };
    EXPECT_EQ(origin("SELECT a FROM main.t"), db->tables()->ItemAt(1)->get_Id());
    EXPECT_EQ(origin("SELECT a FROM t"), db->tables()->ItemAt(2)->get_Id());
    EXPECT_EQ(origin("SELECT a FROM other.t"), 0);
}

TEST(Cursor, ShowsStoredColumnsThatAreRenamedBeforeAnybodyAsks) {
    TestDatabase const db("CREATE TABLE t (a, b); INSERT INTO t VALUES (1, 2)");
    auto const cursor = db.Select("SELECT b, a + b FROM t");
    auto const table = db->table("t");
    table->Field("b")->put_Name("c");
    table->put_Name("u");
    EXPECT_EQ(cursor->Field(1)->get_OriginalTableID(), table->get_Id());
    EXPECT_EQ(cursor->Field(1)->get_OriginalFieldID(), table->Field("c")->get_Id());
    EXPECT_EQ(cursor->Field(2)->get_OriginalTableID(), 0);
}

TEST(Cursor, ShowsStoredColumnsThatSqlRenamesBeforeAnybodyAsks) {
    TestDatabase const db("CREATE TABLE t (a, b)");
    auto const cursor = db.Select("SELECT b FROM t");
    db.Run("ALTER TABLE t RENAME b TO c");
    EXPECT_EQ(cursor->Field(1)->get_OriginalTableID(), db->table("t")->get_Id());
    EXPECT_EQ(cursor->Field(1)->get_OriginalFieldID(), 2);
}

TEST(Cursor, NamesTheTablesThatAViewReadsNow) {
    TestDatabase const db("CREATE TABLE a (x); CREATE TABLE b (x); CREATE VIEW v AS SELECT * FROM a");
    for (char const* table : {"a", "b", "b"}) {
        EXPECT_EQ(db.Select("SELECT * FROM v")->OriginalTableName(1), table);
        db.Run("DROP VIEW v; CREATE VIEW v AS SELECT * FROM b");
    }
}

TEST(Cursor, ReadsTheTableThatItsQueryNamesNow) {
    TestDatabase const db("ATTACH ':memory:' AS other; CREATE TABLE other.t (a); INSERT INTO other.t VALUES ('other')");
    char const* const query = "SELECT * FROM t";
    EXPECT_EQ(db.Rows(query), "other");
    db.Run("CREATE TABLE main.t (a, b); INSERT INTO main.t VALUES ('main', 1)");
    EXPECT_EQ(db.Rows(query), "main,1");

    db.Run("CREATE TEMP TABLE t (a); INSERT INTO temp.t VALUES ('temp'); SAVEPOINT step; DROP TABLE temp.t");
    EXPECT_THAT([&] { db.Run("ALTER TABLE t RENAME b TO a"); }, FailsWith("duplicate column"));
    EXPECT_EQ(db.Rows(query), "main,1");
    db.Run("ROLLBACK");
    EXPECT_EQ(db.Rows(query), "temp");
}

TEST(Cursor, ExplainsNoCommandForATableThatIsGone) {
    TestDatabase const db("CREATE TABLE t (a)");
    char const* const query = "EXPLAIN DELETE FROM t";
    db.Rows(query);
    db.Run("DROP TABLE t");
    EXPECT_THAT([&] { db.Rows(query); }, FailsWith("no such table"));
}

TEST(Cursor, KeepsTextsAndBlobsOfEveryLength) {
    TestDatabase const db;
    auto const cursor = db.Select(
        "WITH RECURSIVE n (i) AS (VALUES (0) UNION SELECT i + 1 FROM n WHERE i < 300) "
        "SELECT replace(hex(zeroblob(i)), '00', 'x') || 'é', zeroblob(i) FROM n");
    for (unsigned length = 0; length <= 300; ++length) {
        ASSERT_TRUE(cursor->put_Position(length + 1));
        EXPECT_EQ(TextOf(cursor->Field(1)->get_Value()), std::string(length, 'x') + "é");
        EXPECT_EQ(cursor->Field(2)->get_Value()->get_ByteLength(), length);
    }
}

TEST(Cursor, IsAtItsEndOnceEachRecordWasRead) {
    for (auto [query, records] : {std::pair{"SELECT 1 WHERE 0", ""}, {"VALUES (1)", "1"}, {"VALUES (1), (2)", "12"}}) {
        std::string seen;
        for (auto const cursor = TestDatabase().Select(query); !cursor->get_Eof(); cursor->NextRecord())
            seen += RecordOf(*cursor);
        EXPECT_EQ(seen, records);
    }
}

TEST(Cursor, OdbcMovesStartBeforeTheFirstRecordAndLeaveAtTheEnds) {
    auto const cursor = TestDatabase().Select("VALUES (1), (2)");
    std::string seen;
    while (cursor->NextRecordODBC()) seen += RecordOf(*cursor);
    EXPECT_EQ(cursor->get_Position(), 0u);
    while (cursor->PrevRecordODBC()) seen += RecordOf(*cursor);
    EXPECT_EQ(seen, "1221");
}

}  // namespace
}  // namespace qmx::test
