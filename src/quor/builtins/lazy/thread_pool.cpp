#include "quor/builtins/lazy/thread_pool.h"

#include <csignal>
#include <new>
#include <system_error>

#include "quor/core/error/Error.h"
#include "quor/core/support/immortal.h"

namespace quor::internal {
namespace {

constexpr int kWorkerCount = 24;

/// Set here because the default follows the process's limits, and nested values need their full depth on workers too.
constexpr size_t kWorkerStackSize = 8 * 1024 * 1024;

constinit thread_local thread_pool const* t_employer = nullptr;

/// All signals but those of a thread's own faults. Idle workers block them, so that they reach the host's threads.
sigset_t signals_of_host() noexcept {
    sigset_t signals;
    sigfillset(&signals);
    for (int const fault : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV, SIGSYS, SIGTRAP}) sigdelset(&signals, fault);
    return signals;
}

/// The old pool is not destroyed: a thread that this process lacks may have held its mutex.
void renew_pool_after_fork() noexcept { new (thread_pool::instance()) thread_pool(kWorkerCount); }

}  // namespace

thread_pool* thread_pool::instance() {
    static immortal<thread_pool> pool(kWorkerCount);
    [[maybe_unused]] static int const failure = pthread_atfork(nullptr, nullptr, renew_pool_after_fork);
    return &*pool;
}

bool thread_pool::is_stopping() noexcept { return t_employer && t_employer->stopped_; }

void thread_pool::add_task(I_Callable_Generic task) {
    sigset_t blocked;
    pthread_sigmask(SIG_BLOCK, nullptr, &blocked);
    {
        std::lock_guard const lock(mutex_);
        if (stopped_) return;
        if (workers_.empty()) start_workers();
        tasks_.push_back({std::move(task), blocked});
    }
    condition_.notify_one();
}

void thread_pool::start_workers() {
    workers_.reserve(worker_count_);
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, kWorkerStackSize);

    // A new thread inherits the signals that its creator blocks.
    sigset_t const blocked = signals_of_host();
    sigset_t previous;
    pthread_sigmask(SIG_BLOCK, &blocked, &previous);
    int failure = 0;
    for (int i = 0; i < worker_count_ && failure == 0; ++i) {
        pthread_t worker;
        auto const run = [](void* pool) -> void* { return static_cast<thread_pool*>(pool)->work(), nullptr; };
        failure = pthread_create(&worker, &attributes, run, this);
        if (failure == 0) workers_.push_back(worker);
    }
    pthread_sigmask(SIG_SETMASK, &previous, nullptr);
    pthread_attr_destroy(&attributes);
    if (failure != 0 && workers_.empty())
        throw Error("Unable to start a thread: {}."_string.arg(std::generic_category().message(failure)));
}

void thread_pool::work() {
    t_employer = this;
    sigset_t const idle = signals_of_host();
    for (;;) {
        pthread_sigmask(SIG_SETMASK, &idle, nullptr);
        std::unique_lock lock(mutex_);
        condition_.wait(lock, [this] { return stopped_ || !tasks_.empty(); });
        if (stopped_) return;
        queued_task const task = std::move(tasks_.front());
        tasks_.pop_front();
        lock.unlock();
        pthread_sigmask(SIG_SETMASK, &task.blocked_signals, nullptr);
        (void)task.function();
    }
}

void thread_pool::stop() noexcept {
    std::unique_lock lock(mutex_);
    stopped_ = true;
    std::vector<pthread_t> const workers = std::move(workers_);
    condition_.notify_all();

    // Each is released after unlocking: its last release may run a deferred function that queues work.
    while (!tasks_.empty()) {
        Any task = std::move(tasks_.front().function);
        tasks_.pop_front();
        lock.unlock();
        task = Any();
        lock.lock();
    }
    lock.unlock();

    for (pthread_t const worker : workers)
        pthread_equal(worker, pthread_self()) ? pthread_detach(worker) : pthread_join(worker, nullptr);
}

}  // namespace quor::internal
