#pragma once

#include <mutex>

#include "quor/core/handle/Any.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// One change: outdates the CACHED values that are computed from what has changed, also by way of others, and then
/// tells their watchers.
///
/// While it does the first, other changes wait. So a thread never misses its own finished change, whoever else outdates
/// the same values.
class [[nodiscard]] outdating {
public:
    void add(Any value);
    void add_dependents(object_value const& source) noexcept;

    /// Call it once, after all have been added. The caller holds no lock.
    void finish();

private:
    void take_turn();

    value_vector values_;  // Released without the turn.
    std::unique_lock<std::mutex> turn_;
};

/// Outdates what is computed from an object whose watchers have nothing to hear. The caller holds no lock.
void outdate_dependents(object_value const& source);

}  // namespace quor::internal
