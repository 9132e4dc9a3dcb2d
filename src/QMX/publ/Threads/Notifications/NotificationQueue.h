#pragma once

#include <atomic>
#include <cstddef>
#include <deque>

#include "QMX/publ/Base/ForeignPlugin.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Threads/Mutexes.h"
#include "QMX/publ/Threads/Notifications/Notification.h"

namespace qmx {

/// Notifications on their way from any threads to any threads, oldest first.
///
/// A full queue drops its oldest entry, so a producer never blocks. A closed queue neither takes nor
/// gives entries, but keeps those that it has.
class NotificationQueue : public Implements<ForeignPlugin_imp> {
public:
    static constexpr std::size_t sMinNQSize = 1000;

    /// An open queue with room for `size` entries, but at least `sMinNQSize`.
    explicit NotificationQueue(std::size_t size);

    void Open() { mIsOpen = true; }
    /// Also ends every wait.
    void Close();
    bool isOpen() const { return mIsOpen; }

    void AddNotification(smart_ptr<Notification> notification);

    /// Takes the oldest entry; empty when there is none.
    smart_ptr<Notification> GetNotification();
    /// The same, but waits for an entry until the queue closes or nothing has happened for the given
    /// time; 0 means no limit.
    smart_ptr<Notification> WaitForNotification(unsigned milliseconds);

    /// Makes one waiting consumer look again.
    void NotifyWaiters() { mChanged.notify_one(); }

private:
    /// The caller holds the mutex.
    smart_ptr<Notification> GetNotificationEx();

    std::size_t const mCapacity;
    std::atomic<bool> mIsOpen = true;
    Thread_Mutex_Posix mMutex;
    Condition_Posix<Thread_Mutex_Posix> mChanged;
    std::deque<smart_ptr<Notification>> mEntries;
};

/// The process's own queue, once it exists. Guarded by `GetNotificationCenterLock`.
extern smart_ptr<NotificationQueue>& gNotificationQueuePtr;

/// The process's own queue, made on first request.
smart_ptr<NotificationQueue> GetLocalNotificationQueue();

}  // namespace qmx
