#pragma once

#include <mutex>

#include "quor/core/handle/Any.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// What one change does to lazy values: it outdates the CACHED ones that are computed from the changed objects, also
/// through other values, and then tells their watchers.
///
/// Changes take turns at outdating. Otherwise a thread could finish its own change and still read an old result, which
/// another thread's change is about to outdate.
class [[nodiscard]] outdating {
public:
    void add(Any value);
    void add_dependents(object_value const& source) noexcept;

    /// Call it once, after all have been added. The caller holds no lock.
    void finish();

private:
    void take_turn();

    value_vector values_;  // Declared first, so that the turn ends before these are released.
    std::unique_lock<std::mutex> turn_;
};

/// Outdates what is computed from an object whose watchers have nothing to hear. The caller holds no lock.
void outdate_dependents(object_value const& source);

}  // namespace quor::internal
