// A process changes a database at random and is stopped or killed at random moments. What plain SQLite then reads from
// a copy of the files must be what the engine had last reported as committed, or what it was just committing.
//
// CRASH_SECONDS=600 runs it for ten minutes instead of half a one. CRASH_SEED=n repeats what was printed, but the
// moments of the crashes differ.

#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <functional>
#include <iostream>
#include <optional>
#include <random>

#include "hosts/engine/sqlite/Connection.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "tests/support/qmx/ScopedEnvironment.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {
namespace {

/// A hash of all that a query gives, or of its failure. Its texts can be added to `texts`.
std::size_t ResultOf(sqlite3* file, std::string const& query, std::vector<std::string>* texts = nullptr) {
    std::size_t result = 0;
    sqlite3_stmt* command = nullptr;
    int status = sqlite3_prepare_v2(file, query.c_str(), -1, &command, nullptr);
    while (command && (status = sqlite3_step(command)) == SQLITE_ROW) {
        for (int column = 0; column < sqlite3_column_count(command); ++column) {
            auto const* const bytes = static_cast<char const*>(sqlite3_column_blob(command, column));
            std::string_view const text(bytes, static_cast<std::size_t>(sqlite3_column_bytes(command, column)));
            result = result * 31 + std::hash<std::string_view>()(text) + 1;
            if (texts) texts->emplace_back(text);
        }
    }
    sqlite3_finalize(command);
    return result * 31 + static_cast<std::size_t>(status);
}

/// A hash of the schema and all records.
std::size_t ContentOf(sqlite3* file) {
    std::size_t content = ResultOf(file, "SELECT name, sql FROM sqlite_schema ORDER BY name");
    std::vector<std::string> queries;
    ResultOf(file, "SELECT 'SELECT * FROM ' || name FROM sqlite_schema WHERE type = 'table' ORDER BY name", &queries);
    for (std::string const& query : queries) content = content * 31 + ResultOf(file, query);
    return content;
}

/// The same for a file that nobody has open; nothing if it is damaged.
std::optional<std::size_t> ContentOf(std::string const& path) {
    sqlite3* file = nullptr;
    sqlite3_open(path.c_str(), &file);
    std::vector<std::string> report;
    ResultOf(file, "PRAGMA integrity_check", &report);
    std::size_t const content = ContentOf(file);
    sqlite3_close(file);
    return report == std::vector<std::string>{"ok"} ? std::optional(content) : std::nullopt;
}

void CopyFiles(std::string const& from, std::string const& to) {
    for (char const* suffix : {"", "-journal", "-wal", "-shm"}) {
        std::filesystem::remove(to + suffix);
        // SQLite makes the last one anew after a crash.
        if (std::string_view(suffix) != "-shm" && std::filesystem::exists(from + suffix))
            std::filesystem::copy_file(from + suffix, to + suffix);
    }
}

/// SQL, or an operation of the interfaces with its name.
struct Step {
    /// "$" stands for a number, and "~" for what to do where a rule is broken.
    char const* text;
    void (*run)(TestDatabase const& database, unsigned number) = nullptr;
};

void Edit(I_Table& table, unsigned number) {
    table.Field("b")->SetValue(ValueOf(kTypeText, std::string(number * 9, 'e').c_str()));
}

constexpr Step kUsualSteps[] = {
    {"INSERT~ INTO t (a, b) SELECT $, CASE i + $ WHEN 129 THEN 'bad' ELSE i * 77 % 129 || hex(zeroblob(50)) END"
     " FROM n"},
    {"INSERT INTO t (a) VALUES ($)"},
    {"UPDATE o SET a = $"},
    {"DELETE FROM t WHERE id > $"},
    {"SAVEPOINT s"},
    {"ROLLBACK TO s"},
};

/// A few neighbours at a time come in addition, so that they meet again and again.
constexpr Step kRareSteps[] = {
    {"BEGIN IMMEDIATE"},
    {"RELEASE s"},
    {"ROLLBACK"},
    {"UPDATE~ t SET b = CASE a WHEN $ THEN 'bad' ELSE b || $ END WHERE id > $"},
    {"UPDATE~ t SET id = id + $ WHERE id < $"},
    {"DELETE FROM t"},
    {"CREATE TRIGGER r AFTER INSERT ON t BEGIN UPDATE t SET b = b || 1 WHERE id = NEW.id; END"},
    {"DROP TRIGGER IF EXISTS r"},
    {"CREATE TRIGGER IF NOT EXISTS r AFTER DELETE ON t BEGIN INSERT INTO n VALUES (NULL); END"},
    {"CREATE TABLE u (a)"},
    {"DROP TABLE IF EXISTS u"},
    {"CREATE TABLE IF NOT EXISTS u (a)"},
    {"INSERT INTO u SELECT b FROM t"},
    {"ALTER TABLE u ADD c$ DEFAULT 5"},
    {"CREATE INDEX k ON t (a)"},
    {"DROP INDEX IF EXISTS k"},
    {"CREATE INDEX IF NOT EXISTS k ON t (b COLLATE nocase)"},
    {"REINDEX nocase"},
    {"REINDEX"},
    {"CREATE TEMP TABLE IF NOT EXISTS v AS SELECT * FROM t"},
    {"DROP TABLE IF EXISTS temp.v"},
    {"ATTACH ':memory:' AS m"},
    {"CREATE TABLE m.t (id, a, b)"},
    {"DETACH m"},
    {"PRAGMA user_version = $"},
    {"VACUUM"},
    {"compact", [](auto& db, auto) { db->compact(); }},
    {"add a record", [](auto& db, auto number) { Edit(*db->table("t"), number), db->table("t")->AddRecord(); }},
    {"change a record",
     [](auto& db, auto number) {
         db->table("t")->put_RecID(number);
         Edit(*db->table("t"), number), db->table("t")->UpdateRecord(0);
     }},
    {"delete a record", [](auto& db, auto number) { db->table("t")->DeleteRecord(number); }},
    {"change all", [](auto& db, auto number) { Edit(*db->table("t"), number), db->table("t")->UpdateAllRecords({}); }},
    {"make a table", [](auto& db, auto) { db->createTable("w", kTblPermanent, kStorage_Default, kTable_Separate); }},
    {"drop the table", [](auto& db, auto) { db->dropTable(db->table("w")); }},
    {"make a store", [](auto& db, auto) { db->createKeyValue("pairs", 0); }},
    {"store a pair",
     [](auto& db, auto number) {
         if (auto const store = db->keyValue("pairs"))
             store->Upsert(ValueOf(kTypeLong, std::to_string(number % 9).c_str()), ValueOf(kTypeText, "value"));
     }},
    {"drop the store", [](auto& db, auto) { db->dropKeyValue(db->keyValue("pairs")); }},
};

/// These concern the files, and not what they say.
constexpr Step kSettings[] = {
    {"flush", [](auto& db, auto) { db->flush(); }},
    {"PRAGMA cache_size = $"},
    {"PRAGMA wal_autocheckpoint = $0"},
    {"PRAGMA cache_spill = $"},
    {"PRAGMA wal_checkpoint(TRUNCATE)"},
};

/// What the process that makes the changes tells the one that watches it.
struct Report {
    /// The content that was last reported as committed, and the one that the step which runs may commit.
    std::atomic<std::size_t> committed, next;
    std::atomic<std::size_t> commits;
    std::atomic<std::size_t> length;
    char steps[8 << 20];

