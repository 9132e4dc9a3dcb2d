#include "hosts/engine/database/Database.h"

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/database/Draft.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

smart_ptr<I_Location> UndefinedLocation() { return make_smart<Location>(static_cast<String const*>(nullptr)); }

/// Whoever gave the location may use it for something else later.
smart_ptr<I_Location> CopyOf(I_Location const* location) { return location ? location->Clone() : UndefinedLocation(); }

bool FileExists(std::string const& path) {
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored);
}

void SetReadOnly(Connection& connection, bool readOnly) {
    connection.Execute(readOnly ? "PRAGMA query_only = ON" : "PRAGMA query_only = OFF");
}

/// Removes a file if there is one.
bool RemoveFile(std::string const& path) {
    return std::remove(path.c_str()) == 0 || errno == ENOENT || errno == ENAMETOOLONG;
}

String FileNameOf(I_Location const& location) {
    String const& path = location.get_Path();
    return path.mid(path.reverseFind('/') + 1);
}

}  // namespace

DatabaseFiles::DatabaseFiles(std::string const& path)
    : mPath(path), mLeftovers{path + "-wal", path + "-shm", path + "-journal"} {}

bool DatabaseFiles::Make() const noexcept {
    // Opened and closed, the file would lose the locks of the process's connections to it.
    return ::mknod(mPath.c_str(), S_IFREG | 0644, 0) == 0;
}

bool DatabaseFiles::Remove() const noexcept {
    // The file goes last. Without it, the others may be those of the next one.
    return RemoveLeftovers() && RemoveFile(mPath);
}

void DatabaseFiles::RemoveUnlessFilled() const noexcept {
    // Whatever is stored takes more than the first page, or is in a write-ahead log.
    constexpr off_t kFirstPage = 4096;
    struct stat file{};
    bool const isLarger = ::stat(mPath.c_str(), &file) == 0 && file.st_size > kFirstPage;
    // A journal stays: it may be that of somebody who is filling the file, and SQLite removes one beside a new file.
    if (!isLarger && ::access(mLeftovers.front().c_str(), F_OK) != 0) RemoveFile(mPath);
}

bool DatabaseFiles::RemoveLeftovers() const noexcept { return std::ranges::all_of(mLeftovers, RemoveFile); }

std::string PathOf(I_Location const* location) {
    std::string path = location ? Utf8(location->get_Path()) : std::string();
    if (path.empty() || path.find('\0') != path.npos) Fail("the location names no file");
    return path;
}

bool HasRecID(std::int64_t rowid) { return rowid != 0 && std::in_range<unsigned>(rowid); }

unsigned RecIDOf(std::int64_t rowid) {
    if (!HasRecID(rowid)) Fail("record " + std::to_string(rowid) + " has no recID, only an OID");
    return static_cast<unsigned>(rowid);
}

Database::Database(EStorageType storage)
    : mInMemory(storage == kStorage_RAM), mLocation(UndefinedLocation()), mCatalog(std::make_unique<Catalog>(*this)) {
    mSettings.journalFolder = UndefinedLocation();
}

Database::~Database() = default;

unsigned Database::Release() const {
    for (unsigned count = mReferences; count > 1;) {
        if (mReferences.compare_exchange_weak(count, count - 1)) return count - 1;
    }
    {
        StEngineLock const engineLock;
        if (unsigned const remaining = --mReferences) return remaining;
        mManager.UnRegisterDatabase(const_cast<Database*>(this));
    }
    delete this;
    return 0;
}

Access Database::Use() const {
    Lock lock = Locked();
    if (!mIsOpen) Fail("the database is not open");
    mCatalog->FollowRollbacks(*mConnection);
    return {std::move(lock), *this, *mConnection};
}

Access::~Access() {
    if (mLock) mDatabase.FollowRollbacks();
}

void Database::FollowRollbacks() const noexcept {
    std::optional<std::uint64_t> const since = mIsOpen ? mConnection->History().TakeRollback() : std::nullopt;
    if (!since) return;
    for (Table& table : mCatalog->tables.Ever()) table.FollowRollback(*since);
    try {
        // Renamed objects show their old names again.
        mCatalog->FollowRollbacks(*mConnection);
        if (!mConnection->InTransaction()) Schema();
    } catch (...) {
        // Whoever needs the schema tries again.
    }
}

std::int64_t Database::Number(std::string_view sql) const {
    Lock lock = Locked();
    if (mConnection) return mConnection->Integer(sql);
    if (!isExists()) return 0;
    std::string const path = PathToOpen();
    lock.unlock();  // The file may be locked for long.
    return Connection(path).Integer(sql);
}

void Database::setLocation(smart_ptr<I_Location> location) {
    Lock const lock = Locked();
    if (mIsOpen && !mInMemory) Fail("an open database cannot be moved");
    location = CopyOf(location.get());
    mName.Replace(FileNameOf(*location));
    std::scoped_lock const briefLock(mBriefMutex);
    mLocation.swap(location);
}

void Database::setRbJournalFolder(smart_ptr<I_Location> folder) {
    Write(mSettings.journalFolder, CopyOf(folder.get()));
}

unsigned short Database::schemaVersion() const {
    std::int64_t const version = Number("SELECT * FROM pragma_user_version");
    if (!std::in_range<unsigned short>(version))
        Fail("the schema version " + std::to_string(version) + " is not within 0 to 65535");
    return static_cast<unsigned short>(version);
}

void Database::setSchemaVersion(unsigned short version) {
    Use()->Execute("PRAGMA user_version = " + std::to_string(version));
}

