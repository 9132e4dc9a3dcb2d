#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "quor/core/module/module_builder.h"

// The handlers that `quor_init` runs. The registry has no lock: it is filled while the library is loaded, and emptied
// under the start-up lock.

namespace quor::internal {

struct init_handler {
    InitLevel level;
    std::function<void()> run;
};

std::vector<init_handler>& init_handlers_unsafe() noexcept;

/// Takes the handlers of one level, or all of them, out of the registry and runs them in ascending order of level.
/// Every Error made meanwhile is logged. So is a handler's failure, after which the others still run.
/// Only a lack of memory ends the round, with `std::bad_alloc`; the handlers that have not finished are registered
/// again.
void invoke_init_handlers_unsafe(InitLevel level);

/// Installs the error handler that logs every new Error, and returns the previous one.
Option<I_Callable<None>> install_logging_error_handler();

/// Logs the exception that is being handled.
void log_current_exception() noexcept;

}  // namespace quor::internal
