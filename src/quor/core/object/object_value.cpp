#include "quor/core/object/object_value.h"

#include <cstdlib>
#include <vector>

#include "quor/builtins/lazy/outdating.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/dynamic_members.h"
#include "quor/core/support/allocator_hints.h"

namespace quor::internal {
namespace {

/// Releases nest this deep on the stack. Deeper ones wait for the outermost, so a chain of any length can go.
constexpr int kMaxReleaseDepth = 48;

/// About as many objects as fit the processor's second cache.
constexpr unsigned kReleaseBatch = 1024;

struct release_state {
    int depth = 0;
    unsigned count = 0;  // Of the objects that the outermost release has taken with it.
    std::vector<object_value*>* postponed = nullptr;
};

constinit thread_local release_state t_release;

bool try_postpone(release_state& state, object_value* object) noexcept try {
    state.postponed->push_back(object);
    return true;
} catch (std::bad_alloc const&) {
    return false;
}

}  // namespace

void object_value::discard_members() noexcept {
    try {
        // Weak references to this object now give nothing, so the values computed through them are outdated.
        outdate_dependents(*this);
    } catch (...) {
        // Out of memory. A release cannot fail, so the watchers go untold.
    }
    delete members_;
}

void object_value::release_last() noexcept {
    // Without members these start no chain: a string holds at most its other forms, or the one that it is a slice of.
    constexpr kind_set kShallowKinds{object_kind::integer, object_kind::float_, object_kind::string};
    if (!members_ && kShallowKinds.contains(kind_)) return destroy();
    release_chain();
}

[[gnu::noinline]] void object_value::release_chain() noexcept {
    release_state& state = t_release;
    if (state.depth > 0) {
        if (state.depth >= kMaxReleaseDepth && try_postpone(state, this)) return;
        if (++state.count % kReleaseBatch == 0) merge_freed_blocks();
        ++state.depth;
        on_release_last_strong();
        --state.depth;
        return;
    }

    std::vector<object_value*> postponed;
    state = {.depth = 1, .postponed = &postponed};
    on_release_last_strong();
    while (!postponed.empty()) {
        object_value* const next = postponed.back();
        postponed.pop_back();
        next->on_release_last_strong();
    }
    state = {};
}

void object_value::on_release_last_strong() noexcept { destroy(); }

void object_value::announce_and_destroy(void (*last_words)(Any const&) noexcept) noexcept {
    retain();
    try {
        notify(MessageId::DESTROYING, Any());
    } catch (...) {
        // Out of memory. A release cannot fail, so the watchers go untold.
    }
    if (last_words) last_words(*borrowed<Any>(this));
    if (counts_.drop_strong()) destroy();
}

void object_value::revive_and_destroy(void (*last_words)(Any const&) noexcept) noexcept {
    retain();
    last_words(*borrowed<Any>(this));
    if (counts_.drop_strong()) destroy();
}

void object_value::destroy() noexcept {
    void* const block = this;
    reference_counts& counts = counts_;
    this->~object_value();
    if (counts.drop_weak()) std::free(block);
}

void* allocate_object(size_t size) {
    void* const block = size > PTRDIFF_MAX ? nullptr : std::malloc(size);
    if (!block) throw std::bad_alloc();
    return block;
}

void free_object(void* block) noexcept { std::free(block); }

weak_hold::weak_hold(object_value* object) noexcept : object_(object), counts_(object ? &object->counts_ : nullptr) {
    if (counts_) counts_->add_weak();
}

weak_hold::weak_hold(weak_hold const& other) noexcept : object_(other.object_), counts_(other.counts_) {
    if (counts_) counts_->add_weak();
}

weak_hold& weak_hold::operator=(weak_hold other) noexcept {
    std::swap(object_, other.object_);
    std::swap(counts_, other.counts_);
    return *this;
}

weak_hold::~weak_hold() {
    if (counts_ && counts_->drop_weak()) std::free(static_cast<void*>(object_));
}

Any weak_hold::resolve() const noexcept { return counts_ && counts_->try_add_strong() ? Any::adopt(object_) : Any(); }

}  // namespace quor::internal
