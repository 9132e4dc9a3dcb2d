#pragma once

#include <atomic>

#include "quor/core/support/single_threaded.h"

namespace quor::internal {

/// A one-byte lock for a few loads and stores. It is not re-entrant, so while holding it never run script
/// code, release a last reference, make an Error or ask for a class or a Type.
class spin_lock {
public:
    void lock() noexcept {
        if (is_single_threaded()) [[likely]]
            return held_.store(true, std::memory_order_relaxed);
        if (held_.exchange(true, std::memory_order_acquire)) lock_contended();
    }
    void unlock() noexcept { held_.store(false, std::memory_order_release); }

private:
    void lock_contended() noexcept;

    std::atomic<bool> held_{false};
};

/// Holds a spin lock for a scope.
class [[nodiscard]] spin_guard {
public:
    explicit spin_guard(spin_lock& lock) noexcept : lock_(lock) { lock_.lock(); }
    spin_guard(spin_guard const&) = delete;
    ~spin_guard() { lock_.unlock(); }

private:
    spin_lock& lock_;
};

/// Holds two spin locks for a scope, taken in ascending order of address. They may be the same lock.
class [[nodiscard]] spin_guard_pair {
public:
    spin_guard_pair(spin_lock& a, spin_lock& b) noexcept;
    spin_guard_pair(spin_guard_pair const&) = delete;
    ~spin_guard_pair();

private:
    spin_lock& first_;
    spin_lock& second_;
};

}  // namespace quor::internal