    void Write(std::string const& step) {
        if (length + step.size() > sizeof steps) return;
        std::memcpy(steps + length, step.data(), step.size());
        length += step.size();
    }
};

class Changer {
public:
    /// `twin` holds the same as `path`. It is changed first and never killed, and so shows what is to be committed.
    Changer(std::string const& path, std::string const& twin, Report& report, unsigned seed)
        : mFile(TestDatabase::At(path)), mTwin(TestDatabase::At(twin)), mReport(report), mRandom(seed) {
        if (mRandom() % 2) kestrimor::engine::gMostBytesKept = 1;
        mReport.Write("-- open; keeps " + std::to_string(kestrimor::engine::gMostBytesKept) + " bytes\n");
        mFile->open();
        mTwin->open();
        mTwin.Run("PRAGMA journal_mode = MEMORY; PRAGMA cache_size = 1000000");
        sqlite3_open(twin.c_str(), &mReader);
        for (Step const& setting : {kSettings[1], kSettings[2]}) Set(setting);
        for (int count = 0; count < 2; ++count) {
            auto const* const first = kRareSteps + mRandom() % (std::size(kRareSteps) - 2);
            mSteps.insert(mSteps.end(), first, first + 3);
        }
    }

    void ChangeSomething() {
        bool const isTransaction = mRandom() % 4 != 0;
        if (isTransaction) Do({"BEGIN"});
        if (mRandom() % 2) Do({"SAVEPOINT s"});
        for (unsigned count = 1 + Number() / 4; count > 0; --count) {
            Do(mSteps[mRandom() % mSteps.size()]);
            if (mRandom() % 4 == 0) Set(kSettings[mRandom() % 2 ? 0 : mRandom() % std::size(kSettings)]);
        }
        if (mRandom() % 2) Do({"ROLLBACK TO s"});
        if (mRandom() % 2) Do({"UPDATE o SET a = $"});
        if (isTransaction) Do({"COMMIT"});
    }

private:
    /// Small ones come more often.
    unsigned Number() { return 1 + mRandom() % (1 << mRandom() % 9); }

