/*
 * Keeps the process-wide hooks through which an engine supplies its SQL side. Each setter simply
 * replaces the earlier value. `CreateLocalSQLDatabase` and `OnKestrimorShutDown` test their
 * pointer first, so an unset hook gives null or does nothing, while the two location hooks start
 * with default functions instead of null.
 */
#include "qmx_engine_interfaces/ksql/hooks.h"

#include <utility>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Files/I_Location.h"

namespace qmx {

unsigned int (*gKestrimorInitPtr)(unsigned int, char const*, char const*, char const*) = nullptr;

namespace ksql {
namespace {

constinit Eternal<smart_ptr<I_DuckDBExtension>> gDuckDbExtension;
constinit Eternal<smart_ptr<I_SqliteExtension>> gSqliteExtension;

}  // namespace

CreateSqlDatabaseFunction gpCreateSqlDatabase = nullptr;
ShutDownFunction gpOnKestrimorShutDown_PTR = nullptr;
// The public names are references bound at compile time to the objects above, so assigning through
// one and calling its setter change the same pointer.
constinit smart_ptr<I_DuckDBExtension>& gpDuckDbExtension = *gDuckDbExtension;
constinit smart_ptr<I_SqliteExtension>& gpSqliteExtension = *gSqliteExtension;
smart_ptr<I_Location> (*gCreateBackupLocation)(smart_ptr<I_Location>) = [](smart_ptr<I_Location> location) {
    return location;
};
ServerBackupLocation (*gServerBackupLocation)() = [] { return ServerBackupLocation(); };

void SetCreateDatabaseFunction(CreateSqlDatabaseFunction creator) { gpCreateSqlDatabase = creator; }

smart_ptr<I_SqlDatabase> CreateLocalSQLDatabase(EStorageType storage, bool ownCache) {
    return gpCreateSqlDatabase ? gpCreateSqlDatabase(storage, ownCache) : nullptr;
}

void SetOnKestrimorShutDownFunction(ShutDownFunction callback) { gpOnKestrimorShutDown_PTR = callback; }

// The callback stays set after the call, so a second shutdown call runs it again.
void OnKestrimorShutDown() {
    if (gpOnKestrimorShutDown_PTR) gpOnKestrimorShutDown_PTR();
}

void SetDuckDBExtension(smart_ptr<I_DuckDBExtension> extension) { gpDuckDbExtension = std::move(extension); }
smart_ptr<I_DuckDBExtension> GetDuckDBExtension() { return gpDuckDbExtension; }

void SetSqliteExtension(smart_ptr<I_SqliteExtension> extension) { gpSqliteExtension = std::move(extension); }
smart_ptr<I_SqliteExtension> GetSqliteExtension() { return gpSqliteExtension; }

}  // namespace ksql
}  // namespace qmx
