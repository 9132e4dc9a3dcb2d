#pragma once

#include <initializer_list>

#include "quor/core/handle/Any.h"
#include "quor/core/handle/arguments.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// A snapshot of an object's own watchers, and of the instances whose items a container holds: taken with the change,
/// under the object's lock, and notified after it. It keeps the object, which a watcher may let go of.
///
/// The cached lazy values that are computed from the object or the instances are outdated before anybody is told, so
/// that nobody reads an old result.
class watchers_notifier {
public:
    watchers_notifier() = default;

    /// The caller holds the object's lock. Without memory for the copy, the snapshot is empty.
    explicit watchers_notifier(object_value const* object) noexcept : object_(Any::share(object)) {
        if (object->has_listeners()) copy_listeners();
    }

    /// Takes the lock itself.
    static watchers_notifier of(object_value const& object) noexcept;

    /// False when there is nobody to tell, so that no payload need be built.
    explicit operator bool() const noexcept { return !watchers_.empty() || !owners_.empty(); }

    /// The caller holds no lock.
    void notify_unsafe(Any const& message, Any const& extra) const { notify_together({this}, message, extra); }

    /// The same for objects that have changed at once.
    static void notify_together(std::initializer_list<watchers_notifier const*> changed, Any const& message,
                                Any const& extra);

    /// Tells the watchers of an instance's class, then the owners of a container, then the object's own watchers.
    /// What is computed from the object has been outdated.
    void call_watchers(Any const& message, Any const& extra) const;

private:
    void copy_listeners() noexcept;
    bool reaches_owner(Any const& owner, Any const& message, Any const& extra) const;

    Any object_;
    value_vector owners_;
    value_vector watchers_;
};

/// Calls a watcher with as many of the leading arguments as it has parameters, and drops the result.
void call_watcher(Any const& watcher, argument_span arguments);

}  // namespace quor::internal
