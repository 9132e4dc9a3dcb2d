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

/// That a cached lazy value is computed from an object. The value owns it, and destroys it before anything else.
class dependency : private ring_link {
public:
    explicit dependency(object_value& dependent) noexcept : dependent_(&dependent) {}
    ~dependency() { leave(); }

    /// Puts it last among the dependents of the object that it is on from now.
    void join(dependents& group) noexcept;

private:
    friend class dependents;

    void leave() noexcept;

    weak_hold const dependent_;  // Counted, as a release by the sole owner expects that nothing else leads there.
    dependents_ptr group_;
};

/// The cached lazy values that have been computed from one object since it last changed, in that order. The object and
/// the dependencies on it share this, as any of them may go first.
class dependents {
public:
    static dependents_ptr create() { return dependents_ptr(new dependents); }
    dependents_ptr share() noexcept;

    /// Whether there is a dependency on the object, be its value up to date or not.
    bool is_shared() const noexcept { return !counts_.is_sole_owner(); }

    /// Moves the values that live to the end of `values`. One that this very thread is computing stays here as well.
    /// Without memory, every CACHED value is outdated instead.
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
