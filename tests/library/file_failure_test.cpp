// Each test fails every file call of one piece of work in turn, or every allocation. Work that reports no error must be
// complete, and none may harm what was stored before or keep a lock.

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/Logs/LogFactories.h"
#include "QMX/publ/Util_classes/Streams/I_OStream.h"
#include "tests/support/faults/fault.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

using faults::fault;
using testing::AnyOf;
using testing::ElementsAre;
using testing::StartsWith;

void ForEachFileCall(std::function<void(fault&)> const& attempt) {
    faults::for_each_fault(faults::resource::files, attempt);
}

/// False when the fault makes `work` throw an `Exception`.
template <class Exception>
bool Succeeds(fault& planned, std::function<void()> const& work) {
    try {
        planned.during(work);
        return true;
    } catch (Exception const&) {
        EXPECT_TRUE(planned.has_struck());
        return false;
    }
}

void Write(I_File& file, uint64_t position, std::string_view text) { file.Write(text.data(), position, text.size()); }

void ExpectWritableByAnother(std::string const& path) {
    smart_ptr<I_File> const other = CreateOrOpenTextFile(LocationOf(path));
    EXPECT_FALSE(other->get_IsReadOnly());
    other->Close();
}

TEST(FileFailure, InCreatingWritingAndClosingAFile) {
    for (bool const replaces : {false, true}) {
        ForEachFileCall([&](fault& planned) {
            TempFolder const folder;
            if (replaces) folder.Write("data", "an older and longer file");
            smart_ptr<I_File> const file = CreateFile(LocationOf(folder / "data"));
            auto const work = [&] {
                file->Create();
                Write(*file, 0, "one");
                Write(*file, 4, "two");
                bool const hadStruck = planned.has_struck();
                file->Flush();
                EXPECT_EQ(planned.has_struck(), hadStruck) << "a refused flush was reported as done";
                file->Close();
            };
            if (!Succeeds<xOSFileError>(planned, work)) {
                file->Close();
                work();
            }
            EXPECT_EQ(folder.Read("data"), std::string("one\0two", 7));
            EXPECT_THAT(folder.List(), ElementsAre("data"));
            ExpectWritableByAnother(folder / "data");
        });
    }
}

TEST(FileFailure, InChangingAFile) {
    ForEachFileCall([](fault& planned) {
        TempFolder const folder;
        smart_ptr<I_File> const file = CreateFile(LocationOf(folder.Write("data", "one two three")));
        bool const isComplete = Succeeds<xOSFileError>(planned, [&] {
            file->Open();
            Write(*file, 4, "TWO");
            Write(*file, file->get_Length(), " four");
            file->Close();
        });
        file->Close();

        if (isComplete) {
            EXPECT_EQ(folder.Read("data"), "one TWO three four");
        }
        EXPECT_THAT(folder.Read("data"), AnyOf("one two three", "one TWo three", StartsWith("one TWO three")));
        ExpectWritableByAnother(folder / "data");
    });
}

TEST(FileFailure, InClosingALog) {
    ForEachFileCall([](fault& planned) {
        TempFolder const folder;
        smart_ptr<I_LogFile> const log = CreateLogFile(LocationOf(folder / "log"), 0, false);
        *log << "text";
        Succeeds<xOSFileError>(planned, [&] { log->Close(); });
        ExpectWritableByAnother(folder / "log");
    });
}

TEST(FileFailure, ForLackOfMemoryWhileOpeningAFile) {
    TempFolder const folder;
    smart_ptr<I_Location> const location = LocationOf(folder.Write("data", "text"));
    for (auto const opening : {&I_File::Open, &I_File::Create}) {
        faults::for_each_fault(faults::resource::memory, [&](fault& planned) {
            smart_ptr<I_File> const file = CreateFile(location);
            if (Succeeds<std::bad_alloc>(planned, [&] { ((*file).*opening)(); })) file->Close();
            EXPECT_FALSE(file->get_IsOpen());
            ExpectWritableByAnother(folder / "data");
        });
    }
}

TEST(FileFailure, InCreatingADatabase) {
    ForEachFileCall([](fault& planned) {
        TempFolder const folder;
        auto const database = TestDatabase::At(folder / "data");
        if (!Succeeds<ksql::xKSQLException>(planned, [&] { database->create(); })) {
            EXPECT_FALSE(database->isOpen());
            database->create();
        }
        database.Run("CREATE TABLE item(name)");
    });
}

TEST(FileFailure, InWritingAndClosingADatabase) {
    TempFolder const folder;
    auto const database = TestDatabase::At(folder / "data");
    database->create();
    database.Run("CREATE TABLE item(name TEXT UNIQUE); INSERT INTO item VALUES ('old')");
    database->close();

    ForEachFileCall([&](fault& planned) {
        bool const isComplete = Succeeds<ksql::xKSQLException>(planned, [&] {
            database->open();
            EXPECT_FALSE(database->isReadOnly());
            database.Run("INSERT INTO item VALUES (?), (?)",
                         Values({ValueOf(kTypeText, "x"), ValueOf(kTypeText, "y")}));
            database->close();
        });
        database->close();

        database->open();
        std::string const names = database.Rows("SELECT name FROM item");
        EXPECT_THAT(names, AnyOf("old;x;y", isComplete ? "old;x;y" : "old"));
        EXPECT_EQ(database.Rows("PRAGMA integrity_check"), "ok");
        database.Run("DELETE FROM item WHERE name <> 'old'");
        database->close();
    });
}

TEST(FileFailure, EndsNoTransactionWithoutAReport) {
    TempFolder const folder;
    auto const database = TestDatabase::At(folder / "data");
    database->create();
    database.Run("CREATE TABLE item (name); CREATE TABLE other (name); INSERT INTO item VALUES ('old')");
    // Together with a schema of several pages, this makes SQLite write a changed page before it reads another one.
    database.Run(
        String("CREATE TABLE " + std::string(9000, 'x') + " (a); PRAGMA cache_size = 1; PRAGMA synchronous = OFF"));
    auto const table = database->table("item");
    std::function<void()> const ways[] = {
        [&] { database.Run("ALTER TABLE item ADD COLUMN more"); },
        [&] { database->diagnose(nullptr, kVerbose_None); },
    };
    for (auto const& way : ways) {
        auto const attempt = [&](fault& planned) {
            table->FirstRecord();
            database.Run("BEGIN; CREATE TEMP TABLE scratch (a)");
            auto const cursor = database.Select("SELECT name FROM item");
            database.Run("INSERT INTO other VALUES ('new'); SAVEPOINT step");
            bool const isReported = !Succeeds<ksql::xKSQLException>(planned, way);
            try {
                database.Run("ROLLBACK TO step; ROLLBACK");
            } catch (ksql::xKSQLException const&) {
                EXPECT_TRUE(isReported) << &way - ways;
            }
        };
        faults::for_each_fault(faults::resource::files, attempt, faults::growth::allowed);
    }
}

TEST(FileFailure, LeavesARollbackToItsCaller) {
    TempFolder const folder;
    auto const database = TestDatabase::At(folder / "data");
    database->create();
    // So much goes into the log with the next command, which does not report a failure of that.
    database.Run(
        "PRAGMA journal_mode = WAL; CREATE TABLE item (a); BEGIN; INSERT INTO item VALUES (zeroblob(40000000))");
    fault planned(faults::resource::files, 1, fault::duration::lasting);
    planned.during([&] { database.Run("SAVEPOINT step"); });
    database.Run("ROLLBACK");
    EXPECT_EQ(database.Rows("SELECT count(*) FROM item"), "0");
}

}  // namespace
}  // namespace qmx::test
