#pragma once

#include "quor/core/handle/fwd.h"

namespace quor::internal {

/// Defines the classes of module `quor` that name no parent module themselves, and adds them to it.
void add_core_classes(Module const& module);

}  // namespace quor::internal
