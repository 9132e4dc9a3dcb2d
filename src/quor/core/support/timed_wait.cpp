#include "quor/core/support/timed_wait.h"

#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <climits>
#include <ctime>

namespace quor::internal {

static_assert(sizeof(std::atomic<uint32_t>) == sizeof(uint32_t));

void wait_at_most(std::chrono::nanoseconds limit, std::atomic<uint32_t> const& counter, uint32_t seen) noexcept {
    auto const seconds = std::chrono::floor<std::chrono::seconds>(limit);
    timespec const time{.tv_sec = seconds.count(), .tv_nsec = (limit - seconds).count()};
    syscall(SYS_futex, &counter, FUTEX_WAIT_PRIVATE, seen, &time, nullptr, 0);
}

void wake_timed(std::atomic<uint32_t> const& counter) noexcept {
    syscall(SYS_futex, &counter, FUTEX_WAKE_PRIVATE, INT_MAX, nullptr, nullptr, 0);
}

}  // namespace quor::internal
