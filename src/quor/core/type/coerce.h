#pragma once

#include "quor/core/handle/Union.h"

namespace quor {

/// The value if it matches the type, else the value converted by one of the type's classes, else the Error
/// "Unable to coerce value '{}' to type '{}'.". A Type object with a `__tryFrom__` of its own converts by that alone.
Result<Any> coerce(Any const& value, Type const& type);

}  // namespace quor
