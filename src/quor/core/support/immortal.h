#pragma once

#include <utility>

namespace quor::internal {

/// Holds a static object that is never destroyed: at exit, pool workers may still run and the host's
/// interpreter may be gone. What it owns stays reachable, so leak checkers are content.
template <class T>
union immortal {
    template <class... Args>
    constexpr explicit immortal(Args&&... args) : value(std::forward<Args>(args)...) {}
    ~immortal() {}

    constexpr T& operator*() noexcept { return value; }
    constexpr T* operator->() noexcept { return &value; }

    T value;
};

}  // namespace quor::internal
