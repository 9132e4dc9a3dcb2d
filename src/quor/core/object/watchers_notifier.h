#pragma once

#include <vector>

#include "quor/core/handle/Any.h"
#include "quor/core/handle/arguments.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// A snapshot of an object's own watchers, and of the instances whose items a container holds: taken with the change,
/// under the object's lock, and notified after it.
///
/// A weak reference among the watchers leads to a cached lazy value that is computed from the object. Those values are
/// outdated before anybody is told, so that nobody reads an old result.
class watchers_notifier {
public:
    watchers_notifier() = default;

    /// The caller holds the object's lock. Without memory for the copy, the snapshot is empty.
    explicit watchers_notifier(object_value const* object) noexcept {
        if (object->has_listeners()) copy_listeners_of(*object);
    }

    /// False when there is nobody to tell, so that no payload need be built.
    explicit operator bool() const noexcept { return !watchers_.empty() || !owners_.empty(); }

    /// The caller holds no lock.
    void notify_unsafe(Any const& message, Any const& extra) const {
        outdate_dependents(message);
        call_watchers(message, extra);
    }

    // The two halves of that.
    void outdate_dependents(Any const& message) const;
    void call_watchers(Any const& message, Any const& extra) const;

    /// Appends the cached values that still live.
    void collect_dependents(std::vector<Any>& values) const;

private:
    void copy_listeners_of(object_value const& object) noexcept;

    object_value const* object_ = nullptr;
    value_vector owners_;
    value_vector watchers_;
};

/// Calls a watcher with as many of the leading arguments as it has parameters, and drops the result.
void call_watcher(Any const& watcher, argument_span arguments);

}  // namespace quor::internal
