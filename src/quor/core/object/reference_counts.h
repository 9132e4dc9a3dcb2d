#pragma once

#include <atomic>
#include <cstdint>

#include "quor/core/support/single_threaded.h"

namespace quor::internal {

/// An object's strong and weak counts, in one word so that a sole owner can release with plain stores.
/// All strong references together hold one weak count; the last weak count frees the memory.
/// A static object is never counted.
class reference_counts {
public:
    constexpr explicit reference_counts(bool is_static) noexcept : word_(kSoleOwner | (is_static ? kStatic : 0)) {}

    bool is_static() const noexcept { return word_.load(std::memory_order_relaxed) & kStatic; }
    void make_static() noexcept { word_.fetch_or(kStatic, std::memory_order_relaxed); }

    /// True when the caller's reference is the only way to reach the object.
    bool is_sole_owner() const noexcept { return word_.load(std::memory_order_acquire) == kSoleOwner; }

    void add_strong() noexcept {
        if (!is_static()) add(kStrong, std::memory_order_relaxed);
    }

    /// Returns true for the last strong reference.
    [[nodiscard]] bool drop_strong() noexcept {
        uint64_t const word = word_.load(std::memory_order_acquire);
        if (word & kStatic) return false;
        if (word == kSoleOwner) {
            word_.store(kWeak, std::memory_order_relaxed);
            return true;
        }
        return (add(-kStrong, std::memory_order_acq_rel) & (kStrongMask | kStatic)) == kStrong;
    }

    /// Drops a strong reference unless it is the last one.
    [[nodiscard]] bool drop_shared() noexcept {
        uint64_t word = word_.load(std::memory_order_relaxed);
        while (!(word & kStatic)) {
            if ((word & kStrongMask) == kStrong) return false;
            if (word_.compare_exchange_weak(word, word - kStrong, std::memory_order_release)) break;
        }
        return true;
    }

    /// Adds a strong reference unless there is none left.
    [[nodiscard]] bool try_add_strong() noexcept {
        uint64_t word = word_.load(std::memory_order_relaxed);
        while (!(word & kStatic)) {
            if (!(word & kStrongMask)) return false;
            if (word_.compare_exchange_weak(word, word + kStrong, std::memory_order_acquire)) break;
        }
        return true;
    }

    bool has_strong() const noexcept { return word_.load(std::memory_order_relaxed) & (kStrongMask | kStatic); }

    void add_weak() noexcept {
        if (!is_static()) add(kWeak, std::memory_order_relaxed);
    }

    /// Returns true when the memory is to be freed.
    [[nodiscard]] bool drop_weak() noexcept {
        uint64_t const word = word_.load(std::memory_order_acquire);
        if (word & kStatic) return false;
        return word == kWeak || add(-kWeak, std::memory_order_acq_rel) == kWeak;
    }

private:
    static constexpr uint64_t kStrong = 1;
    static constexpr uint64_t kWeak = uint64_t{1} << 32;
    static constexpr uint64_t kStatic = uint64_t{1} << 63;
    static constexpr uint64_t kStrongMask = kWeak - 1;
    static constexpr uint64_t kSoleOwner = kStrong | kWeak;

    /// Returns the word as it was.
    [[gnu::always_inline]] uint64_t add(uint64_t amount, std::memory_order order) noexcept {
        if (!is_single_threaded()) [[unlikely]]
            return word_.fetch_add(amount, order);
        uint64_t const word = word_.load(std::memory_order_relaxed);
        word_.store(word + amount, std::memory_order_relaxed);
        return word;
    }

    std::atomic<uint64_t> word_;
};

}  // namespace quor::internal
