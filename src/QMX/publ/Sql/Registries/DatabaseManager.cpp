#include "QMX/publ/Sql/Registries/DatabaseManager.h"

#include <mutex>
#include <utility>

#include "QMX/publ/Files/I_Location.h"
#include "QMX/publ/Files/Names/PathNames.h"
#include "QMX/publ/Sql/Registries/Registry.h"
#include "QMX/publ/Threads/GlobalLocks.h"
#include "qmx_engine_interfaces/I_Table.h"

namespace qmx {

DatabaseManager* DatabaseManager::get_DatabaseManager() { return &Instance(); }

void DatabaseManager::RegisterDatabase(I_Database* database) {
    StEngineLock const lock;
    if (!IsDumbDatabase(database)) registry::AddOnce(*mDatabases, database);
    std::unique_lock const change(mOpenLock);
    mOpen.insert(database);
}

void DatabaseManager::UnRegisterDatabase(I_Database* database) {
    StEngineLock const lock;
    mDatabases->RemoveItem(database);
    std::unique_lock const change(mOpenLock);
    mOpen.erase(database);
}

void DatabaseManager::RegisterDumbDatabase(smart_ptr<I_Database> database) {
    StEngineLock const lock;
    mDumbDatabase = std::move(database);
}

bool DatabaseManager::IsDumbDatabase(I_Database const* database) const {
    StEngineLock const lock;
    return database && mDumbDatabase == database;
}

bool DatabaseManager::IsOpen(I_Database const* database) const {
    std::shared_lock const lock(mOpenLock);
    return mOpen.contains(database);
}

unsigned DatabaseManager::get_DatabaseCount() const {
    StEngineLock const lock;
    return mDatabases->get_Count();
}

unsigned DatabaseManager::FindIndex(I_Database const* database) const {
    StEngineLock const lock;
    return mDatabases->FindIndex(const_cast<I_Database*>(database));
}

I_Database* DatabaseManager::get_Database(unsigned position) const {
    StEngineLock const lock;
    return registry::At(*mDatabases, position);
}

I_Database* DatabaseManager::get_Database(UChar const* name) const {
    StEngineLock const lock;
    auto const matches = [name](I_Database& database) { return registry::NameMatches(database.name(), name); };
    return mDumbDatabase && matches(*mDumbDatabase) ? mDumbDatabase.get() : registry::FindFirst(*mDatabases, matches);
}

I_Database* DatabaseManager::get_NotProjectDatabase(UChar const* name) const {
    StEngineLock const lock;
    return registry::FindFirst(*mDatabases, [name](I_Database& database) {
        return !IsProject(&database) && registry::NameMatches(database.name(), name);
    });
}

I_Database* DatabaseManager::get_MasterDb() const {
    StEngineLock const lock;
    return registry::FindFirst(*mDatabases, [](I_Database& database) { return database.name() == "master.kmb"; });
}

void DatabaseManager::Destroy_Databases(bool remote) {
    StEngineLock const lock;
    try {
        if (mDumbDatabase && mDumbDatabase->isOpen()) mDumbDatabase->close();
    } catch (...) {
        // The listed databases must still be closed.
    }
    mDumbDatabase.reset();

    registry::Drain(*mDatabases, [remote](I_Database& database) {
        if (database.isRemote() == remote && database.isOpen()) database.close();
    });
    std::unique_lock const change(mOpenLock);
    mOpen.clear();
}

bool IsProject(String const& path) {
    StEngineLock const lock;
    return ExtractFileExt(path).caseCompare("kpf") == 0;
}

bool IsProject(smart_ptr<I_Database> database) {
    StEngineLock const lock;
    smart_ptr<I_Location> const location = database ? database->location() : nullptr;
    if (!location || !IsProject(location->get_Path())) return false;

    smart_ptr<I_Table> const table = database->table("Project");
    if (table && !table->get_IsOpen()) table->Open();
    return true;
}

}  // namespace qmx
