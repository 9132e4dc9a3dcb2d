#include "QMX/publ/Threads/ResourceMonitor.h"

namespace qmx {

void ResourceMonitor::Register() {
    std::lock_guard const lock(mMutex);
    ++mJobCount;
}

void ResourceMonitor::UnRegister() {
    std::lock_guard const lock(mMutex);
    if (mJobCount > 0 && --mJobCount == 0) mIdle.notify_all();
}

void ResourceMonitor::Wait() {
    std::unique_lock lock(mMutex);
    mIdle.wait(lock, [this] { return mJobCount == 0; });
}

unsigned ResourceMonitor::get_ResourceCount() const {
    std::lock_guard const lock(mMutex);
    return mJobCount;
}

void ResourceMonitor::RegisterError(xException const& error) {
    std::lock_guard const lock(mMutex);
    mErrors.push_back(error);
}

unsigned ResourceMonitor::get_ErrorCount() const {
    std::lock_guard const lock(mMutex);
    return static_cast<unsigned>(mErrors.size());
}

xException const* ResourceMonitor::get_Error(unsigned position) const {
    std::lock_guard const lock(mMutex);
    return position >= 1 && position <= mErrors.size() ? &mErrors[position - 1] : nullptr;
}

}  // namespace qmx
