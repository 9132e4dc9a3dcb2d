#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Files/I_Location.h"
#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Values/Dates/Formats/DTFormat.h"
#include "hosts/engine/database/Lent.h"
#include "hosts/engine/sqlite/Connection.h"
#include "hosts/engine/values/CellValues.h"
#include "qmx_engine_interfaces/I_Database.h"
#include "qmx_engine_interfaces/ksql/I_SqlDatabase.h"

namespace kestrimor::engine {

class Catalog;
class Cursor;

using Lock = std::unique_lock<std::recursive_mutex>;

class Database;

/// The connection of an open database, for one thread at a time. Tables follow a rollback when it ends.
class Access {
public:
    Access(Lock lock, Database const& database, Connection& connection)
        : mLock(std::move(lock)), mDatabase(database), mConnection(connection) {}
    Access(Access&&) = default;
    ~Access();

    Connection& operator*() const { return mConnection; }
    Connection* operator->() const { return &mConnection; }

private:
    Lock mLock;
    Database const& mDatabase;
    Connection& mConnection;
};

/// One SQLite database, in the file at its location or in memory.
///
/// One mutex serialises the database with all its tables and statements. Opening and closing take the global engine
/// lock before it, as `DatabaseManager` does, but wait for no other connection with it.
class Database : public qmx::Implements<qmx::I_Database, qmx::ksql::I_SqlDatabase> {
public:
    explicit Database(qmx::EStorageType storage);
    ~Database() override;

    /// `DatabaseManager` lends out open databases, so the last reference goes under its lock.
    unsigned Release() const override;
    unsigned AddRef() const override { return ++mReferences; }
    unsigned get_RefsCount() const override { return mReferences; }

    // For the engine's other objects

    Lock Locked() const { return Lock(mMutex); }
    /// Fails when the database is closed.
    Access Use() const;
    /// The schema, with all that this connection has changed; empty while the database is closed.
    /// The caller holds the lock.
    Catalog& Schema() const;
    /// `Schema` if that need not read anything; otherwise null.
    Catalog* KnownSchema() const;
    /// `Schema`, also with what other connections have changed.
    Catalog& LatestSchema() const;
    /// `LatestSchema` with its links.
    Catalog& SchemaWithLinks() const;

    /// Runs `work`, which changes "main" or "temp", so that all of its changes stay or, when it throws, none. By then
    /// no other connection can change the file any more, and the schema shows all that they have changed.
    void Modify(std::string const& schema, std::function<void(Connection&)> const& work);

    /// Lets the tables leave what was rolled back.
    void FollowRollbacks() const noexcept;
    /// See `TransactionHistory`. The caller holds the lock.
    std::uint64_t Moment() const { return mConnection ? mConnection->History().Moment() : 0; }

    /// Runs a command once for each row of parameters, all or nothing, and sums the affected records.
    unsigned Execute(std::string_view sql, std::span<Row const> rows);
    smart_ptr<qmx::ksql::I_Cursor> Select(std::string_view sql, std::span<Row const> rows);
    smart_ptr<qmx::ksql::QueryResult> Query(std::string_view sql, std::span<Row const> rows, unsigned short options);
    /// Takes no lock that others hold for long: whoever drops a cursor may have what they wait for.
    void ForgetCursor(Cursor const* cursor);

    /// Checks one table, or everything for an empty name. Gives `access` up before it calls the report, which may wait
    /// for a thread that uses the database.
    bool Check(Access access, std::string const& table, qmx::I_OStream* report, qmx::EVerboseLevel level) const;
    /// Fails for the file of any database.
    std::string PathForDump(qmx::I_Location const* location) const;

    // I_Database: settings

    qmx::UChar keyDelimiter() const override { return Read(mSettings.keyDelimiter); }
    void setKeyDelimiter(qmx::UChar delimiter) override { Write(mSettings.keyDelimiter, delimiter); }
    qmx::EDateFormat dateFormat() const override { return Read(mFormat.mDateFormat); }
    void setDateFormat(qmx::EDateFormat format) override { Write(mFormat.mDateFormat, format); }
    qmx::UChar dateSep() const override { return Read(mFormat.mDateSep); }
    void setDateSep(qmx::UChar separator) override { Write(mFormat.mDateSep, separator); }
    qmx::UChar timeSep() const override { return Read(mFormat.mTimeSep); }
    void setTimeSep(qmx::UChar separator) override { Write(mFormat.mTimeSep, separator); }
    unsigned short centuryBound() const override { return Read(mFormat.mCenturyBound); }
    void setCenturyBound(unsigned short bound) override { Write(mFormat.mCenturyBound, bound); }
    unsigned century1() const override { return static_cast<unsigned>(Read(mFormat.mLowCentury)); }
    void setCentury1(unsigned century) override { Write(mFormat.mLowCentury, static_cast<int>(century)); }
    unsigned century2() const override { return static_cast<unsigned>(Read(mFormat.mHighCentury)); }
    void setCentury2(unsigned century) override { Write(mFormat.mHighCentury, static_cast<int>(century)); }
    qmx::DTFormat const* dtFormat() const override { return &mFormat; }
    qmx::DbMode mode() const override { return Read(mSettings.mode); }
    void setMode(qmx::DbMode mode) override { Write(mSettings.mode, mode); }
    smart_ptr<qmx::I_Location> rbJournalFolder() const override { return Read(mSettings.journalFolder)->Clone(); }
    void setRbJournalFolder(smart_ptr<qmx::I_Location> folder) override;
    unsigned segmentSize() const override { return Read(mSettings.segmentSize); }
    void setSegmentSize(unsigned bytes) override { Write(mSettings.segmentSize, bytes); }
    bool journaled() const override { return Read(mSettings.journaled); }
    void setJournaled(bool journaled) override { Write(mSettings.journaled, journaled); }
    bool isMonitored() const override { return Read(mSettings.monitored); }
    void setIsMonitored(bool monitored) override { Write(mSettings.monitored, monitored); }

