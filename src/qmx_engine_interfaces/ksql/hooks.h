#pragma once

// The hooks through which an engine plugs in its SQL side. None is locked: the engine sets them while
// it starts, before other threads use the SQL layer.

#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"
#include "qmx_engine_interfaces/ksql/I_SqlDatabase.h"
#include "qmx_engine_interfaces/opaque_interfaces.h"

namespace qmx {

/// Initialises the engine with the parameters of the script function `init`, which only the engine reads.
extern unsigned int (*gKestrimorInitPtr)(unsigned int, char const*, char const*, char const*);

namespace ksql {

using CreateSqlDatabaseFunction = smart_ptr<I_SqlDatabase> (*)(EStorageType storage, bool ownCache);
extern CreateSqlDatabaseFunction gpCreateSqlDatabase;
void SetCreateDatabaseFunction(CreateSqlDatabaseFunction creator);
/// A new database object whose files need not exist yet; null without a creator.
smart_ptr<I_SqlDatabase> CreateLocalSQLDatabase(EStorageType storage, bool ownCache);

using ShutDownFunction = void (*)();
extern ShutDownFunction gpOnKestrimorShutDown_PTR;
void SetOnKestrimorShutDownFunction(ShutDownFunction callback);
/// Calls the callback, if there is one. For the engine to call when it shuts down.
void OnKestrimorShutDown();

extern smart_ptr<I_DuckDBExtension>& gpDuckDbExtension;
void SetDuckDBExtension(smart_ptr<I_DuckDBExtension> extension);
smart_ptr<I_DuckDBExtension> GetDuckDBExtension();

extern smart_ptr<I_SqliteExtension>& gpSqliteExtension;
void SetSqliteExtension(smart_ptr<I_SqliteExtension> extension);
smart_ptr<I_SqliteExtension> GetSqliteExtension();

/// Maps a location to that of its backup. By default it returns its argument.
extern smart_ptr<I_Location> (*gCreateBackupLocation)(smart_ptr<I_Location> location);

/// Two words that only the engine reads.
struct ServerBackupLocation {
    void* first = nullptr;
    void* second = nullptr;
};
/// By default it returns two null words.
extern ServerBackupLocation (*gServerBackupLocation)();

}  // namespace ksql
}  // namespace qmx
