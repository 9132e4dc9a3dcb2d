#include "hosts/engine/kestrimor_engine.h"

#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "hosts/engine/text/TextLayer.h"

namespace kestrimor::engine {
namespace {

bool Install() noexcept {
    try {
        InstallTextLayer();
        qmx::internal::RegisterStandardValues();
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
