#include "hosts/engine/kestrimor_engine.h"

#include <sqlite3.h>

#include <cstdio>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/text/ErrorMessages.h"
#include "hosts/engine/text/TextLayer.h"
#include "qmx_engine_interfaces/ksql/hooks.h"

namespace kestrimor::engine {
namespace {

/// Every database has a cache of its own.
smart_ptr<qmx::ksql::I_SqlDatabase> CreateDatabase(qmx::EStorageType storage, bool /*ownCache*/) {
    return qmx::make_smart<Database>(storage);
}

bool Install() noexcept {
    // A program's own SQLite takes the place of the system's, but for the functions that it lacks.
    if (!sqlite3_compileoption_used("ENABLE_COLUMN_METADATA")) {
        std::fputs("This program's SQLite must be compiled with SQLITE_ENABLE_COLUMN_METADATA.\n", stderr);
        return false;
    }
    // All threads would take turns at counting SQLite's memory, for longer than a short query takes. This comes too
    // late if the process has used SQLite before, and then changes nothing.
    sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
    try {
        InstallTextLayer();
        qmx::gpFormatErrorMessage = FormatErrorMessage;
        qmx::internal::RegisterStandardValues();
        qmx::ksql::SetCreateDatabaseFunction(CreateDatabase);
        return true;
    } catch (...) {
        return false;
    }
}

}  // namespace
}  // namespace kestrimor::engine

bool kestrimor_engine_install() {
    static bool const installed = kestrimor::engine::Install();
    return installed;
}
