#pragma once

#include "quor/core/text/String.h"

namespace quor {

// These write to the default logger or, while that cannot be made yet, to standard error.
void log_critical(String const& message);
void log_error(String const& message);
void log_info(String const& message);

/// It is logged as an error while `WARNING_IS_ERROR` is enabled.
void log_warning(String const& message);

namespace internal {

/// Reports the misuse of a builder as an error, and returns. A null pointer is the empty text.
void log_assert_error(char const* message) noexcept;

namespace helpers {

/// `log_warning` for code that must not throw.
void log_ident_warning(String const& message) noexcept;

}  // namespace helpers
}  // namespace internal
}  // namespace quor
