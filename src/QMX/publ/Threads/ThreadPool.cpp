#include "QMX/publ/Threads/ThreadPool.h"

#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <ranges>
#include <system_error>
#include <tuple>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Threads/ThreadInit.h"

namespace qmx {
namespace {

constexpr std::size_t kMemoryChunkSize = 10'000'000;

thread_local bool tIsWorker = false;

/// The number of forks between the first process and this one.
unsigned gForkCount = 0;

/// Ranges with chunks in the pool's queue. Their number is limited, because all workers may be busy for long while
/// other threads go through one range after the other.
std::atomic<int> gQueuedRanges = 0;
constexpr int kMaxQueuedRanges = 100;

void StartWithoutPool() {
    gpThreadPool = nullptr;
    tIsWorker = false;
    gQueuedRanges = 0;
    ++gForkCount;
}

void WatchForks() {
    [[maybe_unused]] static bool const isWatching = [] {
        int const failure = ::pthread_atfork(nullptr, nullptr, StartWithoutPool);
        if (failure != 0) throw std::system_error(failure, std::generic_category());
        return true;
    }();
}

}  // namespace

ThreadPool* gpThreadPool = nullptr;

bool ThreadSafeFunctionQueue::push(Function function) {
    std::lock_guard const lock(mMutex);
    mFunctions.push_back(std::move(function));
    return true;
}

bool ThreadSafeFunctionQueue::pop(Function& function) {
    std::lock_guard const lock(mMutex);
    if (mFunctions.empty()) return false;
    function = std::move(mFunctions.front());
    mFunctions.pop_front();
    return true;
}

ThreadPool::ThreadPool(unsigned count) : mForkCount(gForkCount) {
    WatchForks();
    try {
        Resize(count);
    } catch (...) {
        StopWorkersFrom(0);
        throw;
    }
}

ThreadPool::~ThreadPool() {
    if (mForkCount == gForkCount)
        StopWorkersFrom(0);
    else
        std::ignore = mState.release();  // This process lacks the threads: joining them would never end.
}

void ThreadPool::Resize(std::size_t count) {
    count = std::max<std::size_t>(count, 1);
    std::lock_guard const resizing(mState->resizeMutex);
    StopWorkersFrom(count);
    while (mState->workers.size() < count) ActivateThread(mState->workers.size());
}

ThreadSafeFunctionQueue::Function ThreadPool::pop() {
    ThreadSafeFunctionQueue::Function task;
    mState->queue.pop(task);
    return task;
}

void ThreadPool::Enqueue(ThreadSafeFunctionQueue::Function task) {
    std::lock_guard const lock(mState->mutex);
    mState->queue.push(std::move(task));
    mState->changed.notify_one();
}

void ThreadPool::ActivateThread(std::size_t index) {
    try {
        mState->workers.emplace_back(&ThreadPool::Work, this, index);
    } catch (std::system_error const& error) {
        throw std::system_error(error.code(), "thread constructor failed");
    }
}

void ThreadPool::StopWorkersFrom(std::size_t index) {
    {
        std::lock_guard const lock(mState->mutex);
        mState->workerLimit = index;
        mState->changed.notify_all();
    }
    for (; mState->workers.size() > index; mState->workers.pop_back()) mState->workers.back().join();
}

void ThreadPool::Work(std::size_t index) {
    tIsWorker = true;
    StThreadInit const engineThread;
    while (auto const task = AwaitTask(index)) {
        if (pKestrimorThread_Synch_GTLS_Vars) pKestrimorThread_Synch_GTLS_Vars();
        task();
    }
}

ThreadSafeFunctionQueue::Function ThreadPool::AwaitTask(std::size_t index) {
    ThreadSafeFunctionQueue::Function task;
    std::unique_lock lock(mState->mutex);
    mState->changed.wait(lock, [&] { return index >= mState->workerLimit || mState->queue.pop(task); });
    return task;
}

ThreadPool& details::RequireThreadPool() {
    if (!gpThreadPool) {
        ThrowInternalError(kErrInternal, __FILE__, __func__, __LINE__,
                           "You must call KestrimorInit/KestrimorInitC before.");
    }
    return *gpThreadPool;
}

void details::ForEachChunk(std::size_t size, std::size_t chunkSize, ChunkWork const& work,
                           std::function<bool()> const& isDone) {
    auto const run = [&](std::size_t offset, std::size_t length) {
        if (!isDone || !isDone()) work(offset, length);
    };

    // No chunk may still be running when the caller gets its buffers back, even with an exception.
    struct Chunks : std::vector<std::shared_future<void>> {
        ~Chunks() {
            for (auto const& chunk : *this) chunk.wait();
        }
    } chunks;

    std::size_t offset = 0;
    try {
        if (gpThreadPool && !tIsWorker && gQueuedRanges < kMaxQueuedRanges) {
            // Whoever first waits for a deferred chunk runs it. A worker that comes late finds the chunk done.
            chunks.reserve(size / chunkSize + 1);
            for (; offset < size; offset += chunkSize)
                chunks.push_back(std::async(std::launch::deferred, run, offset, std::min(chunkSize, size - offset)));
            ++gQueuedRanges;
            std::shared_ptr<void> const queued(nullptr, [](void*) { --gQueuedRanges; });
            for (auto const& chunk : chunks | std::views::reverse) kasync([chunk, queued] { chunk.wait(); });
        }
    } catch (std::bad_alloc const&) {
        // Callers have begun to change their set, so this thread does alone what it cannot share out.
    }
    for (auto const& chunk : chunks) chunk.get();
    for (; offset < size; offset += chunkSize) run(offset, std::min(chunkSize, size - offset));
}

void details::memcpy_mt(void* target, void const* source, std::size_t size) {
    RequireThreadPool();
    ForEachChunk(size, kMemoryChunkSize, [=](std::size_t offset, std::size_t length) {
        std::memcpy(static_cast<char*>(target) + offset, static_cast<char const*>(source) + offset, length);
    });
}

void details::memset_mt(void* target, int value, std::size_t size) {
    RequireThreadPool();
    ForEachChunk(size, kMemoryChunkSize, [=](std::size_t offset, std::size_t length) {
        std::memset(static_cast<char*>(target) + offset, value, length);
    });
}

}  // namespace qmx
