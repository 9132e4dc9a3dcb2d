/*
 * Checks that SQLite databases and single tables survive being written as SQL text, read back and
 * cloned, and that refused or interrupted work leaves files and records as they were. A typical
 * test works in a temporary folder, calls the engine through its interfaces, then compares query
 * results and the exact list of files, which would betray a leftover draft. Shop builds a database
 * full of awkward values, and ExpectCopyOf judges a copy of it. Two system functions are replaced
 * for the whole process; they share two globals with the tests, which use them to force a failure
 * or to look at a file's earlier mode.
 */
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>

#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Disk/WriteLock.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace {
// Shared by the whole process: a test that sets it has to clear it again, or later tests would run
// with failing renames too.
bool gReplacesAlways = false;
// Holds the mode from the latest fchmod call only, so read it right after the dump in question.
mode_t gModeBefore = 0;
}  // namespace

/// Replaces the system's function. With `gReplacesAlways`, it fails as on a volume that supports no flags.
extern "C" int renameat2(int oldFolder, char const* oldPath, int newFolder, char const* newPath,
                         unsigned flags) noexcept {
    // The raw system call is needed here, since calling renameat2 by name would enter this
    // function again.
    if (!gReplacesAlways)
        return static_cast<int>(::syscall(SYS_renameat2, oldFolder, oldPath, newFolder, newPath, flags));
    errno = EINVAL;
    return -1;
}

/// Replaces the system's function, and notes in `gModeBefore` what it changes.
extern "C" int fchmod(int file, mode_t mode) noexcept {
    // Zeroed first, so that a failing fstat records mode 0 and not leftover stack contents.
    struct stat before{};
    ::fstat(file, &before);
    gModeBefore = before.st_mode;
    return static_cast<int>(::syscall(SYS_fchmod, file, mode));
}

