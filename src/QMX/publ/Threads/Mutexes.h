#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <type_traits>
#include <utility>

namespace qmx {

using Thread_Mutex_Posix = std::mutex;

template <class Mutex>
using StLockGuard_T = std::unique_lock<Mutex>;

/// A recursive mutex that knows its owner: `unlock` by another thread does nothing, and the owner
/// can give up all its levels at once.
class Thread_Mutex_Recursive_Posix {
public:
    void lock();
    bool try_lock();
    void unlock();

    /// The number of times that the calling thread holds the mutex.
    unsigned get_LockCount() const;

private:
    bool IsOwnedByCaller() const;

    std::mutex mMutex;
    /// Unused; compiled hosts count on its size.
    std::condition_variable mReserved;
    unsigned mCount = 0;
    /// Can be compared with the caller's identifier at any time, as only the caller itself writes or removes that.
    std::atomic<std::thread::id> mOwner;
};

/// A lock for sections so short that waiting costs less than sleeping.
class Spinlock {
public:
    bool try_lock() { return !mTaken.test_and_set(std::memory_order_acquire); }
    void unlock() { mTaken.clear(std::memory_order_release); }

    void lock() {
        while (!try_lock()) std::this_thread::yield();
    }

private:
    std::atomic_flag mTaken;
};

/// A condition that is waited for under a `Mutex`. A wait may end without a signal.
template <class Mutex>
class Condition_Posix {
public:
    void notify_one() { mCondition.notify_one(); }
    void notify_all() { mCondition.notify_all(); }
    void wait(StLockGuard_T<Mutex>& guard) { mCondition.wait(guard); }

    /// False when the time ran out.
    bool wait_for(StLockGuard_T<Mutex>& guard, unsigned milliseconds) {
        return mCondition.wait_for(guard, std::chrono::milliseconds(milliseconds)) == std::cv_status::no_timeout;
    }

private:
    std::conditional_t<std::is_same_v<Mutex, std::mutex>, std::condition_variable, std::condition_variable_any>
        mCondition;
};

/// Locks a mutex if `condition` holds and the thread-local `flag` does not say that the thread has
/// it already; the flag is set for as long as this guard holds the mutex.
template <class Mutex, class Flag>
class StConditionLockGuardEx {
public:
    StConditionLockGuardEx(bool condition, Flag& flag, Mutex& mutex) : mFlag(flag) {
        if (!condition || flag.get_value()) return;
        mutex.lock();
        mTaken = &mutex;
        flag.set_value(true);
    }

    StConditionLockGuardEx(StConditionLockGuardEx const&) = delete;
    StConditionLockGuardEx& operator=(StConditionLockGuardEx const&) = delete;
    ~StConditionLockGuardEx() { Release(); }

    /// Ends the guard early.
    void Release() {
        if (!mTaken) return;
        std::exchange(mTaken, nullptr)->unlock();
        mFlag.set_value(false);
    }

private:
    Mutex* mTaken = nullptr;
    Flag& mFlag;
};

/// Lets other threads have a recursive mutex for a while, and takes it back at the end of the scope.
template <class Mutex>
class StConditionUnLockGuard {
public:
    /// Releases nothing yet. With a null mutex the guard never does anything.
    explicit StConditionUnLockGuard(Mutex* mutex) : mMutex(mutex) {}
    StConditionUnLockGuard(StConditionUnLockGuard const&) = delete;
    StConditionUnLockGuard& operator=(StConditionUnLockGuard const&) = delete;

    ~StConditionUnLockGuard() {
        for (; mReleased > 0; --mReleased) mMutex->lock();
    }

    /// Gives up every level that the calling thread holds.
    void ReleaseAll() {
        for (; mMutex && mMutex->get_LockCount() > 0; ++mReleased) mMutex->unlock();
    }

private:
    Mutex* mMutex;
    unsigned mReleased = 0;
};

}  // namespace qmx