    /// The step with all that is random in it settled.
    std::pair<std::string, std::function<void(TestDatabase const&)>> Settle(Step const& step) {
        static constexpr char const* kConflicts[] = {"", "", " OR FAIL", " OR ROLLBACK", " OR IGNORE", " OR REPLACE"};
        std::string text;
        for (char const* c = step.text; *c; ++c) {
            if (*c == '$')
                text += std::to_string(Number());
            else if (*c == '~')
                text += kConflicts[mRandom() % std::size(kConflicts)];
            else
                text += *c;
        }
        if (!step.run) return {text, [text](TestDatabase const& database) { database.Run(text.c_str()); }};
        unsigned const number = Number();
        return {text + " " + std::to_string(number),
                [step, number](TestDatabase const& database) { step.run(database, number); }};
    }

    static std::string FailureOf(std::function<void(TestDatabase const&)> const& run, TestDatabase const& database) {
        try {
            run(database);
            return "";
        } catch (xException const& error) {
            return "  -- " + Utf8(error.get_ErrorString());
        }
    }

    void Set(Step const& setting) {
        auto const [text, run] = Settle(setting);
        mReport.Write(text + "\n");
        FailureOf(run, mFile);
    }

    void Do(Step const& step) {
        auto const [text, run] = Settle(step);
        std::string const expected = FailureOf(run, mTwin);
        mReport.Write(text + expected + "\n");
        std::size_t const version = ResultOf(mReader, "PRAGMA data_version");
        if (std::exchange(mVersion, version) != version) mReport.next = ContentOf(mReader);
        std::string const failure = FailureOf(run, mFile);
        if (failure != expected) {
            mReport.Write("but of the file:" + failure + "\n");
            ::_exit(1);
        }
        if (mReport.committed != mReport.next) ++mReport.commits;
        mReport.committed = mReport.next.load();
    }

