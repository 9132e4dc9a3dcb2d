#include "quor/builtins/lazy/outdating.h"

#include <pthread.h>

#include <vector>

#include "quor/builtins/lazy/object_value_computed.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/watchers_notifier.h"

namespace quor::internal {

namespace {

constinit std::mutex g_mutex;

// If another thread held the mutex during a fork, the new process would wait for it for ever. Set on loading, as
// another thread may just be making its first change at a fork.
[[maybe_unused]] int const failure =
    pthread_atfork([] { g_mutex.lock(); }, [] { g_mutex.unlock(); }, [] { g_mutex.unlock(); });

}  // namespace

void outdating::take_turn() {
    if (!turn_) turn_ = std::unique_lock(g_mutex);
}

void outdating::add(Any value) {
    take_turn();
    values_.push_back(std::move(value));
}

void outdating::add_dependents(object_value const& source) noexcept {
    if (!source.has_dependents()) return;
    take_turn();
    source.take_dependents(values_);
}

void outdating::finish() {
    if (!turn_) return;
    value_vector results;
    std::vector<watchers_notifier> watched;
    for (size_t i = 0; i < values_.size(); ++i) {
        auto& value = values_[i].object<object_value_computed>();
        if (value.outdate(results, watched)) value.take_dependents(values_);
    }
    turn_.unlock();
    for (Any& result : results) result = Any();
    for (watchers_notifier const& watchers : watched) watchers.call_watchers(MessageId::RESET, Any());
}

void outdate_dependents(object_value const& source) {
    outdating outdated;
    outdated.add_dependents(source);
    outdated.finish();
}

}  // namespace quor::internal
