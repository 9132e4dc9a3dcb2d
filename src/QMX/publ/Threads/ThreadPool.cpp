#include "QMX/publ/Threads/ThreadPool.h"

#include <pthread.h>

#include <algorithm>
#include <cstring>
#include <new>
#include <system_error>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Threads/ThreadInit.h"

namespace qmx {
namespace {

constexpr std::size_t kMemoryChunkSize = 10'000'000;

thread_local bool tIsWorker = false;

/// The number of forks between the first process and this one.
unsigned gForkCount = 0;

void StartWithoutPool() {
    gpThreadPool = nullptr;
    tIsWorker = false;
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
    if (mForkCount == gForkCount) {
        StopWorkersFrom(0);
    } else {
        // The threads and the tasks are the parent's. To destroy them here would be to wait for ever.
        new (&mWorkers) std::vector<std::thread>;
        new (&mChanged) std::condition_variable;
        new (&mQueue) ThreadSafeFunctionQueue;
    }
}

void ThreadPool::Resize(std::size_t count) {
    count = std::max<std::size_t>(count, 1);
    std::lock_guard const resizing(mResizeMutex);
    StopWorkersFrom(count);
    while (mWorkers.size() < count) ActivateThread(mWorkers.size());
}

ThreadSafeFunctionQueue::Function ThreadPool::pop() {
    ThreadSafeFunctionQueue::Function task;
    mQueue.pop(task);
    return task;
}

void ThreadPool::Enqueue(ThreadSafeFunctionQueue::Function task) {
    std::lock_guard const lock(mMutex);
    mQueue.push(std::move(task));
    mChanged.notify_one();
}

void ThreadPool::ActivateThread(std::size_t index) {
    try {
        mWorkers.emplace_back(&ThreadPool::Work, this, index);
    } catch (std::system_error const& error) {
        throw std::system_error(error.code(), "thread constructor failed");
    }
}

void ThreadPool::StopWorkersFrom(std::size_t index) {
    {
        std::lock_guard const lock(mMutex);
        mWorkerLimit = index;
        mChanged.notify_all();
    }
    for (; mWorkers.size() > index; mWorkers.pop_back()) mWorkers.back().join();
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
    std::unique_lock lock(mMutex);
    mChanged.wait(lock, [&] { return index >= mWorkerLimit || mQueue.pop(task); });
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
    auto const isWanted = [&] { return !isDone || !isDone(); };
    auto const run = [&](std::size_t offset, std::size_t length) {
        if (isWanted()) work(offset, length);
    };

    // No chunk may still be running when the caller gets its buffers back, even with an exception.
    struct Chunks : std::vector<std::future<void>> {
        ~Chunks() {
            for (auto const& chunk : *this) {
                if (chunk.valid()) chunk.wait();
            }
        }
    } chunks;

    chunks.reserve(size / chunkSize + 1);
    for (std::size_t offset = 0; offset < size && isWanted(); offset += chunkSize) {
        std::size_t const length = std::min(chunkSize, size - offset);
        if (gpThreadPool && !tIsWorker) {
            chunks.push_back(kasync(run, offset, length));
        } else {
            work(offset, length);
        }
    }
    for (auto& chunk : chunks) chunk.get();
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
