#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "qmx_engine_interfaces/I_Database.h"
#include "qmx_engine_interfaces/ksql/I_SqlDatabase.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor::kestrimor {

/// A database of the engine: its files, its schema and its SQL.
class Database : public engine_handle<Database, qmx::I_Database, I_HasName, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    /// A new instance over the database side of the same engine object; an empty one if there is no such side.
    explicit Database(qmx::smart_ptr<qmx::ksql::I_SqlDatabase> const& sql);

    /// A new local database, not yet created or opened; an empty instance without an engine. Throws an Error in
    /// server mode.
    explicit Database(qmx::EStorageType storage, bool ownCache = false);

    qmx::smart_ptr<qmx::I_Database> getDatabasePtr() const { return pointer(); }

    /// Throws "Empty pointer." also for an engine object without an SQL side.
    qmx::smart_ptr<qmx::ksql::I_SqlDatabase> getSqlDatabasePtr() const;

    /// For what only a local program may do: throws an Error in server mode.
    qmx::smart_ptr<qmx::I_Database> getLocalDatabasePtr() const;

    // The host sets these two for each of its threads.

    /// What scripts on this thread read as `kestrimor.database`. It is held weakly: None once its instance is gone.
    static Option<Database> currentDatabase();
    static void setCurrentDatabase(Option<Database> const& database);

    /// In server mode a thread cannot make, create, open, close, clone or move a database, but it can remove one, and
    /// make others by `loadDump` or SQL.
    static bool isServerMode() noexcept;
    static void setServerMode(bool serverMode) noexcept;

    static inline constinit engine_field<qmx::I_Database> const $_db{"_db"};
    static constexpr auto const& kField = $_db;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
