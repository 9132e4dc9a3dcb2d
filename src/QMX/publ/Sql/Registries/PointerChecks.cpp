#include "QMX/publ/Sql/Registries/PointerChecks.h"

#include <algorithm>

#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Sql/Registries/ProjectManager.h"
#include "QMX/publ/Sql/Registries/Registry.h"
#include "QMX/publ/Threads/LentArrays.h"
#include "qmx_engine_interfaces/ksql/I_Cursor.h"
#include "qmx_engine_interfaces/ksql/I_SqlDatabase.h"

namespace qmx {
namespace {

template <class Test>
bool AnyDatabase(Test test) {
    auto const databases = DatabaseManager::get_DatabaseManager()->get_Databases();
    return registry::FindFirst(*databases, test) != nullptr;
}

template <class Item>
bool Holds(ArrayOfSmartPtrs<smart_ptr<Item>> const* list, Item const* item) {
    std::scoped_lock const lock(LockOfLent(list));
    return item && std::find(list->begin(), list->end(), item) != list->end();
}

template <class List, class Item>
bool AnyDatabaseLists(List const* (I_Database::*list)(), Item const* item) {
    return AnyDatabase([&](I_Database& database) { return Holds((database.*list)(), item); });
}

/// `database` may be null.
template <class Test>
bool AnyCursor(ksql::I_SqlDatabase* database, Test test) {
    for (unsigned position = 1; database && position <= database->cursorCount(); ++position) {
        if (test(database->cursor(position))) return true;
    }
    return false;
}

bool HasField(smart_ptr<I_Table> table, I_Field const* field) { return table && Holds(table->get_Fields(), field); }

bool IsValidFieldPointer_QMX(I_Database* database, I_Field const* field) {
    return std::ranges::any_of(CopyOfLent(database->tables()),
                               [field](auto const& table) { return HasField(table, field); });
}

bool IsValidFieldPointer_KSQL(ksql::I_SqlDatabase* database, I_Field const* field) {
    return AnyCursor(database, [field](ksql::I_Cursor* cursor) { return HasField(query<I_Table>(cursor), field); });
}

}  // namespace

bool IsValidDbPointer(I_Database const* database) {
    return DatabaseManager::get_DatabaseManager()->FindIndex(database) != 0;
}

bool IsValidTablePointer(I_Table const* table) { return AnyDatabaseLists(&I_Database::tables, table); }
bool IsValidLinkPointer(I_Link const* link) { return AnyDatabaseLists(&I_Database::links, link); }
bool IsValidKeyValuePointer(I_KeyValue const* store) { return AnyDatabaseLists(&I_Database::keyValues, store); }
bool IsValidIndexStylePointer(I_IndexStyle const* style) { return AnyDatabaseLists(&I_Database::indexStyles, style); }
bool IsValidTypePointer(I_Type const* type) { return AnyDatabaseLists(&I_Database::types, type); }

namespace ksql {

bool IsValidProjectPointer(I_KProject* project) {
    return ProjectManager::get_ProjectManager()->FindIndex(project) != 0;
}

bool IsValidCursorPointer(I_Cursor* cursor) {
    return AnyDatabase([cursor](I_Database& database) {
        return AnyCursor(query<I_SqlDatabase>(&database), [cursor](I_Cursor* open) { return open == cursor; });
    });
}

bool IsValidFieldPointer(I_Field* field) {
    return AnyDatabase([field](I_Database& database) {
        return IsValidFieldPointer_QMX(&database, field) ||
               IsValidFieldPointer_KSQL(query<I_SqlDatabase>(&database), field);
    });
}

}  // namespace ksql
}  // namespace qmx
