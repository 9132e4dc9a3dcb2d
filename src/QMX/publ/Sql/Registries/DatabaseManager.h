#pragma once

#include <shared_mutex>
#include <unordered_set>

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Base/Singleton.h"
#include "qmx_engine_interfaces/I_Database.h"

namespace qmx {

/// The databases that the engine has open, in the order of their registration, and one database kept
/// apart: the dumb database. Listed databases are borrowed, and so are the results. Positions count
/// from 1. Every operation but `IsOpen` takes the engine lock.
class DatabaseManager : public SingletonEternal<DatabaseManager> {
public:
    static DatabaseManager* get_DatabaseManager();

    /// Does nothing for the dumb database and for one that is listed already.
    void RegisterDatabase(I_Database* database);
    void UnRegisterDatabase(I_Database* database);

    /// The manager keeps a reference to this one.
    void RegisterDumbDatabase(smart_ptr<I_Database> database);
    bool IsDumbDatabase(I_Database const* database) const;

    /// Whether the database is registered, be it the dumb one. The pointer is only compared. Values ask this,
    /// whatever locks their thread holds.
    bool IsOpen(I_Database const* database) const;

    unsigned get_DatabaseCount() const;
    /// 0 for a database that is not listed.
    unsigned FindIndex(I_Database const* database) const;
    /// Null for a position outside the list.
    I_Database* get_Database(unsigned position) const;
    /// The list itself. Whoever walks it while databases open or close must hold the engine lock.
    smart_ptr<ArrayOfPtrs<I_Database*> const> get_Databases() const { return mDatabases; }

    /// The database whose name, cut at its first ".", is `name` in any letter case. The dumb database comes first.
    I_Database* get_Database(UChar const* name) const;
    /// The same among the listed databases that are not projects.
    I_Database* get_NotProjectDatabase(UChar const* name) const;
    /// The database named exactly "master.kmb".
    I_Database* get_MasterDb() const;

    /// Closes the dumb database and the open ones whose `isRemote` equals `remote`, then forgets all.
    /// What the databases throw is dropped.
    void Destroy_Databases(bool remote);

private:
    friend class Singleton<DatabaseManager>;
    DatabaseManager() = default;

    smart_ptr<ArrayOfPtrs<I_Database*>> const mDatabases = make_smart<ArrayOfPtrs<I_Database*>>(10u);
    smart_ptr<I_Database> mDumbDatabase;

    /// For `IsOpen`, with a lock under which nothing else is locked or called.
    std::unordered_set<I_Database const*> mOpen;
    mutable std::shared_mutex mOpenLock;
};

/// Whether the path has the extension of a project file.
bool IsProject(String const& path);

/// Whether the database lies in a project file. If so, its table "Project" is opened on the way.
bool IsProject(smart_ptr<I_Database> database);

}  // namespace qmx
