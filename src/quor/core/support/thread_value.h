#pragma once

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// Holds a value for one thread and releases it when that thread ends. Declare it `constinit thread_local`.
///
/// A `thread_local` handle would not do: the C library allocates to register its destructor, and ends the process when
/// it cannot. This stays usable while the thread ends, so the release of one value may store another.
class thread_value {
public:
    constexpr thread_value() noexcept = default;
    thread_value(thread_value const&) = delete;

    /// Borrowed until the next `exchange`; null when nothing is held.
    object_value* object() const noexcept { return object_; }
    Any get() const noexcept { return Any::share(object_); }

    /// Returns the previous value.
    Any exchange(Any value) noexcept;

private:
    static void release_all(void*) noexcept;

    object_value* object_ = nullptr;
    thread_value* next_ = nullptr;  // In the thread's list of those to release.
    bool is_listed_ = false;
};

}  // namespace quor::internal