    // I_Database: state and files

    String const& name() const override { return *mName; }
    /// A copy, as is what the database keeps of a location that it is given.
    smart_ptr<qmx::I_Location> location() const override {
        std::scoped_lock const lock(mBriefMutex);
        return mLocation->Clone();
    }
    void setLocation(smart_ptr<qmx::I_Location> location) override;
    unsigned short schemaVersion() const override;
    void setSchemaVersion(unsigned short version) override;
    unsigned long long size() const override;
    unsigned lastInsertedRecID() const override;
    bool isExists() const override;
    bool isOpen() const override { return mIsOpen; }
    bool isReadOnly() const override;
    void setIsReadOnly(bool readOnly) override;
    bool isRemote() const override { return false; }
    bool checkRollback() override;
    void create() override;
    void open() override;
    void close() override;
    void flush() override { Use()->Flush(); }
    void throwOut() override;

    // I_Database: schema

    unsigned indexCount() const override;
    unsigned keyValueCount() const override;
    unsigned linkCount() const override;
    unsigned tableCount() const override;
    unsigned typeCount() const override;
    qmx::ArrayOfIndexStyles const* indexStyles() override;
    smart_ptr<qmx::I_KeyValue> keyValue(String const& name) override;
    qmx::ArrayOfKeyValues const* keyValues() override;
    smart_ptr<qmx::I_Link> link(String const& name) override;
    qmx::ArrayOfLinks const* links() override;
    smart_ptr<qmx::I_Table> table(String const& name) override;
    qmx::ArrayOfTables const* tables() override;
    smart_ptr<qmx::I_Type> type(String const& name) override;
    qmx::ArrayOfTypes const* types() override;
    smart_ptr<qmx::I_KeyValue> createKeyValue(String const& name, unsigned long long options) override;
    smart_ptr<qmx::I_KeyValue> createKeyValue(String const& name, smart_ptr<qmx::ArrayOfSimples<unsigned>> keyStructure,
                                              unsigned long long options) override;
    /// The text lists type names with commas between them: "LLong, Double".
    smart_ptr<qmx::I_KeyValue> createKeyValue(String const& name, String const& keyStructure,
                                              unsigned long long options) override;
    void dropKeyValue(smart_ptr<qmx::I_KeyValue> store) override;
    void dropLink(smart_ptr<qmx::I_Link> link) override;
    smart_ptr<qmx::I_Table> createTable(String const& name, qmx::ETableKind kind, qmx::EStorageType storage,
                                        unsigned structure) override;
    void dropTable(smart_ptr<qmx::I_Table> table) override;
    smart_ptr<qmx::I_Type> createType(String const& name, qmx::TYPE_CATEGORY category) override;
    void dropType(smart_ptr<qmx::I_Type> type) override;

    // I_Database: maintenance

    void compact() override { RunCommand("VACUUM"); }
    void defragment() override { compact(); }
    bool diagnose(smart_ptr<qmx::I_OStream> report, qmx::EVerboseLevel level) override;
    void reindex() override { Use()->Execute("REINDEX"); }
    void repair() override;
    /// The target is created or opened as needed, and must be empty.
    void cloneDB(smart_ptr<qmx::I_Database> target, bool loadRecords) override;
    void cloneDB(smart_ptr<qmx::I_Location> location, bool loadRecords) override;
    void dump(smart_ptr<qmx::I_Location> location, unsigned char type, qmx::EDumpData data, bool format,
              qmx::OS_Type osType, char const* encoding) override;
    void loadDump(smart_ptr<qmx::I_Location> dumpLocation, smart_ptr<qmx::I_Location> newDbLocation, unsigned char type,
                  char const* encoding) override;

    // I_SqlDatabase

