#pragma once

#include <cstdint>

#include "quor/core/handle/Any.h"

namespace quor {

/// Assigns the field in that slot: checks the frozen flag, coerces to the field's type and notifies the watchers.
Result<None> set_field_value_by_index(Any const& object, uint32_t index, Any const& value);

}  // namespace quor
