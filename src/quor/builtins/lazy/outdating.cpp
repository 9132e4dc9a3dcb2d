#include "quor/builtins/lazy/outdating.h"

#include <pthread.h>

#include <vector>

#include "quor/builtins/lazy/object_value_computed.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/object/watchers_notifier.h"

namespace quor::internal {

void outdating::take_turn() {
    static constinit std::mutex mutex;
    // If another thread held the mutex during a fork, the new process would wait for it for ever.
    [[maybe_unused]] static int const failure =
        pthread_atfork([] { mutex.lock(); }, [] { mutex.unlock(); }, [] { mutex.unlock(); });
    if (!turn_) turn_ = std::unique_lock(mutex);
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
