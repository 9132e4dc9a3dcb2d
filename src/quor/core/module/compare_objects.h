#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// The structural order of any two values: -1 less, 0 equal, 1 greater, 2 unordered.
int compare_objects_value(Any const& left, Any const& right);

/// The same as an `Ordering`, for scripts.
Ordering compare_objects(Any const& left, Any const& right);

}  // namespace quor
