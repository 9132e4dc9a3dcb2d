/*
 * Tests the recursive mutex, the spinlock, the condition and the guards of the global engine lock.
 * A recursive mutex lets its owner in again, so whether it is free is asked from a second thread
 * through IsFreeForOthers(). The engine lock adds marks kept per thread, by which nested guards
 * and diagnostic threads pass without taking it.
 */
#include <future>
#include <thread>
#include <vector>

#include "QMX/publ/Threads/GlobalLocks.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

template <class Mutex>
bool IsFreeForOthers(Mutex& mutex) {
    // The temporary lock is released again within the expression, so asking does not change the
    // state of the mutex.
    return std::async(std::launch::async, [&] { return std::unique_lock(mutex, std::try_to_lock).owns_lock(); }).get();
}

/// Counts in a plain variable from several threads; only mutual exclusion gives the full total.
template <class Mutex>
void ExpectMutualExclusion() {
    Mutex mutex;
    int total = 0;
    std::vector<std::jthread> threads;
    for (int n = 0; n < 4; ++n) {
        threads.emplace_back([&] {
            for (int i = 0; i < 2000; ++i) {
                std::lock_guard const lock(mutex);
                ++total;
            }
        });
    }
    // Destroying the jthreads joins them, so total is read after the last increment: 4 * 2000 =
    // 8000.
    threads.clear();
    EXPECT_EQ(total, 8000);
}

TEST(Mutexes, ExcludeOtherThreads) {
    ExpectMutualExclusion<Thread_Mutex_Recursive_Posix>();
    ExpectMutualExclusion<Spinlock>();
}

TEST(RecursiveMutex, IsFreedOnlyByItsOwnersLastUnlock) {
    Thread_Mutex_Recursive_Posix mutex;
    // Unlocking a mutex that nobody holds must do nothing; a count that fell below zero would
    // spoil the lock that follows.
    mutex.unlock();
    mutex.lock();
    EXPECT_TRUE(mutex.try_lock());
    // A foreign thread's unlock is ignored. If it counted, the next unlock would be the last of
    // two and free the mutex too early.
    std::jthread([&] { mutex.unlock(); }).join();

    mutex.unlock();
    EXPECT_FALSE(IsFreeForOthers(mutex));
    mutex.unlock();
    EXPECT_TRUE(IsFreeForOthers(mutex));
}

TEST(RecursiveMutex, CanBeGivenUpWholeForAScope) {
    Thread_Mutex_Recursive_Posix mutex;
    std::lock_guard const outer(mutex);
    std::lock_guard const inner(mutex);
    {
        StConditionUnLockGuard pause(&mutex);
        EXPECT_FALSE(IsFreeForOthers(mutex));
        // Gives up both holds at once, whereas the constructor gave up none. The destructor takes
        // them back, hence the count of 2 after the scope.
        pause.ReleaseAll();
        EXPECT_TRUE(IsFreeForOthers(mutex));
    }
    EXPECT_EQ(mutex.get_LockCount(), 2u);
}

TEST(Condition, AWaitWithoutASignalRunsOut) {
    Thread_Mutex_Recursive_Posix mutex;
    Condition_Posix<Thread_Mutex_Recursive_Posix> condition;
    StLockGuard_T<Thread_Mutex_Recursive_Posix> guard(mutex);
    auto const start = std::chrono::steady_clock::now();
    EXPECT_FALSE(condition.wait_for(guard, 20));
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(20));
}

TEST(EngineLock, IsTakenOnceByNestedGuards) {
    StEngineLock outer;
    // The nested guard finds the lock taken and adds no hold, so its Release() must leave the
    // outer guard's hold alone.
    StEngineLock().Release();
    EXPECT_EQ(GetGlobalEngineLock().get_LockCount(), 1u);
    EXPECT_TRUE(IsFreeForOthers(GetLocalizableLock()));

    outer.Release();
    EXPECT_TRUE(IsFreeForOthers(GetGlobalEngineLock()));
    EXPECT_FALSE(gIsGlobalLockTaken.get_value());
}

TEST(EngineLock, DoesNotHoldUpADiagnosticThread) {
    StEngineLock const held;
    std::jthread([] {
        // Set before the guard is made, because the guard looks at it. Otherwise it would wait for
        // the lock held outside, while the outer thread waits in join().
        gIsThisDiagnoseMTThread.set_value(true);
        StEngineLock const passing;
        EXPECT_FALSE(gIsGlobalLockTaken.get_value());
    }).join();
    EXPECT_FALSE(gIsThisDiagnoseMTThread.get_value());
}

}  // namespace
}  // namespace qmx::test
