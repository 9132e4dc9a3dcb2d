#pragma once

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <vector>

#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

/// Objects that threads borrow one at a time. The engine fills it. Safe from any thread.
template <class T>
class ObjectPool {
public:
    void AddObject(smart_ptr<T> object) {
        std::lock_guard const lock(mMutex);
        mEntries.push_back({std::move(object)});
        mFreed.notify_one();
    }

    /// Waits for a free object, which is the caller's until `CheckInObject`.
    T* CheckOutObject() {
        std::unique_lock lock(mMutex);
        auto const firstFree = [this] { return std::ranges::find(mEntries, false, &Entry::inUse); };
        mFreed.wait(lock, [&] { return firstFree() != mEntries.end(); });
        Entry& entry = *firstFree();
        entry.inUse = true;
        return entry.object.get();
    }

    /// An object that is not from this pool is ignored.
    void CheckInObject(T const* object) {
        std::lock_guard const lock(mMutex);
        auto const entry = std::ranges::find_if(mEntries, [&](Entry const& each) { return each.object == object; });
        if (entry == mEntries.end()) return;
        entry->inUse = false;
        mFreed.notify_one();
    }

private:
    struct Entry {
        smart_ptr<T> object;
        bool inUse = false;
    };

    std::mutex mMutex;
    std::condition_variable mFreed;
    std::vector<Entry> mEntries;
};

/// Has one of a pool's objects checked out for as long as it lives.
template <class T>
class PooledObjectHolder {
public:
    explicit PooledObjectHolder(ObjectPool<T>& pool) : mPool(pool), mObject(pool.CheckOutObject()) {}
    PooledObjectHolder(PooledObjectHolder const&) = delete;
    PooledObjectHolder& operator=(PooledObjectHolder const&) = delete;
    ~PooledObjectHolder() { mPool.CheckInObject(mObject); }

    T* get() const { return mObject; }

private:
    ObjectPool<T>& mPool;
    T* mObject;
};

}  // namespace qmx
