#pragma once

#include <atomic>
#include <cstdint>
#include <optional>

#include "quor/core/class/tables/class_members.h"
#include "quor/core/class/tables/published.h"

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

    property_overlay() noexcept;

    std::optional<entry> find(meta_property_untyped name) const noexcept;
    void assign(meta_property_untyped name, entry added);

    /// Makes room for that many more entries.
    void reserve(size_t count);

    /// For a class that stays for ever, and has these entries with it: threads then share neither a lock nor counts at
    /// them. Later ones stay under the lock.
    void settle();

    /// What `read` finds, first here and then in the class's snapshot. It reads again if entries have moved between the
    /// two meanwhile.
    template <class Read>
    auto steadily(Read const& read) const {
        for (;;) {
            uint32_t const moves = moves_.load(std::memory_order_acquire);
            auto found = read();
            if (moves_.load(std::memory_order_acquire) == moves) return found;
        }
    }

    table copy() const;
    /// Leaves the former ones in `entries`: their end may run scripts.
    void replace(table&& entries) noexcept;

private:
    static uint64_t bit_of(meta_property_untyped name) noexcept { return uint64_t{1} << name.hash() % 64; }

    /// The caller holds the lock.
    table merged() const;

    published<table> settled_;
    std::atomic<uint64_t> filter_{0};  // Has the bit of each name in `entries_`.
    mutable spin_lock lock_;
    std::atomic<uint32_t> moves_{0};
    table entries_;  // They hide the settled ones.
};

}  // namespace quor::internal
