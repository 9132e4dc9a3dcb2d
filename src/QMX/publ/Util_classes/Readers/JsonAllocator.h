#pragma once

#include <cstddef>
#include <cstdint>

namespace qmx {

/// Hands out blocks from zones of 4096 bytes and frees them all at once, when it is destroyed.
class JsonAllocator {
public:
    JsonAllocator() = default;
    JsonAllocator(JsonAllocator const&) = delete;
    JsonAllocator& operator=(JsonAllocator const&) = delete;
    ~JsonAllocator();

    /// Null when there is no memory. `alignment` is a power of two.
    void* allocate(size_t size, size_t alignment = alignof(uint64_t)) {
        if (mCurrent && size < kZoneSize) {
            size_t const start = mCurrent->AlignedEnd(alignment);
            if (start + size <= kZoneSize) return mCurrent->take(start, size);
        }
        return AllocateInNewZone(size, alignment);
    }

private:
    static constexpr size_t kZoneSize = 4096;

    /// The header of a zone; offsets count from its own address.
    struct Zone {
        Zone* next;
        size_t used;

        size_t AlignedEnd(size_t alignment) const {
            return used + (-(reinterpret_cast<uintptr_t>(this) + used) & (alignment - 1));
        }

        void* take(size_t start, size_t size) {
            used = start + size;
            return reinterpret_cast<std::byte*>(this) + start;
        }
    };

    void* AllocateInNewZone(size_t size, size_t alignment);

    Zone* mCurrent = nullptr;
};

}  // namespace qmx
