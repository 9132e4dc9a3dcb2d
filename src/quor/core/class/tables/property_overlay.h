#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "quor/core/class/tables/class_members.h"

namespace quor::internal {

/// The properties added to a class or replaced in it one at a time, which hide those of its snapshot.
/// Any thread may read it; writers hold a `definition_guard`.
class property_overlay {
public:
    struct entry {
        class_member<Property> member;
        property_accessors accessors;
    };
    using table = member_table<meta_property_untyped, entry>;

    /// False for most absent names, without taking the lock.
    bool may_contain(meta_property_untyped name) const noexcept {
        return filter_.load(std::memory_order_acquire) & bit_of(name);
    }
    bool empty() const noexcept { return filter_.load(std::memory_order_acquire) == 0; }

    std::optional<entry> find(meta_property_untyped name) const noexcept;
    void assign(meta_property_untyped name, entry added);

    /// Makes room for that many more entries.
    void reserve(size_t count);

    table copy() const;

    /// Returns the previous entries.
    table exchange(table entries) noexcept;

private:
    static uint64_t bit_of(meta_property_untyped name) noexcept { return uint64_t{1} << name.hash() % 64; }

    std::atomic<uint64_t> filter_{0};
    mutable spin_lock lock_;
    table entries_;
};

}  // namespace quor::internal
