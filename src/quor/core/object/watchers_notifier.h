#pragma once

#include "quor/core/handle/Any.h"
#include "quor/core/handle/arguments.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// A snapshot of an object's own watchers, and of the instances whose items a container holds: taken with the change,
/// under the object's lock, and notified after it.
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
    void notify_unsafe(Any const& message, Any const& extra) const;

private:
    void copy_listeners_of(object_value const& object) noexcept;

    object_value const* object_ = nullptr;
    value_vector owners_;
    value_vector watchers_;
};

/// Calls a watcher with as many of the leading arguments as it has parameters, and drops the result.
void call_watcher(Any const& watcher, argument_span arguments);

}  // namespace quor::internal
