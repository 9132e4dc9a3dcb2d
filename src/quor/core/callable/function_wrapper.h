#pragma once

#include "quor/core/callable/object_value_callable.h"

namespace quor::internal {

/// A second identity for a callable: it forwards every call, but has its own name, documentation and defaults.
instance_ptr<object_value_callable> create_function_wrapper(object_value_callable const* wrapped);

}  // namespace quor::internal