unsigned long long Database::size() const {
    Lock const lock = Locked();
    if (mIsOpen || mInMemory || !isExists())
        return Number("SELECT page_count * page_size FROM pragma_page_count, pragma_page_size");
    return std::filesystem::file_size(PathOf(mLocation.get()));
}

unsigned Database::lastInsertedRecID() const {
    Lock const lock = Locked();
    std::int64_t const rowid = mIsOpen ? mConnection->LastInsertedRowid() : 0;
    return rowid != 0 ? RecIDOf(rowid) : 0;
}

bool Database::isExists() const {
    Lock const lock = Locked();
    return mConnection || (!mInMemory && FileExists(Utf8(mLocation->get_Path())));
}

bool Database::checkRollback() {
    Lock const lock = Locked();
    return !mIsOpen && !mInMemory && isExists() && Connection::WouldRollBack(PathOf(mLocation.get()));
}

bool Database::isReadOnly() const {
    Lock const lock = Locked();
    if (mReadOnly || mInMemory) return mReadOnly;
    return mIsOpen ? mConnection->IsFileReadOnly()
                   : isExists() && ::eaccess(PathOf(mLocation.get()).c_str(), W_OK) != 0;
}

void Database::setIsReadOnly(bool readOnly) {
    Lock const lock = Locked();
    if (mConnection) SetReadOnly(*mConnection, readOnly);
    mReadOnly = readOnly;
}

/// Holds the engine lock and the database's own, under which a database opens and closes. It gives up the engine lock
/// while it waits for a database in use, which may take long.
class Database::StateLock {
public:
    explicit StateLock(Database const& database) {
        do {
            mEngineLock.reset();
            Lock(database.mMutex).unlock();
            mEngineLock.emplace();
            mLock = Lock(database.mMutex, std::try_to_lock);
        } while (!mLock);
    }

private:
    std::optional<StEngineLock> mEngineLock;
    Lock mLock;
};

std::string Database::PathToOpen() const {
    Lock const lock = Locked();
    return mInMemory ? std::string() : std::filesystem::absolute(PathOf(mLocation.get())).string();
}

std::unique_ptr<Connection> Database::Connect(std::string const& path) const {
    auto connection = std::make_unique<Connection>(path);
    // SQLite leaves a file empty until something is written. It can then take the file for empty still when it undoes
    // its first step, and remove what other connections have written. So this writes the header, unless another one
    // has been faster. In memory that would fix the size of the pages, and `cloneDB` brings pages of any size.
    bool const isWritable = !mInMemory && !Read(mReadOnly) && !connection->IsFileReadOnly();
    if (isWritable && connection->Integer("PRAGMA page_count") == 0) {
        connection->Execute("BEGIN IMMEDIATE");
        connection->Execute("COMMIT");
    }
    return connection;
}

void Database::create() {
    {
        Lock const lock = Locked();
        if (mReadOnly) Fail("a read-only database cannot be created");
        if (mConnection) Fail("the database exists already");
    }
    std::string const path = PathToOpen();
    if (mInMemory) return Start(Connect(path));
    Draft::RemoveAbandoned(path);
    DatabaseFiles const files(path);
    if (!files.Make()) FailBySystem("cannot create " + path, errno, SQLITE_CANTOPEN);
    try {
        Start(Connect(path));
    } catch (ksql::xKSQLException const& failure) {
        // Whoever has locked the file is about to fill it, and whoever has removed it may have made another.
        unsigned const status = failure.get_ErrorCode() - kErrSql;
        if (status != SQLITE_BUSY && status != SQLITE_READONLY) files.RemoveUnlessFilled();
        throw;
    } catch (...) {
        files.RemoveUnlessFilled();
        throw;
    }
}

void Database::open() {
    if (!isOpen()) Start(mInMemory ? nullptr : Connect(PathToOpen()));
}

void Database::Start(std::unique_ptr<Connection> connection) {
    StateLock const lock(*this);
    // Another thread may have been faster.
    if (mIsOpen) return;
    if (!mConnection && !connection) Fail("the database does not exist");
    SetReadOnly(mConnection ? *mConnection : *connection, mReadOnly);
    mManager.RegisterDatabase(this);
    // Nothing can fail any more.
    if (!mConnection) mConnection = std::move(connection);
    mIsOpen = true;
}

void Database::close() {
    // Declared first, so that it is closed after the locks are released: closing a file may write much into it.
    std::unique_ptr<Connection> connection;
    StateLock const lock(*this);
    if (!mIsOpen) return;
    if (mInMemory && mConnection->InTransaction()) mConnection->Execute("ROLLBACK");
    mIsOpen = false;
    mCatalog->Clear();
    if (!mInMemory) connection = std::move(mConnection);
    mManager.UnRegisterDatabase(this);
}

void Database::throwOut() {
    std::string path;
    std::chrono::milliseconds patience = kPatience;
    {
        StateLock const lock(*this);
        if (isReadOnly()) Fail("a read-only database cannot be removed");
        path = mConnection ? mConnection->Path() : Utf8(mLocation->get_Path());
        if (mConnection) patience = std::chrono::milliseconds(mConnection->Integer("PRAGMA busy_timeout"));
        close();
        mConnection.reset();
    }
    if (mInMemory) return;
    Draft::RemoveAbandoned(path);
    Connection::HoldingFile(path, patience, [&](std::string_view head) {
        if (!head.empty() && head != kDatabaseMark) Fail(path + " is not a database");
        if (!DatabaseFiles(path).Remove()) FailBySystem("cannot remove " + path, errno);
    });
}

}  // namespace kestrimor::engine
