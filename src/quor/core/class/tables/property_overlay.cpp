#include "quor/core/class/tables/property_overlay.h"

#include <utility>

namespace quor::internal {

std::optional<property_overlay::entry> property_overlay::find(meta_property_untyped name) const noexcept {
    if (!may_contain(name)) return std::nullopt;
    spin_guard const guard(lock_);
    entry const* found = entries_.find(name);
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

property_overlay::table property_overlay::copy() const {
    if (empty()) return {};
    spin_guard const guard(lock_);
    return entries_;
}

property_overlay::table property_overlay::exchange(table entries) noexcept {
    uint64_t filter = 0;
    for (auto const& [name, added] : entries) filter |= bit_of(name);

    spin_guard const guard(lock_);
    std::swap(entries_, entries);
    filter_.store(filter, std::memory_order_release);
    return entries;
}

}  // namespace quor::internal
