#pragma once

#include <span>

#include "hosts/javascript/proxy.h"

namespace kestrimor::javascript {

struct NamedOperation {
    char const* name;
    Operation operation;
    bool stores_arguments = false;
};

/// What the prelude does with objects of the runtime, under the names that it uses.
std::span<NamedOperation const> prelude_operations() noexcept;

}  // namespace kestrimor::javascript
