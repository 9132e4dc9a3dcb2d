#pragma once

#include "quor/core/boxed/Boxed.h"

namespace quor::internal {

/// Extends the class of a native type with the protocols that its description calls for, each bound to the operations
/// of the box. A failure is thrown.
void add_boxed_interfaces(Class_Generic const& cls, boxed_class_description const& type);

}  // namespace quor::internal
