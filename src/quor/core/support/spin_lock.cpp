#include "quor/core/support/spin_lock.h"

#include <functional>
#include <thread>

namespace quor::internal {
namespace {

constexpr int kTurnsBeforeYielding = 32;

void pause_processor() noexcept {
#if defined(__x86_64__)
    __builtin_ia32_pause();
#elif defined(__aarch64__)
    asm volatile("yield");
#endif
}

}  // namespace

void spin_lock::lock_contended() noexcept {
    int turns = 0;
    while (held_.load(std::memory_order_relaxed) || held_.exchange(true, std::memory_order_acquire)) {
        if (turns < kTurnsBeforeYielding) {
            ++turns;
            pause_processor();
        } else {
            std::this_thread::yield();
        }
    }
}

spin_guard_pair::spin_guard_pair(spin_lock& a, spin_lock& b) noexcept
    : first_(std::less{}(&a, &b) ? a : b), second_(&first_ == &a ? b : a) {
    first_.lock();
    if (&second_ != &first_) second_.lock();
}

spin_guard_pair::~spin_guard_pair() {
    if (&second_ != &first_) second_.unlock();
    first_.unlock();
}

}  // namespace quor::internal
