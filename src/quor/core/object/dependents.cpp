#include "quor/core/object/dependents.h"

#include "quor/builtins/lazy/object_value_computed.h"

namespace quor::internal {

void release_dependents::operator()(dependents* group) const noexcept {
    if (group->counts_.drop_strong()) delete group;
}

void dependency::join(dependents& group) noexcept {
    if (group_.get() != &group) {
        leave();
        group_ = group.share();
    }
    spin_guard const guard(group.lock_);
    unlink();
    link_before(group.ring_);
}

void dependency::leave() noexcept {
    if (!group_) return;
    {
        spin_guard const guard(group_->lock_);
        unlink();
    }
    group_.reset();
}

dependents_ptr dependents::share() noexcept {
    counts_.add_strong();
    return dependents_ptr(this);
}

void dependents::take(value_vector& values) noexcept try {
    spin_guard const guard(lock_);
    for (ring_link* link = ring_.next; link != &ring_;) {
        auto& taken = static_cast<dependency&>(*link);
        link = link->next;

        // Makes room before taking a reference: if that failed afterwards, the reference might be the last one, and its
        // release would destroy the value under the lock.
        values.emplace_back();
        values.back() = taken.dependent_.resolve();
        if (!values.back()) {
            values.pop_back();
        } else if (!values.back().object<object_value_computed>().is_computed_by_this_thread()) {
            taken.unlink();
        }
    }
} catch (std::bad_alloc const&) {
    object_value_computed::outdate_all();
}

}  // namespace quor::internal