namespace qmx::test {
namespace {

// Each oddity can break a copy. Foreign keys are off because child comes before parent and record
// 11 refers to a missing 99. Deleting id 8 leaves the AUTOINCREMENT counter at 8, above the
// largest id. The row ids have gaps. The values include a NUL, a character beyond 16 bits,
// negative infinity and a product near the smallest double. The columns of hidden cover all three
// names of the row id. The trigger would alter records inserted after it exists. The view ends in
// a line comment, which would swallow a semicolon put on the same line.
constexpr char kShop[] = R"(
    PRAGMA foreign_keys = OFF;
    CREATE TABLE child (parent REFERENCES parent, datum);
    CREATE TABLE parent (id INTEGER PRIMARY KEY AUTOINCREMENT, twice AS (id * 2));
    INSERT INTO parent VALUES (1), (8);
    DELETE FROM parent WHERE id = 8;
    INSERT INTO child (rowid, parent, datum) VALUES (3, 1, 'it''s' || char(10, 0, 119070)), (5, 1, X'00FF'),
                                                    (6, 1, 0.1 + 0.2), (9, NULL, -9e999), (10, NULL, 2.0),
                                                    (11, 99, 2.2e-162 * 2.2e-162), (12, 1, '~' || char(13, 10));
    CREATE TABLE hidden (rowid REFERENCES nowhere, oid, _rowid_);
    INSERT INTO hidden VALUES (1, 2, 3);
    CREATE INDEX noted ON child (datum) -- and why
    ;
    CREATE TRIGGER stamp AFTER INSERT ON child BEGIN UPDATE child SET datum = 'stamped' WHERE rowid = new.rowid; END;
    CREATE VIEW exact AS SELECT rowid, parent, typeof(datum), hex(datum), datum = 0.1 + 0.2 FROM child -- all of it)";

// Adds what the script cannot express by itself: a key-value store, a type, a schema version and
// an application id, which is negative to show that its sign survives.
TestDatabase Shop() {
    TestDatabase db(kShop);
    db->createKeyValue("pairs", 0)->Insert("k", ValueOf(kTypeLong, "1"));
    db->createType("Kind", vcScalarType);
    db->setSchemaVersion(4);
    db.Run("PRAGMA application_id = -5");
    return db;
}

// Call it once per copy, because its last check inserts a record. The original is only read.
void ExpectCopyOf(TestDatabase const& original, std::string const& path, bool withRecords) {
    auto const copy = TestDatabase::At(path);
    copy->open();
    // The view shows row ids, types and bytes, and compares with 0.1 + 0.2, which is true only if
    // the double came back with its last bit intact.
    EXPECT_EQ(copy.Rows("SELECT * FROM exact"), withRecords ? original.Rows("SELECT * FROM exact") : "");
    // Sorted by name, since a copy may create its objects in another order.
    constexpr char kDefinitions[] = "SELECT sql FROM sqlite_schema ORDER BY name";
    EXPECT_EQ(copy.Rows(kDefinitions), original.Rows(kDefinitions));
    EXPECT_EQ(copy->table("hidden")->get_RecordCount(), withRecords ? 1u : 0u);
    EXPECT_EQ(copy->keyValue("pairs")->get_PairCount(), withRecords ? 1u : 0u);
    EXPECT_EQ(copy->typeCount(), 1u);
    EXPECT_EQ(copy->schemaVersion(), 4);
    EXPECT_EQ(copy.Rows("PRAGMA application_id"), "-5");
    // Proves that the AUTOINCREMENT counter was copied: it stood at 8, so the next id is 9. Going
    // by the largest remaining id, 1, would give 2. A copy without records starts at 1.
    EXPECT_EQ(copy.Rows("INSERT INTO parent DEFAULT VALUES RETURNING id"), withRecords ? "9" : "1");
}

TEST(Dump, RebuildsTheDatabaseExactly) {
    auto const db = Shop();
    for (auto [encoding, system] :
         {std::pair{"UTF-16", kOsWindows}, std::pair{"utf-8", kOsMac}, std::pair{"utf-8", kOsUnix}}) {
        SCOPED_TRACE(encoding);
        TempFolder const folder;
        // Record 12 of child ends in a carriage return and a line feed, so the check below would
        // find that pair if it were written literally. The Windows dump is exempt from the check.
        db->dump(LocationOf(folder / "dump"), kDump_SQL, kStructureAndRecords, true, system, encoding);
        // SQLite's shell would make a line feed of it.
        EXPECT_TRUE(system == kOsWindows || folder.Read("dump").find("\r\n") == std::string::npos);
        db->loadDump(LocationOf(folder / "dump"), LocationOf(folder / "copy"), kDump_SQL, encoding);
        ExpectCopyOf(db, folder / "copy", true);
    }
}

TEST(Dump, LeavesNoHalfWorkBehind) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    // The first statement is valid and the second is not, so the load fails after it has already
    // done some work.
    auto const dump = LocationOf(folder.Write("dump", "CREATE TABLE t (a); nonsense"));
    EXPECT_THAT([&] { db->loadDump(dump, LocationOf(folder / "new"), kDump_SQL, "UTF-8"); }, FailsWith("syntax"));
    EXPECT_THAT([&] { db->loadDump(dump, LocationOf(folder / "new"), kDump_SQL, "UTF-16"); }, FailsWith("not UTF-16"));
    EXPECT_THAT([&] { db->dump(dump, kDump_XML, kStructureOnly, true, kOsUnix, "UTF-8"); }, IsRefused());
    // The target is the file of the very database being dumped.
    EXPECT_THAT([&] { db->dump(db->location(), kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8"); },
                FailsWith("replace"));
    // Comes after the other cases, because a database with a virtual table is refused as a whole
    // and that would hide their own reasons.
    db.Run("CREATE VIRTUAL TABLE words USING fts5 (a)");
    EXPECT_THAT([&] { db->dump(dump, kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8"); }, IsRefused());
    // One look covers all the failures above: no "new", no draft, and below, the old dump
    // unchanged.
    EXPECT_THAT(folder.List(), testing::ElementsAre("db", "dump"));
    EXPECT_EQ(folder.Read("dump"), "CREATE TABLE t (a); nonsense");
}

TEST(Dump, ReplacesNoDatabase) {
    TempFolder const folder;
    TestDatabase const source("CREATE TABLE t (a)");
    auto const dump = [&] {
        source->dump(LocationOf(folder / "db"), kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    };
    // Both journal modes are tried, since they keep different files and locks beside the database.
    for (char const* const mode : {"DELETE", "WAL"}) {
        auto const db = TestDatabase::At(folder / "db");
        db->create();
        // BEGIN IMMEDIATE takes the write lock and keeps it, so the dump meets a database in use.
        db.Run(("PRAGMA journal_mode = " + std::string(mode) + "; CREATE TABLE own (a); BEGIN IMMEDIATE").c_str());
        // POSIX drops all record locks that a process has on a file as soon as it closes any
        // descriptor of that file. Merely opening and closing the target to look at it would thus
        // unlock it. The check below asks from another process, because such locks never conflict
        // within one; its timeout of 0 makes it fail at once.
        EXPECT_THAT(dump, FailsWith("cannot replace a database")) << mode;
        // The look at the file has left its locks alone.
        EXPECT_EQ(
            OutputOf(Python("import sqlite3, sys\ntry: sqlite3.connect(sys.argv[1], 0).execute('BEGIN IMMEDIATE')\n"
                            "except sqlite3.OperationalError as error: print(error)",
                            {folder / "db"})),
            "database is locked\n");
        // Now the database is at rest, with no lock or connection to give it away, and must still
        // be recognised.
        db.Run("COMMIT");
        db->close();
        EXPECT_THAT(dump, FailsWith("cannot replace a database")) << mode;
        // Clears the path, so that the next mode can create its database there.
        db->throwOut();
    }
    // An empty file may be replaced, and so may the dump that the first call leaves for the
    // second.
    folder.Write("db", "");
    dump();
    dump();
}

TEST(Dump, IsRefusedWithoutItsEnd) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES (1), (2)");
    auto const dump = LocationOf(folder / "dump");
    auto const load = [&] { db->loadDump(dump, LocationOf(folder / "new"), kDump_SQL, "UTF-8"); };
    auto const loadTable = [&] { db->table("t")->LoadDump(dump, kDump_SQL, "UTF-8"); };

    db->table("t")->Dump(dump, kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    std::string const whole = folder.Read("dump");
    // Cuts the dump at its line ends, from the last towards the first. The search starts at size -
    // 2 to pass over a final line feed: "a\nb\nc\n" is cut to "a\nb", then to "a". The test for
    // end > 0 keeps end - 1 from wrapping around.
    for (std::size_t end = whole.rfind('\n', whole.size() - 2); end != whole.npos && end > 0;
         end = whole.rfind('\n', end - 1)) {
        folder.Write("dump", whole.substr(0, end));
        EXPECT_THAT(load, FailsWith("its end is missing"));
        EXPECT_THAT(loadTable, FailsWith("its end is missing"));
    }
    // The loop never gets to an empty file, so it is tried separately.
    folder.Write("dump", "");
    EXPECT_THAT(load, FailsWith("its end is missing"));
    // The refused table loads must not have added any of the records that the shortened dumps
    // still held.
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1;2");
    EXPECT_THAT(folder.List(), testing::ElementsAre("dump"));

    // Dumps of other programs bear no marks.
    folder.Write("dump", "PRAGMA foreign_keys=OFF; CREATE TABLE t (a)");
    load();
}

TEST(Dump, TakesTheLongestNamesThatDatabasesHave) {
    TempFolder const folder;
    // File names on common Linux file systems have at most 255 bytes, and SQLite appends
    // "-journal" to a database's name. sizeof counts the terminating zero, so this is 255 - 9 + 1
    // = 247 letters, and 247 + 8 is exactly 255.
    std::string const name(255 - sizeof "-journal" + 1, 'n');
    TestDatabase const db("CREATE TABLE t (a)");
    // This name takes up all 255 bytes, so a draft's name cannot be made by appending to it.
    auto const dump = LocationOf(folder / std::string(255, 'd'));
    db->dump(dump, kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    db->loadDump(dump, LocationOf(folder / name), kDump_SQL, "UTF-8");
    EXPECT_THAT(folder.List(), testing::ElementsAre(std::string(255, 'd'), name));
}

// For a = 1 the value is "ab;c" and 270000 clefs, for a = 2 it is "b;c" and 540000. A clef takes
// four bytes in either encoding, so the first value has over a million bytes. The prefixes differ
// by one character, which shifts the clefs against the edges of the pieces. The semicolon must not
// be taken for the end of a statement.
TEST(Dump, IsReadInPiecesOfAnySize) {
    TempFolder const folder;
    // Each record is longer than a piece. In UTF-16 one of them has a surrogate pair on the edge.
    TestDatabase const db(
        R"(CREATE TABLE t (a, b AS (substr('ab;c', a) || replace(hex(zeroblob(a * 270000)), '00', '𝄞')));
                             CREATE TABLE copy (a, b); INSERT INTO t (a) VALUES (1), (2);
                             INSERT INTO copy SELECT a, b FROM t)");
    for (char const* const encoding : {"UTF-8", "UTF-16"}) {
        std::string const copy = folder / encoding;
        db->dump(LocationOf(folder / "dump"), kDump_SQL, kStructureAndRecords, true, kOsUnix, encoding);
        db->loadDump(LocationOf(folder / "dump"), LocationOf(copy), kDump_SQL, encoding);
        auto const loaded = TestDatabase::At(copy);
        loaded->open();
        // The loaded database computes t.b afresh, whereas copy.b went through the text, so a
        // character damaged at an edge makes them differ.
        EXPECT_EQ(loaded.Rows("SELECT t.b = copy.b FROM t JOIN copy USING (a)"), "1;1") << encoding;
    }
}

TEST(Dump, ReachesNoOtherDatabase) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a)");
    std::string const other = "'" + folder / "other" + "'";
    // SQLite's heap limits apply to the whole process. Starting from 0, a limit set by a load
    // would show up in this connection as well.
    db.Run("PRAGMA hard_heap_limit = 0");
    for (std::string const& command :
         {"ATTACH " + other + " AS o", std::string("COMMIT"), std::string("RELEASE kestrimor_step"),
          std::string("PRAGMA hard_heap_limit = 100000000"), std::string("EXPLAIN PRAGMA Soft_Heap_Limit = 100000000"),
          "PRAGMA temp_store_directory = " + other}) {
        auto const dump = LocationOf(folder.Write("dump", command + "; VACUUM INTO " + other));
        EXPECT_THAT([&] { db->loadDump(dump, LocationOf(folder / "new"), kDump_SQL, "UTF-8"); },
                    FailsWith("cannot hold"));
    }
    EXPECT_EQ(db.Rows("PRAGMA hard_heap_limit"), "0");
    EXPECT_EQ(db.Rows("PRAGMA soft_heap_limit"), "0");
    EXPECT_THAT(folder.List(), testing::ElementsAre("dump"));

    // With another database attached, dumping the table still works, but loading into it is
    // refused.
    db.Run("ATTACH ':memory:' AS o");
    auto const dump = LocationOf(folder / "dump");
    db->table("t")->Dump(dump, kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    EXPECT_THAT([&] { db->table("t")->LoadDump(dump, kDump_SQL, "UTF-8"); }, FailsWith("detach"));
}

TEST(Dump, WritesToTheFileThatThePathLeadsTo) {
    namespace fs = std::filesystem;
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a)");
    auto const dump = [&](std::string const& path) {
        db->dump(LocationOf(path), kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    };
    // The link leads to a file that does not exist yet. The dump has to create that file and leave
    // the link in place.
    fs::create_symlink("target", folder / "link");
    // A new file asks for 0666, and the mask 027 leaves 0640. The mask belongs to the process, so
    // it is put back straight after the dump.
    mode_t const mask = ::umask(027);
    dump(folder / "link");
    ::umask(mask);
    EXPECT_EQ(fs::status(folder / "target").permissions(), fs::perms{0640});
    // An unusual mode that no ordinary mask would produce, so finding it again shows that it was
    // taken over from the replaced file.
    fs::permissions(folder / "target", fs::perms{0604});
    folder.Write("target", "old");
    dump(folder / "link");
    EXPECT_EQ(fs::status(folder / "target").permissions(), fs::perms{0604});
    // The target shuts out its group. A draft made with 0666 under a mask of 022 would have 0644,
    // and the group could read it until fchmod set the final mode.
    EXPECT_EQ(gModeBefore & S_IRWXG, 0u) << "others could read the draft";
    EXPECT_THAT(folder.Read("target"), testing::HasSubstr("CREATE TABLE t (a);"));

    // Every write to /dev/full fails for lack of space. A device has to be written to directly:
    // renaming a draft over it would put a plain file in its place, which root could really do.
    fs::create_symlink("/dev/full", folder / "device");
    EXPECT_THAT([&] { dump(folder / "device"); }, FailsWith("No space left"));
    EXPECT_TRUE(fs::is_character_file("/dev/full"));
    EXPECT_THAT(folder.List(), testing::ElementsAre("device", "link", "target"));
}

TEST(Dump, LeavesAFileToItsOwnerAndGroup) {
    if (::geteuid() != 0) GTEST_SKIP() << "Only root can give files away.";
    // The two numbers differ from each other and from root's 0, so a swapped or forgotten one is
    // noticed. They need no accounts.
    constexpr uid_t kUser = 4711;
    constexpr gid_t kGroup = 4712;
    TempFolder const folder;
    std::string const path = folder.Write("dump", "old");
    ASSERT_TRUE(::chown(path.c_str(), kUser, kGroup) == 0 && ::chmod(path.c_str(), 0640) == 0);
    TestDatabase()->dump(LocationOf(path), kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    struct stat status{};
    ASSERT_EQ(::stat(path.c_str(), &status), 0);
    EXPECT_EQ(status.st_uid, kUser);
    EXPECT_EQ(status.st_gid, kGroup);
    EXPECT_EQ(status.st_mode & ALLPERMS, 0640U);
}

TEST(Dump, RemovesTheDraftsOfKilledOnes) {
    TempFolder const folder;
    // Only the first is an abandoned draft of "dump". The second will be locked, the third has
    // another kind of name, and the fourth belongs to another target.
    for (char const* const name : {"dump.kmdraft1", "dump.kmdraft2", "dump.new1", "other.kmdraft1"})
        folder.Write(name, "");
    // Has to stay open until the dump is over, as the lock that marks this draft as in use is
    // taken through it.
    posix::Descriptor const held = posix::Descriptor::Open(folder / "dump.kmdraft2", O_RDWR);
    ASSERT_EQ(WriteLock().Acquire(held.get(), folder / "dump.kmdraft2"), 0);
    TestDatabase()->dump(LocationOf(folder / "dump"), kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    EXPECT_THAT(folder.List(), testing::ElementsAre("dump", "dump.kmdraft2", "dump.new1", "other.kmdraft1"));
}

TEST(Dump, IsLoadedAgainAfterTheProcessWasKilled) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES (1)");
    auto const dump = LocationOf(folder / "dump");
    db->dump(dump, kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    // What a killed load to "new" can leave: its draft, the database in the making and that one's
    // journal. Nothing locks them, so the next load to the same target clears them away.
    for (char const* const name : {"new.kmdraft1", "new.kmdraft1-database", "new.kmdraft1-database-journal"})
        folder.Write(name, "");
    // SQLite would take it for that of the new database.
    folder.Write("new-journal", "of an old one");
    db->loadDump(dump, LocationOf(folder / "new"), kDump_SQL, "UTF-8");
    EXPECT_THAT(folder.List(), testing::ElementsAre("dump", "new"));
    auto const loaded = TestDatabase::At(folder / "new");
    loaded->open();
    EXPECT_EQ(loaded.Rows("SELECT * FROM t"), "1");
}

TEST(Dump, LeavesNoDraftToADatabaseThatIsMadeOrThrownOut) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    // Called twice, since making a database and throwing it out each have to clear the drafts by
    // themselves.
    auto const leaveDraft = [&] {
        for (char const* const name : {"db.kmdraft1", "db.kmdraft1-database"}) folder.Write(name, "");
    };
    leaveDraft();
    db->create();
    EXPECT_THAT(folder.List(), testing::ElementsAre("db"));
    leaveDraft();
    db->throwOut();
    EXPECT_THAT(folder.List(), testing::IsEmpty());
}

TEST(Dump, IsLoadedWhereTheSystemCannotRenameWithoutReplacing) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a); INSERT INTO t VALUES (1)");
    gReplacesAlways = true;
    // With renameat2 failing, the finished copy has to get its name in another way, and the list
    // below shows that no second name or draft remains.
    db->cloneDB(LocationOf(folder / "new"), true);
    gReplacesAlways = false;
    EXPECT_THAT(folder.List(), testing::ElementsAre("new"));
    auto const copy = TestDatabase::At(folder / "new");
    copy->open();
    EXPECT_EQ(copy.Rows("SELECT * FROM t"), "1");
}

TEST(Dump, OfATableLeavesNothingWhenItFails) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a); CREATE TABLE u (a)");
    auto const dump = LocationOf(folder / "dump");
    db->table("t")->Dump(dump, kDump_SQL, kStructureOnly, true, kOsUnix, "UTF-8");
    // Cuts the dump before its closing mark, so that statements can be put inside it. The mark is
    // added again below; without it, the load would be refused for the missing end instead.
    std::string const head = folder.Read("dump").substr(0, folder.Read("dump").find("/* End"));
    // These would end or nest the transaction around the load, or change a setting of the
    // connection. The inserts before them must be undone, also the one into u, which is not the
    // table being loaded.
    for (char const* const end : {"COMMIT", "END", "ROLLBACK", "BEGIN", "RELEASE kestrimor_step", "SAVEPOINT s",
                                  "PRAGMA query_only = ON", "PRAGMA defer_foreign_keys = OFF"}) {
        folder.Write("dump", head + "INSERT INTO t VALUES (1); INSERT INTO u VALUES (1); " + end + "; /* End dump */;");
        EXPECT_THAT([&] { db->table("t")->LoadDump(dump, kDump_SQL, "UTF-8"); }, FailsWith("cannot hold"));
        EXPECT_EQ(db.Rows("SELECT count(*) FROM t UNION ALL SELECT count(*) FROM u"), "0;0") << end;
    }
}

TEST(Dump, OfATableDefersNoForeignKeysBeyondItsLoad) {
    TempFolder const folder;
    // The dump lists record 1 before record 2, to which it refers, so loading works only while
    // foreign key checks are deferred. The BEGIN stays open through the whole test, because SQLite
    // would reset the deferral by itself at the end of a transaction.
    TestDatabase const db(R"(CREATE TABLE t (id INTEGER PRIMARY KEY, next REFERENCES t);
                             INSERT INTO t VALUES (2, NULL), (1, 2); BEGIN)");
    auto const dump = LocationOf(folder / "dump");
    db->table("t")->Dump(dump, kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    db.Run("DELETE FROM t WHERE id = 1; DELETE FROM t");
    db->table("t")->LoadDump(dump, kDump_SQL, "UTF-8");
    // Still in the same transaction, a bad reference must fail at once, not only at COMMIT.
    EXPECT_THAT([&] { db.Run("INSERT INTO t VALUES (3, 99)"); }, FailsWith("FOREIGN KEY"));

    // The record that a loaded one refers to may be added until the transaction ends.
    db.Run("DELETE FROM t WHERE id = 1; DELETE FROM t");
    // Record 1 now refers to 3, which neither the dump nor the table has. The 6 is the length of
    // "(1, 2)".
    folder.Write("dump", folder.Read("dump").replace(folder.Read("dump").find("(1, 2)"), 6, "(1, 3)"));
    db->table("t")->LoadDump(dump, kDump_SQL, "UTF-8");
    // A COMMIT that fails over foreign keys leaves the transaction open, so adding record 3
    // settles the matter and the next COMMIT succeeds.
    EXPECT_THAT([&] { db.Run("COMMIT"); }, FailsWith("FOREIGN KEY"));
    db.Run("INSERT INTO t VALUES (3, NULL); COMMIT");
}

TEST(Dump, OfATableReachesTheOneThatWasAsked) {
    TempFolder const folder;
    // SQLite looks in temp first, so a plain "t" would mean the temporary table and the permanent
    // one could be missed.
    TestDatabase const db(R"(CREATE TABLE t (a); CREATE INDEX i ON t (a); INSERT INTO t VALUES (2), (1);
                             CREATE TEMP TABLE t (b); INSERT INTO temp.t VALUES (3))");
    auto const dump = LocationOf(folder / "dump");
    for (unsigned const position : {1u, 2u}) {
        auto const table = db->tables()->ItemAt(position);
        table->Dump(dump, kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
        // Each table takes in its own dump and so holds its records twice: 2;1 becomes 2;1;2;1,
        // and 3 becomes 3;3.
        table->LoadDump(dump, kDump_SQL, "UTF-8");
    }
    EXPECT_EQ(db.Rows("SELECT * FROM main.t"), "2;1;2;1");
    EXPECT_EQ(db.Rows("SELECT * FROM temp.t"), "3;3");
    EXPECT_EQ(db->tableCount(), 2u);
}

TEST(Dump, OfATableSetsOffNoTriggers) {
    TempFolder const folder;
    TestDatabase const db(R"(
        PRAGMA encoding = 'UTF-16'; CREATE TABLE t (a); CREATE TABLE log (a); INSERT INTO t VALUES ('~0' || char(0, 233));
        CREATE TRIGGER stored AFTER INSERT ON t BEGIN INSERT INTO log VALUES (1); END;
        CREATE TEMP TRIGGER temporary AFTER INSERT ON t BEGIN INSERT INTO log VALUES (2); END)");
    auto const dump = LocationOf(folder / "dump");
    db->table("t")->Dump(dump, kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    db->table("t")->LoadDump(dump, kDump_SQL, "UTF-8");
    // In little-endian UTF-16, "~", "0", NUL and U+00E9 are 7E00, 3000, 0000 and E900. The second
    // record equals the first, so the NUL did not cut the text short on its way through UTF-8.
    EXPECT_EQ(db.Rows("SELECT hex(a) FROM t"), "7E0030000000E900;7E0030000000E900");
    EXPECT_EQ(db->table("log")->get_RecordCount(), 0u);
    // The triggers were only held back during the load: this insert sets off both, the stored and
    // the temporary one.
    db.Run("INSERT INTO t VALUES (1)");
    EXPECT_EQ(db->table("log")->get_RecordCount(), 2u);
}

TEST(Dump, OfATableSeesWhatOthersHaveChanged) {
    TempFolder const folder;
    auto const db = TestDatabase::At(folder / "db");
    db->create();
    auto const table = db->createTable("t", kTblPermanent, kStorage_Default, kTable_Separate);
    auto const other = TestDatabase::At(folder / "db");
    other->open();
    // A plain BEGIN takes no lock and no snapshot until the first read, so the other connection
    // can still change the table.
    db.Run("BEGIN");
    // The table object was made before this column existed, so the dump has to read the definition
    // anew.
    other.Run("ALTER TABLE t ADD COLUMN a; INSERT INTO t (a) VALUES (7)");
    table->Dump(LocationOf(folder / "dump"), kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    EXPECT_THAT(folder.Read("dump"), testing::HasSubstr("VALUES (7)"));
}

TEST(Dump, DefinesATableWithoutFields) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a, b); INSERT INTO t VALUES (1, 2)");
    auto const dump = LocationOf(folder / "dump");
    db->table("t")->Dump(dump, kDump_SQL, kStructureAndRecords, true, kOsUnix, "UTF-8");
    TestDatabase const target;
    // The table has no fields yet, so the load must take a and b from the definition in the dump.
    auto const table = target->createTable("t", kTblPermanent, kStorage_Default, kTable_Separate);
    table->LoadDump(dump, kDump_SQL, "UTF-8");
    EXPECT_EQ(RecordsOf(*table), "1,2");
}

TEST(Dump, OfATableAddsToThatTableOnly) {
    TempFolder const folder;
    TestDatabase const db("CREATE TABLE t (a); CREATE INDEX i ON t (a); INSERT INTO t VALUES (1); CREATE TABLE u (a)");
    auto const dump = LocationOf(folder / "dump");
    db->table("t")->Dump(dump, kDump_SQL, kStructureAndRecords, true, kOsDefault, "UTF-16");
    db->table("t")->LoadDump(dump, kDump_SQL, "UTF-16");
    // The dump names t, and loading it into u must neither fill u nor add to t a second time.
    EXPECT_THAT([&] { db->table("u")->LoadDump(dump, kDump_SQL, "UTF-16"); }, FailsWith("not a dump of u"));
    EXPECT_EQ(db.Rows("SELECT * FROM t"), "1;1");
}

TEST(Clone, CopiesWithOrWithoutRecordsButOverwritesNothing) {
    auto const db = Shop();
    for (bool const withRecords : {true, false}) {
        TempFolder const folder;
        db->cloneDB(LocationOf(folder / "copy"), withRecords);
        // Tried before the copy is checked, so that the check also shows that the refused clone
        // left it intact.
        EXPECT_THAT([&] { db->cloneDB(LocationOf(folder / "copy"), true); }, FailsWith("cannot create"));
        ExpectCopyOf(db, folder / "copy", withRecords);
    }
    EXPECT_THAT([&] { db->cloneDB(TestDatabase("CREATE TABLE mine (a)").base, true); }, FailsWith("not empty"));
    // Comes last, since the transaction stays open and would block any further clone.
    db.Run("BEGIN; DELETE FROM child");
    EXPECT_THAT([&] { db->cloneDB(TestDatabase().base, true); }, FailsWith("end the transaction"));
}

TEST(Clone, InMemoryTakesPagesOfAnySize) {
    // The copy is still without pages and can adopt the size of 512.
    TestDatabase const db("PRAGMA page_size = 512; CREATE TABLE t (a); INSERT INTO t VALUES (1)");
    TestDatabase const copy;
    db->cloneDB(copy.base, true);
    EXPECT_EQ(copy.Rows("SELECT * FROM t"), "1");
    // Dropping the table empties the schema, but the pages already exist in the default size, and
    // SQLite cannot change that for a database in memory.
    TestDatabase const used("CREATE TABLE t (a); DROP TABLE t");
    EXPECT_THAT([&] { db->cloneDB(used.base, true); }, FailsWith("pages of another size"));
}

}  // namespace
}  // namespace qmx::test
