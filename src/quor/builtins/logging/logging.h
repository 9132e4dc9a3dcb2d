#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// These write to the default logger. A warning is logged as an error while `WARNING_IS_ERROR` is enabled.
void log_error(String const& message);
void log_warning(String const& message);

}  // namespace quor
