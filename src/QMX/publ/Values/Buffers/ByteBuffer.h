#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string_view>

namespace qmx {

/// The storage of a value of variable size: a block of fixed capacity, the first bytes of which are in use.
/// A capacity of 0 means that there is no block, and then `begin()` is null.
class ByteBuffer {
public:
    /// Leaves room below 2^32 for the length that flat forms and keys put in front of the bytes.
    static constexpr std::uint64_t kMaxCapacity = 0xFFFFFFF0;

    ByteBuffer() = default;
    /// A zero-filled block with nothing in use. Throws `xFeatureError` above `kMaxCapacity`.
    explicit ByteBuffer(std::uint64_t capacity);
    /// A block that holds as much of `bytes` as fits.
    ByteBuffer(std::uint64_t capacity, std::string_view bytes);
    /// A block that holds exactly `bytes`.
    explicit ByteBuffer(std::string_view bytes) : ByteBuffer(bytes.size(), bytes) {}

    ByteBuffer(ByteBuffer const& other) : ByteBuffer(other.mCapacity, other.view()) {}
    ByteBuffer(ByteBuffer&& other) noexcept { swap(other); }
    ByteBuffer& operator=(ByteBuffer other) noexcept;

    /// A zero-filled block that is wholly in use, for the caller to fill.
    static ByteBuffer OfSize(std::uint64_t size);

    char* begin() const { return mBlock.get(); }
    char* end() const { return mBlock.get() + mSize; }
    unsigned int size() const { return mSize; }
    unsigned int capacity() const { return mCapacity; }
    std::string_view view() const { return {begin(), mSize}; }

    /// Sets the size, at most to the capacity; the bytes stay as they are.
    void Resize(std::uint64_t size);
    /// Holds as much of `bytes` as fits. They may lie in this buffer.
    void Assign(std::string_view bytes);
    /// Zeroes the bytes after the end, at most `count` of them.
    void ZeroTail(std::uint64_t count = kMaxCapacity);

    void swap(ByteBuffer& other) noexcept;

private:
    struct Free {
        void operator()(char* block) const { std::free(block); }
    };

    std::unique_ptr<char, Free> mBlock;
    unsigned int mCapacity = 0;
    unsigned int mSize = 0;
};

}  // namespace qmx
