#include "hosts/engine/sqlite/Connection.h"

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>
#include <filesystem>
#include <thread>
#include <utility>

#include "hosts/engine/sqlite/Command.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

bool MayChangeSchema(int action) {
    switch (action) {
        case SQLITE_ALTER_TABLE:
        case SQLITE_CREATE_VTABLE:
        case SQLITE_DROP_VTABLE: return true;
        default: return action >= SQLITE_CREATE_INDEX && action <= SQLITE_DROP_VIEW && action != SQLITE_DELETE;
    }
}

bool IsForbiddenInDumps(int action, std::string_view detail) {
    // The first two are stored in the file. The third does nothing in a transaction, but dumps of other programs begin
    // with it. Any other would outlast the load.
    constexpr std::string_view kSettings[] = {"user_version", "application_id", "foreign_keys"};
    switch (action) {
        case SQLITE_ATTACH:
        case SQLITE_DETACH:
        case SQLITE_SAVEPOINT:
        case SQLITE_TRANSACTION: return true;
        case SQLITE_PRAGMA:
            return std::ranges::none_of(kSettings, [&](auto setting) { return SameName(setting, detail); });
        default: return false;
    }
}

[[noreturn]] void FailBy(int status) {
    if (status == SQLITE_NOMEM) throw std::bad_alloc();
    Fail(sqlite3_errstr(status), status);
}

/// Runs `undo` at the end of the scope.
template <class Undo>
struct Finally {
    Undo undo;
    ~Finally() { undo(); }
};

int OpenFile(std::string const& path, int mode, sqlite3*& handle) {
    // An absolute path cannot be taken for a URI or for one of SQLite's special names.
    std::string const name = path.empty() ? ":memory:" : std::filesystem::absolute(path).string();
    return sqlite3_open_v2(name.c_str(), &handle, mode | SQLITE_OPEN_NOMUTEX, nullptr);
}

/// Null for a database in memory, which no other connection reaches.
sqlite3_file* FileOf(sqlite3* handle, char const* schema) {
    sqlite3_file* file = nullptr;
    sqlite3_file_control(handle, schema, SQLITE_FCNTL_FILE_POINTER, &file);
    return file && file->pMethods ? file : nullptr;
}

/// The number of what the connection last saw in the file. SQLite compares the file with what it knows when it locks
/// it, and changes this number after any difference.
unsigned ContentOf(sqlite3* handle) {
    unsigned content = 0;
    sqlite3_file_control(handle, "main", SQLITE_FCNTL_DATA_VERSION, &content);
    return content;
}

/// The beginning of a file, as SQLite's file format defines it. That of an empty file reads as zeros.
class Header {
public:
    explicit Header(sqlite3_file* file) { file->pMethods->xRead(file, mBytes.data(), mBytes.size(), 0); }

    /// Whether there is a write-ahead log. It may hold a newer header, and then only this mark is true here.
    bool HasLog() const { return mBytes[kWriteVersion] > 1; }
    std::int32_t SchemaVersion() const {
        std::uint32_t version = 0;
        for (std::size_t place = kSchemaVersion; place < mBytes.size(); ++place)
            version = version << CHAR_BIT | mBytes[place];
        return static_cast<std::int32_t>(version);
    }

private:
    static constexpr std::size_t kWriteVersion = 18;
    static constexpr std::size_t kSchemaVersion = 40;
    std::array<unsigned char, 44> mBytes{};
};

