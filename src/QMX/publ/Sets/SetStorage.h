#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <utility>

namespace qmx::details {

/// An owned, uninitialised array whose size in bytes is counted in `total` for as long as it lives.
template <class T, std::atomic<unsigned>& total>
class SetStorage {
public:
    SetStorage() = default;

    explicit SetStorage(size_t bytes) : SetStorage(bytes, bytes) {}
    /// Sets aside `room` bytes, rounded up to whole items; only `bytes` of them are counted.
    SetStorage(size_t bytes, size_t room) : mBytes(bytes) {
        if (room != 0) mItems = std::make_unique_for_overwrite<T[]>((room + sizeof(T) - 1) / sizeof(T));
        total += static_cast<unsigned>(bytes);
    }

    SetStorage(SetStorage&& other) noexcept : mItems(std::move(other.mItems)), mBytes(std::exchange(other.mBytes, 0)) {}

    SetStorage& operator=(SetStorage other) noexcept {
        std::swap(mItems, other.mItems);
        std::swap(mBytes, other.mBytes);
        return *this;
    }

    ~SetStorage() {
        if (mBytes != 0) total -= static_cast<unsigned>(mBytes);
    }

    T* data() const { return mItems.get(); }
    size_t bytes() const { return mBytes; }
    /// Counts more of what has been set aside.
    void ExtendTo(size_t bytes) { total += static_cast<unsigned>(bytes - std::exchange(mBytes, bytes)); }

private:
    std::unique_ptr<T[]> mItems;
    size_t mBytes = 0;
};

/// `memcpy` and `memset` that share large blocks out to the thread pool. An empty block may be null.
void CopyBytes(void* target, void const* source, size_t n);
void FillBytes(void* target, int value, size_t n);

}  // namespace qmx::details
