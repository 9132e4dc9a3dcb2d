/*
 * Keeps one thread-local record of the last error, the owners of bound texts and a ring of lazy
 * results. Values go in by exchange, so the previous one is either returned or released.
 */
#include "quor/capi/thread_state.h"

#include <array>
#include <utility>

#include "quor/core/support/thread_value.h"

namespace quor::capi {
namespace {

constexpr size_t kKeptLazyResults = 64;

struct thread_state {
    internal::thread_value last_error;
    internal::thread_value bound_texts;
    std::array<internal::thread_value, kKeptLazyResults> lazy_results;
    size_t lazy_result_count = 0;
};

constinit thread_local thread_state t_state;

}  // namespace

internal::object_value* last_error() noexcept { return t_state.last_error.object(); }

Any exchange_last_error(Any error) noexcept { return t_state.last_error.exchange(std::move(error)); }

void keep_bound_texts(Any owners) noexcept { t_state.bound_texts.exchange(std::move(owners)); }

void keep_lazy_result(Any result) noexcept {
    // The counter's remainder picks the slot: the 65th result goes into slot 0, over the first.
    t_state.lazy_results[t_state.lazy_result_count++ % kKeptLazyResults].exchange(std::move(result));
}

}  // namespace quor::capi
