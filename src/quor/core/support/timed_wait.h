#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace quor::internal {

/// As `counter.wait(seen)`, but no longer than that. A signal ends the wait too.
void wait_at_most(std::chrono::nanoseconds limit, std::atomic<uint32_t> const& counter, uint32_t seen) noexcept;

/// Wakes the threads in `wait_at_most`, as `counter.notify_all()` does those in `wait`.
void wake_timed(std::atomic<uint32_t> const& counter) noexcept;

}  // namespace quor::internal