/// Whether the file is no longer the one at its path, as far as that may be looked at.
bool HasMoved(sqlite3* handle) {
    int hasMoved = 0;
    sqlite3_file_control(handle, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    return hasMoved && (::eaccess(sqlite3_db_filename(handle, "main"), F_OK) == 0 || errno != EACCES);
}

int LockOf(sqlite3* handle) {
    int lock = SQLITE_LOCK_NONE;
    sqlite3_file_control(handle, "main", SQLITE_FCNTL_LOCKSTATE, &lock);
    return lock;
}

/// Whether the write-ahead log is no longer the file that was at its path before. Notes in `known` which one that is.
bool HasLostLog(sqlite3* handle, std::uint64_t& known) {
    // A connection without a log has another lock when it commits, and none when it has opened the file.
    bool const hasLog = LockOf(handle) == SQLITE_LOCK_SHARED;
    struct stat found{};
    if (hasLog && ::stat(sqlite3_filename_wal(sqlite3_db_filename(handle, "main")), &found) != 0)
        return errno == ENOENT;
    if (!hasLog || known == 0) known = found.st_ino;
    return known != found.st_ino;
}

int LockWhole(sqlite3_file* file) {
    for (int const level : {SQLITE_LOCK_SHARED, SQLITE_LOCK_RESERVED, SQLITE_LOCK_EXCLUSIVE}) {
        if (int const status = file->pMethods->xLock(file, level)) return status;
    }
    return SQLITE_OK;
}

/// Keeps SQL from writing what only SQLite itself should, which can damage the file.
void SetDefensive(sqlite3* handle, bool defensive) {
    sqlite3_db_config(handle, SQLITE_DBCONFIG_DEFENSIVE, int{defensive}, nullptr);
}

}  // namespace

void Connection::Closer::operator()(sqlite3* handle) const { sqlite3_close_v2(handle); }
void Connection::Closer::operator()(sqlite3_stmt* handle) const { sqlite3_finalize(handle); }

bool Connection::WouldRollBack(std::string const& path) {
    sqlite3* handle = nullptr;
    OpenFile(path, SQLITE_OPEN_READONLY, handle);
    std::unique_ptr<sqlite3, Closer> const owner(handle);
    sqlite3_exec(handle, "SELECT count(*) FROM sqlite_schema", nullptr, nullptr, nullptr);
    return sqlite3_extended_errcode(handle) == SQLITE_READONLY_ROLLBACK;
}

