#include "QMX/publ/Base/xException.h"
#include "hosts/engine/values/CellValues.h"
#include "quor/core/error/error_hooks.h"

namespace kestrimor::engine {
namespace {

/// Scripts see the text of a failure instead of the runtime's "Unhandled exception.".
void GiveText(std::function<void()> const& rethrow) {
    try {
        rethrow();
    } catch (quor::Error const&) {
        throw;  // The bindings throw some engine exceptions as Errors, which have their text already.
    } catch (qmx::xException const& failure) {
        throw quor::Error(Utf8(failure.get_ErrorString()));
    }
}

[[maybe_unused]] bool const registered = (quor::register_exception_handler(GiveText), true);

}  // namespace
}  // namespace kestrimor::engine
