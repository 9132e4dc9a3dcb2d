#include "QMX/publ/Threads/Mutexes.h"

namespace qmx {

void Thread_Mutex_Recursive_Posix::lock() {
    std::unique_lock state(mState);
    mFreed.wait(state, [this] { return IsOpenToCaller(); });
    Take();
}

bool Thread_Mutex_Recursive_Posix::try_lock() {
    std::lock_guard const state(mState);
    if (!IsOpenToCaller()) return false;
    Take();
    return true;
}

void Thread_Mutex_Recursive_Posix::unlock() {
    std::lock_guard const state(mState);
    if (mOwner != std::this_thread::get_id() || --mCount > 0) return;
    mOwner = {};
    mFreed.notify_one();
}

unsigned Thread_Mutex_Recursive_Posix::get_LockCount() const {
    std::lock_guard const state(mState);
    return mOwner == std::this_thread::get_id() ? mCount : 0;
}

bool Thread_Mutex_Recursive_Posix::IsOpenToCaller() const {
    return mCount == 0 || mOwner == std::this_thread::get_id();
}

void Thread_Mutex_Recursive_Posix::Take() {
    mOwner = std::this_thread::get_id();
    ++mCount;
}

}  // namespace qmx
