#include "quor/core/class/tables/property_overlay.h"

#include <utility>

#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

constinit immortal<property_overlay::table> g_none;

}  // namespace

property_overlay::property_overlay() noexcept : settled_(*g_none) {}

std::optional<property_overlay::entry> property_overlay::find(meta_property_untyped name) const noexcept {
    if (filter_.load(std::memory_order_acquire) & bit_of(name)) {
        spin_guard const guard(lock_);
        if (entry const* found = entries_.find(name)) return *found;
    }
    entry const* const found = settled_.get().find(name);
    return found ? std::optional(*found) : std::nullopt;
}

void property_overlay::assign(meta_property_untyped name, entry added) {
    spin_guard const guard(lock_);
    if (entry* present = entries_.find(name)) {
        std::swap(*present, added);
    } else {
        entries_.insert(name, added);
    }
    filter_.fetch_or(bit_of(name), std::memory_order_release);
}

void property_overlay::reserve(size_t count) {
    spin_guard const guard(lock_);
    entries_.reserve(entries_.size() + count);
}

void property_overlay::settle() {
    spin_guard const guard(lock_);
    if (entries_.empty()) return;
    if (settled_.get().empty()) {
        settled_.publish(std::move(entries_));
    } else {
        settled_.publish(merged());
    }
    entries_ = {};
    filter_.store(0, std::memory_order_release);

    for (auto const& [name, settled] : settled_.get()) {
        settled.member.value.get()->make_static();
        for (accessor_role const role : {kGetter, kSetter}) stop_counting(settled.accessors[role].function);
    }
}

property_overlay::table property_overlay::copy() const {
    if (filter_.load(std::memory_order_acquire) == 0) return settled_.get();
    spin_guard const guard(lock_);
    return merged();
}

property_overlay::table property_overlay::merged() const {
    table all = settled_.get();
    for (auto const& [name, added] : entries_) all.assign(name, added);
    return all;
}

void property_overlay::replace(table&& entries) noexcept {
    uint64_t filter = 0;
    for (auto const& [name, added] : entries) filter |= bit_of(name);

    spin_guard const guard(lock_);
    filter_.store(UINT64_MAX, std::memory_order_release);  // From here on, readers wait for the lock.
    moves_.fetch_add(1, std::memory_order_release);
    settled_.revert_to(*g_none);
    std::swap(entries_, entries);
    filter_.store(filter, std::memory_order_release);
}

}  // namespace quor::internal
