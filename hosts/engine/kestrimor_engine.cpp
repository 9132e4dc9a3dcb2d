#include "hosts/engine/kestrimor_engine.h"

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
