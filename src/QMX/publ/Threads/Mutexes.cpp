#include "QMX/publ/Threads/Mutexes.h"

namespace qmx {

void Thread_Mutex_Recursive_Posix::lock() {
    if (!IsOwnedByCaller()) {
        mMutex.lock();
        mOwner.store(std::this_thread::get_id(), std::memory_order_relaxed);
    }
    ++mCount;
}

bool Thread_Mutex_Recursive_Posix::try_lock() {
    if (!IsOwnedByCaller() && !mMutex.try_lock()) return false;
    mOwner.store(std::this_thread::get_id(), std::memory_order_relaxed);
    ++mCount;
    return true;
}

void Thread_Mutex_Recursive_Posix::unlock() {
    if (!IsOwnedByCaller() || --mCount > 0) return;
    mOwner.store({}, std::memory_order_relaxed);
    mMutex.unlock();
}

unsigned Thread_Mutex_Recursive_Posix::get_LockCount() const { return IsOwnedByCaller() ? mCount : 0; }

bool Thread_Mutex_Recursive_Posix::IsOwnedByCaller() const {
    return mOwner.load(std::memory_order_relaxed) == std::this_thread::get_id();
}

}  // namespace qmx
