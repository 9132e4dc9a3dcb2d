#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "hosts/engine/sqlite/Cell.h"
#include "hosts/engine/sqlite/TransactionHistory.h"

struct sqlite3;
struct sqlite3_stmt;

namespace kestrimor::engine {

struct CursorShape;

struct TableName {
    /// "main", "temp" or the name of an attached database.
    std::string schema;
    std::string name;
};

/// How long a connection waits for the locks of others.
constexpr std::chrono::milliseconds kPatience(5000);

/// How many bytes of a caller's transaction stay in memory before they go into a write-ahead log. A test lowers it.
inline int gMostBytesKept = 32 << 20;

/// An open SQLite database with foreign keys enforced. Not thread-safe. Failures throw through `Fail`.
class Connection {
public:
    /// Opens an existing file, or a new database in memory for an empty path.
    explicit Connection(std::string const& path);
    /// The path that the constructor was given.
    std::string const& Path() const { return mPath; }
    /// Whether opening the file would roll back a transaction that a crash has left in its journal.
    static bool WouldRollBack(std::string const& path);
    /// Locks the file, if there is one, against all other connections, and calls `work` with its first bytes. Fails
    /// unless the others end their transactions within `patience`; with a write-ahead log they must close the file.
    /// Without such a log, connections that have the file open but are idle are not noticed.
    static void HoldingFile(std::string const& path, std::chrono::milliseconds patience,
                            std::function<void(std::string_view)> const& work);
    Connection(Connection const&) = delete;
    Connection& operator=(Connection const&) = delete;

    /// Runs one command and returns the number of rows that it inserted, updated or deleted.
    std::int64_t Execute(std::string_view sql, Row const& parameters = {});
    std::vector<Row> Rows(std::string_view sql, Row const& parameters = {});
    /// The first row; empty when there is none.
    Row FirstRow(std::string_view sql, Row const& parameters = {});
    /// The first cell of the first row as an integer; 0 when there is none.
    std::int64_t Integer(std::string_view sql, Row const& parameters = {});

    /// Runs `work` so that all of its changes stay or, when it throws, none.
    void Atomically(std::function<void()> const& work);
    /// The same for work that reads before it writes: it waits for its turn to write into the schema's file first.
    /// SQLite itself fails at once when a transaction that has read wants to write while another connection does.
    void AtomicallyWriting(std::string const& schema, std::function<void()> const& work);
    bool InTransaction() const { return mHistory.InTransaction(); }
    /// Whether a transaction or a query keeps the file of "main" as it is.
    bool HasReadLock() const;
    /// Whether a transaction has begun, but has not looked at the file yet.
    bool HasYetToRead() const { return InTransaction() && !HasReadLock(); }
    /// Fails while another database file is attached.
    void CheckIsAlone();
    /// Fails where "main" holds anything.
    void CheckIsEmpty();
    /// Runs a command that a dump holds. Fails before one that would reach another file, end or divide the transaction,
    /// or set what is not stored in the file.
    void ExecuteDumped(std::string_view sql);
    /// Runs `work` without a check of foreign keys.
    void WithoutForeignKeys(std::function<void()> const& work);
    /// Runs `work`, in which a record may come before the one that it refers to. A reference that is still broken then
    /// fails the transaction.
    void DeferringForeignKeys(std::function<void()> const& work);
    /// Runs `work` while changes set off no triggers, except the temporary ones of stored tables.
    void WithoutTriggers(std::function<void()> const& work);
    /// Runs `work` with the right to write the table that holds the schema. SQLite does not notice what changes there.
    void WithWritableSchema(std::function<void()> const& work);
    /// Tells all connections of a change that SQLite does not take for one of the schema.
    void RaiseSchemaVersion(std::string const& schema);

    TransactionHistory& History() { return mHistory; }
    TransactionHistory const& History() const { return mHistory; }
    /// Whether the schema of "main" still has this version. Takes no lock where the beginning of the file tells so.
    bool HasSchemaVersion(std::int64_t version);
    /// Changes whenever another connection has changed the file of "main". For a caller that keeps it as it is.
    std::int64_t VersionByOthers();

    std::int64_t LastInsertedRowid() const;
    /// Runs `work`, whose inserts are none of the caller's: `LastInsertedRowid` stays what it is.
    void KeepingLastInsertedRowid(std::function<void()> const& work);
    bool IsFileReadOnly() const;
    void Flush();
    /// Fails unless `target` is empty.
    void CopyTo(Connection& target);

private:
    friend class Command;

    struct Closer {
        void operator()(sqlite3* handle) const;
        void operator()(sqlite3_stmt* handle) const;
    };

    /// A compiled command, with what the compiler saw of it.
    struct Compiled {
        std::unique_ptr<sqlite3_stmt, Closer> handle;
        std::size_t length = 0;
        bool changesSchema = false;
        bool changesRecords = false;
        bool beginsTransaction = false;
        bool undoes = false;
        /// Whether it begins or ends a transaction or a step, or undoes one.
        bool isBound = false;
        /// A SAVEPOINT or what ends one.
        bool boundsStep = false;
        std::string savepoint;
        /// Whether it reads or writes the file of "main" or of an attached database.
        bool reachesFile = false;
        /// Whether the compiler has found the file at its path. That will do for the run that follows.
        bool isFileChecked = false;
        /// That of the schema in which SQLite has looked names up; 0 for a command without such names.
        std::uint64_t generation = 0;
        // `Observe` has denied the command for one of these.
        bool lacksMemory = false;
        bool isForbidden = false;
        std::vector<std::string> tablesRead;
        /// What the cursors over this command share; null until there was one.
        std::shared_ptr<CursorShape const> cursorShape;
        TableName tableAltered;
        TableName tableDropped;
        bool isInUse = false;
    };

    /// Finds a text by a view of it.
    struct TextHash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    /// Comes before whatever reads or writes the file. Fails where another file is at the path now, or could be before
    /// the command has ended: their journals have one path, and SQLite would apply each to the other file. False where
    /// there is none.
    bool CheckFile(bool isToBeWritten) const;
    [[noreturn]] void FailAsGone() const;
    Compiled Compile(std::string_view sql);
    static int Observe(void* self, int action, char const* first, char const* second, char const* schema,
                       char const*) noexcept;
    void Check(int status) const;
    /// Comes before each run of a command. Lets a transaction's changes take memory only while they must.
    void LimitMemory(Compiled const& command);
    /// Runs `work` while a setting of SQLite is off.
    void Without(int setting, std::function<void()> const& work);

    std::string const mPath;
    /// Outlives the handle, as closing the database may roll back.
    TransactionHistory mHistory;
    std::unique_ptr<sqlite3, Closer> mHandle;
    std::unordered_map<std::string, Compiled, TextHash, std::equal_to<>> mKeptCommands;
    Compiled* mBeingCompiled = nullptr;
    /// The version that the schema was last found to have, after the number of the file's content then.
    std::pair<unsigned, std::int64_t> mChecked;
    /// The latest `VersionByOthers`, after the number of the file's content then.
    std::pair<unsigned, std::int64_t> mByOthers;
    /// The file that is the write-ahead log; 0 while there is none.
    std::uint64_t mLog = 0;
    /// Whether changes stay in memory while a command runs.
    bool mKeepsChanges = false;
    /// What the cache held once changes were last written from it.
    std::int64_t mBytesKept = 0;
    /// The command that runs comes from a dump.
    bool mIsDumped = false;
};

}  // namespace kestrimor::engine
