#include "quor/core/support/thread_value.h"

#include <pthread.h>

#include <optional>

namespace quor::internal {
namespace {

constinit thread_local thread_value* t_listed = nullptr;

std::optional<pthread_key_t> create_key(void (*at_thread_exit)(void*)) noexcept {
    pthread_key_t key;
    return pthread_key_create(&key, at_thread_exit) == 0 ? std::optional(key) : std::nullopt;
}

}  // namespace

Any thread_value::exchange(Any value) noexcept {
    if (value && !std::exchange(is_listed_, true)) {
        next_ = std::exchange(t_listed, this);
        // Should either call fail, the values merely outlive their thread.
        static std::optional<pthread_key_t> const key = create_key(release_all);
        if (key) pthread_setspecific(*key, this);
    }
    return Any::adopt(std::exchange(object_, value.detach()));
}

void thread_value::release_all(void*) noexcept {
    while (thread_value* const held = t_listed) {
        t_listed = held->next_;
        held->is_listed_ = false;
        held->exchange({});
    }
}

}  // namespace quor::internal
