#pragma once

#include <span>

#include "quor/core/handle/fwd.h"

namespace quor::internal {

struct core_class {
    native_class& definition;
    /// No class may derive from it once the runtime has started.
    bool finalized = false;
};

/// The classes of module `quor` that name no parent module themselves.
std::span<core_class const> core_classes() noexcept;

/// Defines them and adds them to the module.
void add_core_classes(Module const& module);

}  // namespace quor::internal
