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

    /// The array is rounded up to whole items; the counted size is not.
    explicit SetStorage(size_t bytes) : mBytes(bytes) {
        if (bytes != 0) mItems = std::make_unique_for_overwrite<T[]>((bytes + sizeof(T) - 1) / sizeof(T));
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

private:
    std::unique_ptr<T[]> mItems;
    size_t mBytes = 0;
};

/// `memcpy` and `memset` that share large blocks out to the thread pool. An empty block may be null.
void CopyBytes(void* target, void const* source, size_t n);
void FillBytes(void* target, int value, size_t n);

}  // namespace qmx::details
