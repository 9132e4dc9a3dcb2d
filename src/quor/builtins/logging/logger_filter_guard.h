#pragma once

namespace quor::internal {

/// While one lives, the default logger drops the ERROR and CRITICAL records of this thread, and of no other.
class [[nodiscard]] logger_filter_guard {
public:
    logger_filter_guard() noexcept { ++depth_; }
    logger_filter_guard(logger_filter_guard const&) = delete;
    ~logger_filter_guard() { --depth_; }

    static bool is_active() noexcept { return depth_ > 0; }

private:
    static inline constinit thread_local int depth_ = 0;
};

}  // namespace quor::internal
