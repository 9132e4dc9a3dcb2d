#pragma once

#include <memory>

#include "quor/core/handle/fwd.h"
#include "quor/core/object/object_value.h"
#include "quor/core/object/reference_counts.h"
#include "quor/core/support/spin_lock.h"

namespace quor::internal {

class dependents;

struct release_dependents {
    void operator()(dependents* group) const noexcept;
};
using dependents_ptr = std::unique_ptr<dependents, release_dependents>;

/// A place in a ring. Alone, it is its own neighbour.
struct ring_link {
    ring_link() noexcept = default;
    ring_link(ring_link const&) = delete;

    void unlink() noexcept {
        previous->next = next;
        next->previous = previous;
        previous = next = this;
    }
    void link_before(ring_link& other) noexcept {
        previous = other.previous;
        next = &other;
        previous->next = other.previous = this;
    }

    ring_link* previous = this;
    ring_link* next = this;
};

/// Connects a cached lazy value to an object from which it is computed. The value owns this, and destroys it before its
/// other members.
class dependency : private ring_link {
public:
    explicit dependency(object_value& dependent) noexcept : dependent_(&dependent) {}
    ~dependency() { leave(); }

    /// Leaves its former group, and becomes the last in `group`.
    void join(dependents& group) noexcept;

private:
    friend class dependents;

    void leave() noexcept;

    // Counted, although the value owns this: `dependents::take` may resolve it while another thread releases the value.
    weak_hold const dependent_;
    dependents_ptr group_;
};

/// The cached lazy values that have been computed from one object since it last changed, in that order. The object and
/// its dependencies own this together, because any of them may be destroyed first.
class dependents {
public:
    static dependents_ptr create() { return dependents_ptr(new dependents); }
    dependents_ptr share() noexcept;

    /// Whether there is any dependency on the object, even one of an outdated value.
    bool is_shared() const noexcept { return !counts_.is_sole_owner(); }

    /// Moves the values that are still alive to the end of `values`. One that this thread is computing also stays here.
    /// Out of memory, it outdates every CACHED value instead.
    void take(value_vector& values) noexcept;

private:
    friend class dependency;
    friend struct release_dependents;

    dependents() noexcept = default;

    reference_counts counts_{false};
    ring_link ring_;
    spin_lock lock_;  // Guards the ring. Nothing else is locked under it.
};

}  // namespace quor::internal
