#pragma once

#include <cstdint>
#include <span>

#include "quor/core/handle/Any.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/watchers_notifier.h"
#include "quor/core/support/indexes.h"

namespace quor::internal {

/// What lists, tuples, maps and sets share: their watchers hear of their last release, and may revive them.
///
/// A container may hold the items of an instance. That owner hears of each change first, as if it were its own.
class object_value_container : public object_value {
public:
    /// The instance counts as an owner for as long as it keeps its items here.
    void add_owner(object_value_instance& instance) noexcept;

    /// Whoever owned it lately and is alive. The caller holds the lock, and releases them without it.
    void append_owners_unsafe(value_vector& owners) const;

protected:
    using object_value::object_value;

    /// Runs `exchange` under the locks of both containers, then sends RESET to the watchers of each.
    template <class Exchange>
    void swap_with(object_value_container& other, Exchange const& exchange) {
        if (this == &other) return;
        watchers_notifier ours, theirs;
        {
            spin_guard_pair const guard(lock(), other.lock());
            exchange();
            ours = watchers_notifier(this);
            theirs = watchers_notifier(&other);
        }
        watchers_notifier::notify_together({&ours, &theirs}, MessageId::RESET, Any());
    }

private:
    void on_release_last_strong() noexcept final { has_watchers() ? announce_and_destroy() : destroy(); }

    weak_hold owner_;  // The latest.
};

/// One change of a container. It holds the container's lock from its construction until `announce`, which tells the
/// watchers that were there at the time. Declare whatever takes removed items before it: they are then released
/// after the watchers have been told, with no lock held.
class [[nodiscard]] container_change {
public:
    explicit container_change(object_value const& container) noexcept : container_(container) { relock(); }
    container_change(container_change const&) = delete;
    /// Inline even where an exception passes: a call would keep the object out of the registers.
    [[gnu::always_inline]] ~container_change() {
        if (locked_) unlock();
    }

    void unlock() noexcept {
        locked_ = false;
        container_.lock().unlock();
    }
    void relock() noexcept {
        container_.lock().lock();
        locked_ = true;
    }
    /// Locks again after an exception, unless the lock is still held.
    void hold() noexcept {
        if (!locked_) relock();
    }

    void announce(MessageId message, Any const& payload = {}) {
        announce_with(message, [&] { return payload; });
    }

    /// `make_payload` runs unlocked, and only when there are watchers.
    template <class MakePayload>
    void announce_with(MessageId message, MakePayload const& make_payload) {
        if (!container_.has_listeners()) return unlock();
        locked_ = false;
        unlock_and_tell(container_, message, make_payload);
    }

    /// Unlocks and gives the Error "Index out of range: {}.".
    Any refuse_index(int64_t index);

private:
    /// Apart, so that a change that nobody hears of stays short.
    template <class MakePayload>
    [[gnu::noinline]] static void unlock_and_tell(object_value const& container, MessageId message,
                                                  MakePayload const& make_payload) {
        watchers_notifier const watchers(&container);
        container.lock().unlock();
        Any payload;
        try {
            if (watchers) payload = make_payload();
        } catch (std::bad_alloc const&) {
            // The change has happened, so the watchers hear of it even without its details.
        }
        watchers.notify_unsafe(message, payload);
    }

    object_value const& container_;
    bool locked_ = false;
};

/// The items from `start` up to `end`, both clamped.
value_vector slice_of(argument_span items, int64_t start, int64_t end);

/// The item loaded, if it is external; else itself.
Any loaded(Any item);

/// Replaces each item by its deep clone. Returns the Error that stops it, or an empty handle. `refusal` is the message
/// for an item that cannot be cloned. A container that holds itself, or lies too deep, is an Error too.
Any deep_clone_items(object_value const& container, std::span<Any> items, char const* refusal);

}  // namespace quor::internal