    TestDatabase mFile;
    TestDatabase mTwin;
    sqlite3* mReader = nullptr;
    std::size_t mVersion = 0;
    Report& mReport;
    std::minstd_rand mRandom;
    std::vector<Step> mSteps{std::begin(kUsualSteps), std::end(kUsualSteps)};
};

unsigned Setting(char const* name, unsigned otherwise) {
    char const* const text = std::getenv(name);
    return text ? static_cast<unsigned>(std::stoul(text)) : otherwise;
}

/// Makes a database by plain SQLite, and returns how.
std::string Make(std::string const& path, std::minstd_rand& random) {
    static constexpr char const* kModes[] = {"WAL", "WAL", "WAL", "DELETE", "PERSIST"};
    std::string script = random() % 4 ? "PRAGMA page_size = 512;" : "";
    script += std::string("PRAGMA journal_mode = ") + kModes[random() % std::size(kModes)] +
              ";CREATE TABLE n (i INTEGER PRIMARY KEY);"
              "CREATE TABLE t (id INTEGER PRIMARY KEY, a, b CHECK (b <> 'bad'));"
              "CREATE INDEX j ON t (b);"
              "CREATE TABLE o (a);"
              "INSERT INTO o VALUES (0);"
              "WITH c (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM c LIMIT 128) INSERT INTO n SELECT i FROM c;\n";
    sqlite3* file = nullptr;
    sqlite3_open(path.c_str(), &file);
    EXPECT_EQ(sqlite3_exec(file, script.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(file);
    return script;
}

pid_t StartChanger(std::string const& path, std::string const& twin, Report& report, unsigned seed) {
    pid_t const process = ::fork();
    if (process != 0) return process;
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    // A kill can leave files that SQLite meant to remove at once.
    std::string folder = std::filesystem::path(path).parent_path();
    sqlite3_temp_directory = folder.data();
    for (Changer changer(path, twin, report, seed);;) changer.ChangeSomething();
}

TEST(Crash, LeavesWhatWasCommittedAndNothingElse) {
    // A kill keeps what was written, whether that has reached a disk or not.
    ScopedEnvironment const inMemory("TMPDIR", "/dev/shm");
    auto const end = std::chrono::steady_clock::now() + std::chrono::seconds(Setting("CRASH_SECONDS", 30));
    auto* const report = static_cast<Report*>(
        ::mmap(nullptr, sizeof(Report), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    ASSERT_NE(report, MAP_FAILED);
    int crashes = 0;

    unsigned seed = Setting("CRASH_SEED", std::random_device()());
    std::cout << "CRASH_SEED=" << seed << std::endl;
    for (; std::chrono::steady_clock::now() < end; ++seed) {
        TempFolder const folder;
        std::string const file = folder / "db", twin = folder / "twin", copy = folder / "copy";
        std::minstd_rand random(seed);
        report->length = 0;
        report->Write(Make(file, random));
        report->committed = report->next = ContentOf(file).value();

        for (int life = 0; life < 5; ++life) {
            CopyFiles(file, twin);
            ContentOf(twin);
            pid_t const changer = StartChanger(file, twin, *report, random());
            bool isOver = false;
            for (auto looks = random() % 40; !isOver; --looks) {
                ::usleep(random() % 20000);
                isOver = looks == 0;
                ::kill(changer, isOver ? SIGKILL : SIGSTOP);
                int status = 0;
                ::waitpid(changer, &status, WUNTRACED);
                bool const hasEndedItself = status != (isOver ? SIGKILL : W_STOPCODE(SIGSTOP));
                std::size_t const committed = report->committed, next = report->next, length = report->length;
                CopyFiles(file, copy);
                if (!isOver) ::kill(changer, SIGCONT);
                std::optional<std::size_t> const found = ContentOf(copy);
                ASSERT_TRUE((found == committed || found == next) && !hasEndedItself)
                    << "CRASH_SEED=" << seed << "\n"
                    << std::string_view(report->steps, length);
                if (isOver) report->committed = report->next = *found;
                ++crashes;
            }
        }
    }
    std::cout << crashes << " crashes, " << report->commits << " commits" << std::endl;
}

}  // namespace
}  // namespace qmx::test
