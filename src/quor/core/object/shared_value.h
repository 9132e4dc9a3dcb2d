#pragma once

#include <atomic>
#include <cstdint>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// A member that threads read and replace. Its object's lock guards it, but not a value that `make_last` has been
/// called for: threads read that without the lock and without counting references.
class shared_value {
public:
    shared_value() noexcept = default;
    shared_value(shared_value const&) = delete;
    ~shared_value() { (void)Any::adopt(object_in(word_)); }

    Any load(spin_lock& lock) const noexcept {
        uintptr_t const word = word_.load(std::memory_order_acquire);
        if (word == 0 || word & kLasts) return Any::adopt(object_in(word));
        spin_guard const guard(lock);
        return get();
    }

    // The caller holds the lock.

    Any get() const noexcept { return Any::share(object_in(word_.load(std::memory_order_relaxed))); }

    /// Returns whether the former value lasts, so that others may still use it.
    bool swap(Any& value) noexcept {
        uintptr_t const former = word_.load(std::memory_order_relaxed);
        if (object_in(former) == value.get()) return false;
        word_.store(reinterpret_cast<uintptr_t>(value.detach()), std::memory_order_release);
        value = Any::adopt(object_in(former));
        return former & kLasts;
    }

    /// Keeps the present value, if there is one, for the life of the process.
    void make_last() noexcept {
        uintptr_t const word = word_.load(std::memory_order_relaxed);
        if (word == 0) return;
        object_in(word)->make_static();
        word_.store(word | kLasts, std::memory_order_release);
    }

private:
    static constexpr uintptr_t kLasts = 1;  // No object has an odd address.

    static object_value* object_in(uintptr_t word) noexcept { return reinterpret_cast<object_value*>(word & ~kLasts); }

    std::atomic<uintptr_t> word_{0};
};

}  // namespace quor::internal
