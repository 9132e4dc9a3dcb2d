#pragma once

#include <functional>

#include "quor/core/error/Error.h"

namespace quor {

/// Turns exceptions that the runtime does not know into errors. It calls `rethrow` in a `try` block, catches the types
/// it knows and throws an Error in their place.
using exception_translator = std::function<void(std::function<void()> const& rethrow)>;

/// Adds a translator for good. The one added last runs first.
void register_exception_handler(exception_translator handler);

namespace internal {

/// Gives a new error to the installed error handler, unless this thread is inside that handler already. An error made
/// under a `definition_guard` is reported after it.
void report_new_error(Any const& error) noexcept;

}  // namespace internal
}  // namespace quor