void Connection::HoldingFile(std::string const& path, std::chrono::milliseconds patience,
                             std::function<void(std::string_view)> const& work) {
    auto const end = std::chrono::steady_clock::now() + patience;
    std::error_code error;
    while (std::filesystem::is_regular_file(path, error)) {
        sqlite3* handle = nullptr;
        int status = OpenFile(path, SQLITE_OPEN_READWRITE, handle);
        std::unique_ptr<sqlite3, Closer> const owner(handle);
        // SQL cannot lock a damaged file, nor one with a write-ahead log for itself alone.
        if (status == SQLITE_OK) status = LockWhole(FileOf(handle, "main"));
        // By then another file can be at the path.
        if (status == SQLITE_OK && HasMoved(handle)) status = SQLITE_BUSY;
        if (status == SQLITE_OK) {
            sqlite3_file* const file = FileOf(handle, "main");
            sqlite3_int64 size = 0;
            std::array<char, 16> head{};
            file->pMethods->xFileSize(file, &size);
            file->pMethods->xRead(file, head.data(), head.size(), 0);
            return work({head.data(), std::min(head.size(), static_cast<std::size_t>(size))});
        }
        if (status != SQLITE_BUSY || std::chrono::steady_clock::now() >= end) FailBy(status);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (error == std::errc::permission_denied) FailBySystem("cannot open " + path, error.value());
}

Connection::Connection(std::string const& path) : mPath(path) {
    std::string const attempt = "cannot open " + path;
    // SQLite may create files, since ATTACH goes by this too. This one must exist.
    if (!path.empty() && ::access(path.c_str(), F_OK) != 0) FailBySystem(attempt, errno, SQLITE_CANTOPEN);
    sqlite3* handle = nullptr;
    int const status = OpenFile(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, handle);
    mHandle.reset(handle);
    if (status == SQLITE_CANTOPEN) FailBySystem(attempt, sqlite3_system_errno(handle), status);
    Check(status);
    // After any failure to open a file for writing, SQLite tries to open it for reading.
    if (IsFileReadOnly() && ::eaccess(path.c_str(), W_OK) == 0) Fail(attempt + " for writing", SQLITE_CANTOPEN);

    // The function takes an address from its caller and calls it.
    sqlite3_db_config(handle, SQLITE_DBCONFIG_ENABLE_FTS3_TOKENIZER, 0, nullptr);
    SetDefensive(handle, true);
    sqlite3_busy_timeout(handle, static_cast<int>(kPatience.count()));
    sqlite3_set_authorizer(handle, Observe, this);
    mHistory.Follow(handle);
    // SQLite does not always notice that the file or its log was removed, and would report the commit as done.
    auto const refuseWhereGone = [](void* self) {
        auto& connection = *static_cast<Connection*>(self);
        sqlite3* const database = connection.mHandle.get();
        return int{sqlite3_txn_state(database, "main") == SQLITE_TXN_WRITE &&
                   (HasMoved(database) || HasLostLog(database, connection.mLog))};
    };
    if (!path.empty()) sqlite3_commit_hook(handle, refuseWhereGone, this);
    Execute("PRAGMA foreign_keys = ON");
    Execute("PRAGMA cell_size_check = ON");
    // SQLite looks at the file only when it is first needed.
    Execute("SELECT count(*) FROM sqlite_schema");
    if (!path.empty()) HasLostLog(handle, mLog);
}

std::int64_t Connection::Execute(std::string_view sql, Row const& parameters) {
    Command command(*this, sql);
    command.Bind(parameters);
    return command.Run();
}

std::vector<Row> Connection::Rows(std::string_view sql, Row const& parameters) {
    Command command(*this, sql);
    command.Bind(parameters);
    std::vector<Row> rows;
    while (command.Step()) rows.push_back(command.CurrentRow());
    return rows;
}

Row Connection::FirstRow(std::string_view sql, Row const& parameters) {
    Command command(*this, sql);
    command.Bind(parameters);
    return command.Step() ? command.CurrentRow() : Row();
}

std::int64_t Connection::Integer(std::string_view sql, Row const& parameters) {
    Row const row = FirstRow(sql, parameters);
    return row.empty() ? 0 : IntegerOf(row.front());
}

void Connection::Atomically(std::function<void()> const& work) {
    bool const beginsTransaction = !InTransaction();
    Execute("SAVEPOINT kestrimor_step");
    if (beginsTransaction) mHistory.NoteTransactionOfStep();
    try {
        work();
        Execute("RELEASE kestrimor_step");
    } catch (...) {
        mHistory.UndoStep(beginsTransaction);
        throw;
    }
}

void Connection::AtomicallyWriting(std::string const& schema, std::function<void()> const& work) {
    Atomically([&] {
        bool const hasTurn = sqlite3_txn_state(mHandle.get(), schema.c_str()) == SQLITE_TXN_WRITE;
        // This takes the lock, and at most hands back a free page. Undoing that could lose later commits: `LimitMemory`
        // tells why.
        if (!hasTurn && FileOf(mHandle.get(), schema.c_str()))
            Execute("PRAGMA " + Quoted(schema) + ".incremental_vacuum(1)");
        work();
    });
}

void Connection::CheckIsAlone() {
    if (Integer("SELECT 1 FROM pragma_database_list WHERE name NOT IN ('main', 'temp')"))
        Fail("detach the other databases first");
}

void Connection::CheckIsEmpty() {
    if (Integer("SELECT count(*) FROM main.sqlite_schema")) Fail("the target is not empty");
}

void Connection::ExecuteDumped(std::string_view sql) {
    Finally const restore{[this] { mIsDumped = false; }};
    mIsDumped = true;
    Execute(sql);
}

void Connection::Without(int setting, std::function<void()> const& work) {
    int before = 0;
    sqlite3_db_config(mHandle.get(), setting, -1, &before);
    sqlite3_db_config(mHandle.get(), setting, 0, nullptr);
    Finally const restore{[&] { sqlite3_db_config(mHandle.get(), setting, before, nullptr); }};
    work();
}

void Connection::WithoutForeignKeys(std::function<void()> const& work) { Without(SQLITE_DBCONFIG_ENABLE_FKEY, work); }

void Connection::DeferringForeignKeys(std::function<void()> const& work) {
    bool const wereDeferred = Integer("PRAGMA defer_foreign_keys") != 0;
    Execute("PRAGMA defer_foreign_keys = ON");
    Finally const restore{[&] {
        int isOwed = 0;
        int unused = 0;
        sqlite3_db_status(mHandle.get(), SQLITE_DBSTATUS_DEFERRED_FKS, &isOwed, &unused, 0);
        // Switched off now, SQLite would skip the checks that it has put off.
        if (wereDeferred || isOwed) return;
        sqlite3_exec(mHandle.get(), "PRAGMA defer_foreign_keys = OFF", nullptr, nullptr, nullptr);
    }};
    work();
}

void Connection::WithoutTriggers(std::function<void()> const& work) { Without(SQLITE_DBCONFIG_ENABLE_TRIGGER, work); }

void Connection::WithWritableSchema(std::function<void()> const& work) {
    auto const allow = [this](bool allowed) {
        SetDefensive(mHandle.get(), !allowed);
        sqlite3_db_config(mHandle.get(), SQLITE_DBCONFIG_WRITABLE_SCHEMA, int{allowed}, nullptr);
    };
    Finally const restore{[&] { allow(false); }};
    allow(true);
    work();
}

void Connection::RaiseSchemaVersion(std::string const& schema) {
    std::string const version = "PRAGMA " + schema + ".schema_version";
    std::string const raise = version + " = " + std::to_string(Integer(version) + 1);
    mHistory.NoteSchemaChange();
    WithWritableSchema([&] { Execute(raise); });
}

bool Connection::CheckFile(bool isToBeWritten) const {
    // A connection with a write-ahead log always holds a lock, and `HoldingFile` waits for that.
    if (mPath.empty() || LockOf(mHandle.get()) != SQLITE_LOCK_NONE || !HasMoved(mHandle.get())) return true;
    if (isToBeWritten || ::access(mPath.c_str(), F_OK) == 0) FailAsGone();
    return false;
}

void Connection::FailAsGone() const { Fail(mPath + " was removed or replaced", SQLITE_READONLY); }

bool Connection::HasReadLock() const { return sqlite3_txn_state(mHandle.get(), "main") != SQLITE_TXN_NONE; }

bool Connection::HasSchemaVersion(std::int64_t version) {
    sqlite3_file* const file = FileOf(mHandle.get(), "main");
    if (!file) return true;
    unsigned const content = HasReadLock() ? ContentOf(mHandle.get()) : 0;
    if (content != 0 && mChecked == std::pair(content, version)) return true;

    Header const header(file);
    bool const isInHeader = !header.HasLog() && header.SchemaVersion() == version;
    if (!isInHeader && Integer("PRAGMA schema_version") != version) return false;
    mChecked = {content, version};
    return true;
}

std::int64_t Connection::VersionByOthers() {
    if (mPath.empty()) return 0;
    // `PRAGMA data_version` takes longer, so it is asked only after this number has changed. That also changes with
    // this connection's own transactions.
    unsigned const content = ContentOf(mHandle.get());
    if (mByOthers.first != content) mByOthers = {content, Integer("PRAGMA data_version")};
    return mByOthers.second;
}

std::int64_t Connection::LastInsertedRowid() const { return sqlite3_last_insert_rowid(mHandle.get()); }

void Connection::KeepingLastInsertedRowid(std::function<void()> const& work) {
    Finally const restore{
        [this, before = LastInsertedRowid()] { sqlite3_set_last_insert_rowid(mHandle.get(), before); }};
    work();
}

bool Connection::IsFileReadOnly() const { return sqlite3_db_readonly(mHandle.get(), "main") == 1; }

void Connection::Flush() {
    if (mKeepsChanges && mHistory.HasSavepoint()) return;  // `LimitMemory` tells why.
    if (int const status = sqlite3_db_cacheflush(mHandle.get())) FailBy(status);
}

void Connection::CopyTo(Connection& target) {
    if (sqlite3_txn_state(mHandle.get(), "main") == SQLITE_TXN_WRITE)
        Fail("end the transaction first: a database with uncommitted changes cannot be copied");
    target.CheckIsEmpty();
    // SQLite would clear the target as soon as it has locked it.
    if (Integer("PRAGMA page_count") == 0) return;
    unsigned const content = ContentOf(target.mHandle.get());
    sqlite3_backup* backup = sqlite3_backup_init(target.mHandle.get(), "main", mHandle.get(), "main");
    if (!backup) target.Check(SQLITE_ERROR);
    // This locks the target, and copies nothing yet.
    int status = sqlite3_backup_step(backup, 0);
    bool const isShared = FileOf(target.mHandle.get(), "main") != nullptr;
    bool const isChanged = isShared && status == SQLITE_OK && ContentOf(target.mHandle.get()) != content;
    if (status == SQLITE_OK && !isChanged) status = sqlite3_backup_step(backup, -1);
    sqlite3_backup_finish(backup);
    target.mHistory.NoteSchemaChange();
    if (isChanged) Fail("another program has changed the target");
    if (status == SQLITE_READONLY)
        Fail("the target has been in use with pages of another size; throw it out first", status);
    if (status != SQLITE_DONE) FailBy(status);
}

void Connection::LimitMemory(Compiled const& command) {
    // Before this version SQLite can lose what is committed after a step was undone whose changes had gone into a
    // write-ahead log. So a caller's transaction writes them only between its commands, and none within a SAVEPOINT.
    constexpr int kVersionWithoutLoss = 3'050'002;
    if (mPath.empty() || sqlite3_libversion_number() >= kVersionWithoutLoss) return;
    sqlite3* const handle = mHandle.get();
    int const state = sqlite3_txn_state(handle, "main");
    bool const isCallers = command.beginsTransaction || mHistory.IsInCallersTransaction();
    bool const mayWrite = !sqlite3_stmt_readonly(command.handle.get()) || (isCallers && state == SQLITE_TXN_NONE);
    if (command.reachesFile && mayWrite && state != SQLITE_TXN_WRITE) {
        bool const keeps = isCallers && Header(FileOf(handle, "main")).HasLog();
        // Within a transaction SQLite ignores ON and OFF, but not a number of pages.
        char const* const sql = keeps ? "PRAGMA main.cache_spill = 2147483647" : "PRAGMA main.cache_spill = 1";
        if (keeps != mKeepsChanges) Check(sqlite3_exec(handle, sql, nullptr, nullptr, nullptr));
        mKeepsChanges = keeps;
    }
    // What only reads needs no room, and what a ROLLBACK takes back need not be written first.
    bool const needsRoom = mayWrite || command.beginsTransaction;
    if (!mKeepsChanges || mHistory.HasSavepoint() || !needsRoom) return;
    auto const bytesInCache = [handle] {
        int bytes = 0, unused = 0;
        sqlite3_db_status(handle, SQLITE_DBSTATUS_CACHE_USED, &bytes, &unused, 0);
        // SQLite counts in an int, which is negative from 2 GB on.
        return std::int64_t{static_cast<unsigned>(bytes)};
    };
    if (bytesInCache() - mBytesKept < gMostBytesKept) return;
    // The next command reports a failure.
    sqlite3_db_cacheflush(handle);
    mBytesKept = bytesInCache();
}

Connection::Compiled Connection::Compile(std::string_view sql) {
    if (sql.size() > INT_MAX) FailBy(SQLITE_TOOBIG);

    Compiled compiled;
    if (sql.empty()) return compiled;
    // SQLite reads the file again before it reports an unknown name.
    compiled.isFileChecked = CheckFile(false);
    sqlite3_stmt* statement = nullptr;
    char const* rest = nullptr;
    mBeingCompiled = &compiled;
    int const status = sqlite3_prepare_v2(mHandle.get(), sql.data(), static_cast<int>(sql.size()), &statement, &rest);
    mBeingCompiled = nullptr;
    // An EXPLAIN only describes the command, so what `Observe` has noted does not happen.
    if (sqlite3_stmt_isexplain(statement)) compiled = {};
    compiled.handle.reset(statement);
    if (compiled.lacksMemory) throw std::bad_alloc();
    if (compiled.isForbidden) Fail("a dump cannot hold the command " + std::string(sql), status);
    Check(status);

    // What names nothing may write all the same, as VACUUM does, and DROP TRIGGER IF EXISTS once SQLite has compiled it
    // anew because there is a trigger by then. Only what begins or ends a transaction or a step leaves the file alone,
    // except BEGIN IMMEDIATE.
    compiled.reachesFile |= compiled.generation == 0 && !(compiled.isBound && sqlite3_stmt_readonly(statement));
    compiled.length = static_cast<std::size_t>(rest - sql.data());
    // SQLite stops at a zero and would run only what stands before it.
    if (sql.substr(compiled.length).starts_with('\0')) Fail("SQL text cannot hold a zero character");
    return compiled;
}

int Connection::Observe(void* self, int action, char const* first, char const* second, char const* schema,
                        char const*) noexcept {
    Connection const& connection = *static_cast<Connection*>(self);
    Compiled* const compiled = connection.mBeingCompiled;
    if (!compiled) return SQLITE_OK;
    std::string_view const detail = first ? first : "";
    // Later would be too late: a PRAGMA can act while it is compiled.
    if (connection.mIsDumped && IsForbiddenInDumps(action, detail)) {
        compiled->isForbidden = true;
        return SQLITE_DENY;
    }
    // A script's number would replace that of `LimitMemory`, even within a transaction.
    if (connection.mKeepsChanges && action == SQLITE_PRAGMA && second && SameName(detail, "cache_spill"))
        return SQLITE_IGNORE;
    compiled->changesSchema |= MayChangeSchema(action);
    compiled->changesRecords |= action == SQLITE_INSERT || action == SQLITE_UPDATE || action == SQLITE_DELETE;
    compiled->beginsTransaction |= (action == SQLITE_TRANSACTION || action == SQLITE_SAVEPOINT) && detail == "BEGIN";
    compiled->undoes |= (action == SQLITE_TRANSACTION || action == SQLITE_SAVEPOINT) && detail == "ROLLBACK";
    compiled->isBound |= action == SQLITE_TRANSACTION || action == SQLITE_SAVEPOINT;
    compiled->boundsStep |= action == SQLITE_SAVEPOINT;
    compiled->reachesFile |= action == SQLITE_PRAGMA || (schema && std::string_view(schema) != "temp");
    if (schema) compiled->generation = connection.mHistory.SchemaGeneration();
    bool const dropsTable =
        action == SQLITE_DROP_TABLE || action == SQLITE_DROP_TEMP_TABLE || action == SQLITE_DROP_VTABLE;
    try {
        auto& tables = compiled->tablesRead;
        if (action == SQLITE_SAVEPOINT) compiled->savepoint = second;
        if (action == SQLITE_ALTER_TABLE) compiled->tableAltered = {first, second};
        if (dropsTable) compiled->tableDropped = {schema, first};
        if (action == SQLITE_READ && std::ranges::find(tables, detail) == tables.end()) tables.emplace_back(detail);
    } catch (std::bad_alloc const&) {
        compiled->lacksMemory = true;
        return SQLITE_DENY;
    }
    return SQLITE_OK;
}

void Connection::Check(int status) const {
    if (status == SQLITE_OK) return;
    if (status == SQLITE_NOMEM) throw std::bad_alloc();
    // SQLite reports this as a file that is read-only, a constraint that failed or an I/O error.
    if (HasMoved(mHandle.get())) FailAsGone();
    if (sqlite3_extended_errcode(mHandle.get()) == SQLITE_CONSTRAINT_COMMITHOOK)
        Fail("the write-ahead log of " + mPath +
                 " was removed: close all Database objects on that file before you open it again",
             SQLITE_READONLY);
    Fail(sqlite3_errmsg(mHandle.get()), status);
}

}  // namespace kestrimor::engine
