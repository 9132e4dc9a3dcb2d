#pragma once

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <type_traits>
#include <utility>
#include <vector>

namespace qmx {

/// Functions waiting for a worker, oldest first. Safe from any thread.
class ThreadSafeFunctionQueue {
public:
    using Function = std::function<void()>;

    /// Always true.
    bool push(Function function);
    /// Takes the oldest function; false when there is none.
    bool pop(Function& function);

private:
    std::mutex mMutex;
    std::deque<Function> mFunctions;
};

/// Worker threads that run tasks in the order in which they were pushed.
///
/// Any thread may push, and any but the pool's own may resize or destroy it. A task that waits for another task of its
/// pool must run what `pop` gives meanwhile, or all workers may end up waiting. A task that a worker has taken is
/// always finished. Tasks still queued when the pool is destroyed are not run: their futures throw `std::future_error`.
///
/// A forked process has none of the threads: all that it may do with its parent's pool is destroy it.
class ThreadPool {
public:
    explicit ThreadPool(unsigned count);
    ThreadPool(ThreadPool const&) = delete;
    ThreadPool& operator=(ThreadPool const&) = delete;
    ~ThreadPool();

    /// Starts or stops workers until there are `count`, but at least one; waits for those it stops.
    /// Throws `std::system_error` when a thread cannot be started.
    void Resize(std::size_t count);

    /// Queues the call, with copies of the arguments. The future gives its result or its exception.
    template <class Function, class... Args>
    auto push(Function&& function, Args&&... args) {
        using Result = std::invoke_result_t<std::decay_t<Function>, std::decay_t<Args>...>;
        auto task = std::make_shared<std::packaged_task<Result()>>(
            [call = std::bind_front(std::forward<Function>(function),
                                    std::forward<Args>(args)...)]() mutable -> Result { return std::move(call)(); });
        Enqueue([task] { (*task)(); });
        return task->get_future();  // Not before: giving up a task that has a future takes memory.
    }

    /// Takes the oldest task away from the workers; empty when none is queued.
    ThreadSafeFunctionQueue::Function pop();

private:
    void Enqueue(ThreadSafeFunctionQueue::Function task);
    void ActivateThread(std::size_t index);
    void StopWorkersFrom(std::size_t index);
    void Work(std::size_t index);
    /// Empty when the worker is to stop.
    ThreadSafeFunctionQueue::Function AwaitTask(std::size_t index);

    struct State {
        std::mutex resizeMutex;  ///< Guards `workers`; never taken by a worker's loop.
        std::vector<std::thread> workers;

        std::mutex mutex;  ///< Guards `workerLimit` and orders pushes with the workers' waits.
        std::condition_variable changed;
        std::size_t workerLimit = 0;  ///< Workers from this index on are to stop.
        ThreadSafeFunctionQueue queue;
    };

    unsigned const mForkCount;  ///< Identifies the process that has the threads.
    std::unique_ptr<State> mState = std::make_unique<State>();
};

/// The pool for the foundation's parallel work. The host makes and owns it; it may stay null, and in a forked process
/// it is null again.
extern ThreadPool* gpThreadPool;

namespace details {

/// `gpThreadPool`; throws `xInternalError` when there is none.
ThreadPool& RequireThreadPool();

using ChunkWork = std::function<void(std::size_t offset, std::size_t length)>;

/// Runs `work` for each chunk of a range and waits for all of them; once `isDone` is true, no further chunk starts. The
/// workers of `gpThreadPool` that are free help the calling thread, which never waits for a busy one. A calling thread
/// that is a worker itself gets no help.
void ForEachChunk(std::size_t size, std::size_t chunkSize, ChunkWork const& work,
                  std::function<bool()> const& isDone = nullptr);

/// `memcpy` and `memset` in chunks of 10,000,000 bytes on `gpThreadPool`. They return when all is done.
void memcpy_mt(void* target, void const* source, std::size_t size);
void memset_mt(void* target, int value, std::size_t size);

}  // namespace details

/// Pushes the call to `gpThreadPool`; throws `xInternalError` when there is none.
template <class Function, class... Args>
auto kasync(Function&& function, Args&&... args) {
    return details::RequireThreadPool().push(std::forward<Function>(function), std::forward<Args>(args)...);
}

}  // namespace qmx
