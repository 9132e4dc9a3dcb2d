#include "kestrimor_bindings/database/Database.h"

#include "kestrimor_bindings/frame/engine_errors.h"
#include "qmx_engine_interfaces/ksql/hooks.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/support/thread_value.h"

namespace quor::kestrimor {
namespace {

constinit thread_local internal::thread_value g_current_database;  // A weak reference.
constinit thread_local bool g_server_mode = false;

void refuse_on_server() {
    if (g_server_mode) throw Error("Unable to use this method on a server."_string);
}

qmx::smart_ptr<qmx::ksql::I_SqlDatabase> create_local(qmx::EStorageType storage, bool ownCache) {
    refuse_on_server();
    return throwing_errors([&] { return qmx::ksql::CreateLocalSQLDatabase(storage, ownCache); });
}

}  // namespace

Database::Database(qmx::smart_ptr<qmx::ksql::I_SqlDatabase> const& sql)
    : engine_handle(qmx::smart_ptr<qmx::I_Database>(dynamic_cast<qmx::I_Database*>(sql.get()))) {}

Database::Database(qmx::EStorageType storage, bool ownCache) : Database(create_local(storage, ownCache)) {}

qmx::smart_ptr<qmx::ksql::I_SqlDatabase> Database::getSqlDatabasePtr() const {
    return non_null<qmx::ksql::I_SqlDatabase>(qmx::query<qmx::ksql::I_SqlDatabase>(pointer()));
}

qmx::smart_ptr<qmx::I_Database> Database::getLocalDatabasePtr() const {
    refuse_on_server();
    return pointer();
}

Option<Database> Database::currentDatabase() {
    return {internal::unchecked, internal::unwrap(g_current_database.get())};
}

void Database::setCurrentDatabase(Option<Database> const& database) {
    Database const instance = cast(database);
    g_current_database.exchange(instance ? Any(WeakRef<Database>(instance)) : Any());
}

bool Database::isServerMode() noexcept { return g_server_mode; }

void Database::setServerMode(bool serverMode) noexcept { g_server_mode = serverMode; }

}  // namespace quor::kestrimor
