#pragma once

#include "quor/builtins/scalars/None.h"
#include "quor/core/error/Error.h"

namespace quor {

/// Copies the fields of an instance into an instance of the same class or of an ancestor, one slot at a time.
/// No type is tested, a frozen destination is written all the same, and no watcher hears of it.
Result<None> raw_copy_fields(Any const& source, Any const& destination);

}  // namespace quor
