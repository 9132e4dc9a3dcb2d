#pragma once

#include <atomic>
#include <set>
#include <utility>

namespace kestrimor::engine {

/// Something that rarely changes and is lent by reference. What it was before stays, as another thread may be reading
/// it.
template <class T>
class Lent {
public:
    explicit Lent(T first = {}) : mFirst(std::move(first)), mLatest(&mFirst) {}

    T const& operator*() const { return *mLatest; }

    void Replace(T next) {
        // Names that come and go, as in a loop with rollbacks, take no more memory.
        mLatest = next == mFirst ? &mFirst : &*mLater.insert(std::move(next)).first;
    }

private:
    T const mFirst;
    std::set<T> mLater;
    std::atomic<T const*> mLatest;
};

}  // namespace kestrimor::engine