    smart_ptr<qmx::ksql::I_SqlStatement> createStatement(String const& query) override;
    smart_ptr<qmx::ksql::I_Cursor> sqlSelect(String const& query, qmx::ksql::ECursorLocation, qmx::ksql::ELockType,
                                             qmx::ksql::ECursorDirection,
                                             smart_ptr<qmx::ArrayOfValues> bindings) override;
    /// Without bindings the text may hold several commands.
    unsigned sqlExecute(String const& query, smart_ptr<qmx::ArrayOfValues> bindings) override;
    smart_ptr<qmx::ksql::QueryResult> sqlQuery(String const& query, qmx::ksql::ECursorLocation, qmx::ksql::ELockType,
                                               qmx::ksql::ECursorDirection,
                                               smart_ptr<qmx::ArrayOfValues> bindings) override;
    unsigned cursorCount() const override;
    qmx::ksql::I_Cursor* cursor(unsigned position) const override;
    smart_ptr<qmx::I_Database> get_BaseDatabase() override { return this; }

private:
    /// Kept for the caller to read back; SQLite has no use for them.
    struct Settings {
        qmx::UChar keyDelimiter = '.';
        qmx::DbMode mode = qmx::kDscDatBlbInd;
        smart_ptr<qmx::I_Location> journalFolder;
        unsigned segmentSize = 4096;
        bool journaled = true;
        bool monitored = false;
    };

    /// A copy of something that the lock guards.
    template <class T>
    T Read(T const& guarded) const {
        Lock const lock = Locked();
        return guarded;
    }
    /// `Locked` for a caller that counts or lists what the schema holds. Fails for a closed database that exists: with
    /// nothing in it, it would pass for an empty one.
    Lock LockedToList() const;
    /// The cursors that do not know yet which columns their fields show. The caller holds the lock.
    std::vector<smart_ptr<Cursor>> CursorsWithoutOrigins() const;
    std::int64_t RunScript(std::string_view sql);
    std::int64_t RunCommand(std::string_view sql);
    /// Lets the tables leave the records that a VACUUM may have given other rowids: where no INTEGER PRIMARY KEY holds
    /// them.
    void LeaveRenumbered() noexcept;
    /// Lets the objects show the present schema, unless a lock or a lack of memory is in the way: then it is read when
    /// it is needed. Fails only where that has ended the transaction.
    void TryToReadSchema() const;

    template <class T>
    void Write(T& setting, T value) {
        Lock const lock = Locked();
        setting = std::move(value);
    }

    /// The query's one number, also for a closed database; 0 for one that does not exist.
    std::int64_t Number(std::string_view sql) const;
    class StateLock;
    /// Empty for a database in memory.
    std::string PathToOpen() const;
    /// May wait for other connections, so the caller holds no lock.
    std::unique_ptr<Connection> Connect(std::string const& path) const;
    /// Opens the database with a new connection, or with the one that is there already.
    void Start(std::unique_ptr<Connection> connection);

    /// Asked for in advance: it is made on first request, for which `Release` may lack the memory.
    qmx::DatabaseManager& mManager = *qmx::DatabaseManager::get_DatabaseManager();
    mutable std::atomic<unsigned> mReferences = 0;
    bool const mInMemory;
    mutable std::recursive_mutex mMutex;
    smart_ptr<qmx::I_Location> mLocation;
    Lent<String> mName;
    /// A database in memory keeps its connection, and with it its content, while it is closed.
    std::unique_ptr<Connection> mConnection;
    std::atomic<bool> mIsOpen = false;
    bool mReadOnly = false;
    qmx::DTFormat mFormat;
    Settings mSettings;
    std::vector<Cursor*> mCursors;
    /// For `mCursors` and `mLocation`, which others ask for while the database is busy.
    mutable std::mutex mBriefMutex;
    std::unique_ptr<Catalog> mCatalog;
};

/// What the file of a database begins with, unless it is empty still.
constexpr std::string_view kDatabaseMark("SQLite format 3", 16);

/// A database's file and those that SQLite puts beside it. They are named in advance, since half a database must go
/// even when there is no memory left.
class DatabaseFiles {
public:
    explicit DatabaseFiles(std::string const& path);
    std::string const& Path() const { return mPath; }
    /// Makes the file, which is empty. False with the reason in `errno`, as where something is there.
    bool Make() const noexcept;
    /// False where one of them stays, with the reason in `errno`.
    bool Remove() const noexcept;
    /// Removes half a database, which would be in the way of the next one. Leaves what somebody else has stored there.
    void RemoveUnlessFilled() const noexcept;
    /// Removes what SQLite put beside a file that is gone. It would take that for a part of the next one.
    bool RemoveLeftovers() const noexcept;

private:
    std::string mPath;
    std::array<std::string, 3> mLeftovers;
};

/// The path of a location as the system takes it. Fails when there is none.
std::string PathOf(qmx::I_Location const* location);

/// Whether a rowid lies within 1 to 2^32 - 1. Only an OID can name the others.
bool HasRecID(std::int64_t rowid);
/// The record identifier for a rowid; fails where it has none.
unsigned RecIDOf(std::int64_t rowid);
/// Stands for a rowid that has no record identifier, where failing would come too late.
inline constexpr unsigned kNoRecID = 0xFFFFFFFF;

}  // namespace kestrimor::engine
