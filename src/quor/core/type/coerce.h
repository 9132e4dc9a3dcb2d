#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// The value if it matches the type, else the value converted to it, else an Error.
Any coerce(Any const& value, Type const& type);

}  // namespace quor
