#include "QMX/publ/Threads/Notifications/NotificationQueue.h"

#include <algorithm>
#include <climits>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {
namespace {

constinit Eternal<smart_ptr<NotificationQueue>> gLocalQueue;

}  // namespace

constinit smart_ptr<NotificationQueue>& gNotificationQueuePtr = *gLocalQueue;

NotificationQueue::NotificationQueue(std::size_t size) : mCapacity(std::max(size, sMinNQSize)) {}

void NotificationQueue::Close() {
    std::lock_guard const lock(mMutex);
    mIsOpen = false;
    mChanged.notify_all();
}

void NotificationQueue::AddNotification(smart_ptr<Notification> notification) {
    // Released after unlocking: its finalizer may use this queue.
    smart_ptr<Notification> dropped;

    std::lock_guard const lock(mMutex);
    if (!mIsOpen || !notification) return;
    mEntries.push_back(std::move(notification));
    if (mEntries.size() > mCapacity) dropped = GetNotificationEx();
    NotifyWaiters();
}

smart_ptr<Notification> NotificationQueue::GetNotification() {
    std::lock_guard const lock(mMutex);
    return GetNotificationEx();
}

smart_ptr<Notification> NotificationQueue::WaitForNotification(unsigned milliseconds) {
    std::unique_lock lock(mMutex);
    while (mIsOpen && mEntries.empty()) {
        if (!mChanged.wait_for(lock, milliseconds > 0 ? milliseconds : UINT_MAX)) break;
    }
    return GetNotificationEx();
}

smart_ptr<Notification> NotificationQueue::GetNotificationEx() {
    if (!mIsOpen || mEntries.empty()) return nullptr;
    smart_ptr<Notification> oldest = std::move(mEntries.front());
    mEntries.pop_front();
    return oldest;
}

smart_ptr<NotificationQueue> GetLocalNotificationQueue() {
    std::lock_guard const lock(GetNotificationCenterLock());
    if (!gNotificationQueuePtr) gNotificationQueuePtr = make_smart<NotificationQueue>(NotificationQueue::sMinNQSize);
    return gNotificationQueuePtr;
}

}  // namespace qmx
