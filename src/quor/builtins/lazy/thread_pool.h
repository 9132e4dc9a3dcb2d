#pragma once

#include <pthread.h>
#include <signal.h>

#include <atomic>
#include <condition_variable>
#include <list>
#include <mutex>
#include <vector>

#include "quor/core/callable/I_Callable.h"

namespace quor::internal {

/// The threads on which lazy values are evaluated asynchronously. They start with the first task.
class thread_pool {
public:
    explicit thread_pool(int worker_count) noexcept : worker_count_(worker_count) {}
    ~thread_pool() { stop(); }

    /// The runtime's pool of 24 workers. It is never destroyed, so a host may exit without stopping it.
    /// A forked process starts with a new one: it has none of the threads, and the queued tasks are its parent's.
    static thread_pool* instance();

    /// True on a worker whose pool is being stopped. Whatever may wait there for long asks this from time to time.
    static bool is_stopping() noexcept;

    /// Queues a callable that takes no arguments. Its result is dropped, and so is a task for a stopped pool.
    /// While it runs, the worker blocks the same signals as the caller does, and so do the processes that it starts.
    void add_task(I_Callable_Generic task);

    /// Drops the queued tasks and waits for the running ones. A task may call it too.
    void stop() noexcept;

private:
    struct queued_task {
        I_Callable_Generic function;
        sigset_t blocked_signals;
    };

    void start_workers();
    void work();

    int const worker_count_;
    std::mutex mutex_;
    std::condition_variable condition_;
    std::atomic<bool> stopped_ = false;  // Set under the mutex.
    std::list<queued_task> tasks_;       // Unlike a deque, it takes no memory while it is empty.
    std::vector<pthread_t> workers_;
};

}  // namespace quor::internal
