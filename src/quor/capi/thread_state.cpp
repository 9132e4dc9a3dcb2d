#include "quor/capi/thread_state.h"

#include <array>
#include <utility>

namespace quor::capi {
namespace {

constexpr size_t kKeptLazyResults = 64;

/// It has no destructor, so reading it needs no set-up, and it stays usable while the thread ends.
struct thread_state {
    internal::object_value* last_error = nullptr;
    internal::object_value* bound_texts = nullptr;
    std::array<internal::object_value*, kKeptLazyResults> lazy_results{};
    size_t lazy_result_count = 0;
};

constinit thread_local thread_state t_state;

Any exchange(internal::object_value*& place, Any value) noexcept {
    return Any::adopt(std::exchange(place, value.detach()));
}

struct release_at_thread_exit {
    // The Error goes last: a host's deleter may store one.
    ~release_at_thread_exit() {
        for (auto*& result : t_state.lazy_results) exchange(result, {});
        exchange(t_state.bound_texts, {});
        exchange(t_state.last_error, {});
    }
};

Any hold(internal::object_value*& place, Any value) noexcept {
    if (value) {
        [[maybe_unused]] thread_local release_at_thread_exit release;
    }
    return exchange(place, std::move(value));
}

}  // namespace

internal::object_value* last_error() noexcept { return t_state.last_error; }

Any exchange_last_error(Any error) noexcept { return hold(t_state.last_error, std::move(error)); }

void keep_bound_texts(Any owners) noexcept { hold(t_state.bound_texts, std::move(owners)); }

void keep_lazy_result(Any result) noexcept {
    hold(t_state.lazy_results[t_state.lazy_result_count++ % kKeptLazyResults], std::move(result));
}

}  // namespace quor::capi
