#pragma once

#include <sys/single_threaded.h>

#include <atomic>

namespace qmx {

/// An object's count of references. It uses atomic instructions only once the process has a second thread.
///
/// References belong to an object, not to its value: a copy starts at 0, and an assignment changes nothing.
class ReferenceCount {
public:
    ReferenceCount() = default;
    ReferenceCount(ReferenceCount const&) noexcept {}
    ReferenceCount& operator=(ReferenceCount const&) noexcept { return *this; }

    unsigned Value() const { return mValue.load(std::memory_order_acquire); }
    unsigned Increment() { return Add(1); }
    unsigned Decrement() { return Add(-1u); }

private:
    unsigned Add(unsigned amount) {
        if (!__libc_single_threaded) return mValue += amount;
        unsigned const sum = mValue.load(std::memory_order_relaxed) + amount;
        mValue.store(sum, std::memory_order_relaxed);
        return sum;
    }

    std::atomic<unsigned> mValue = 0;
};

}  // namespace qmx
