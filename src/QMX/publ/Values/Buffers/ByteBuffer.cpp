/*
 * Manages the zero-filled block behind a value of variable size. Resize keeps the size within the
 * capacity, and Assign and ZeroTail rely on that to stay inside the block.
 */
#include "QMX/publ/Values/Buffers/ByteBuffer.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "QMX/publ/Base/xException.h"

namespace qmx {

ByteBuffer::ByteBuffer(std::uint64_t capacity) {
    if (capacity > kMaxCapacity) throw xFeatureError(kErrFeatureNotSupported, "Too big value size");
    if (capacity == 0) return;

    // calloc leaves large blocks untouched, so a length that a peer claims but never sends costs no memory.
    mBlock.reset(static_cast<char*>(std::calloc(capacity, 1)));
    if (!mBlock) throw std::bad_alloc();
    mCapacity = static_cast<unsigned int>(capacity);
}

ByteBuffer::ByteBuffer(std::uint64_t capacity, std::string_view bytes) : ByteBuffer(capacity) { Assign(bytes); }

// The parameter is already a copy or a moved buffer, so assigning a buffer to itself works, and
// the old block is freed with the parameter.
ByteBuffer& ByteBuffer::operator=(ByteBuffer other) noexcept {
    swap(other);
    return *this;
}

ByteBuffer ByteBuffer::OfSize(std::uint64_t size) {
    ByteBuffer buffer(size);
    buffer.Resize(size);
    return buffer;
}

void ByteBuffer::Resize(std::uint64_t size) {
    // The limit is applied in 64 bits, before narrowing: a size of 2^32 + 1 becomes the capacity,
    // not 1.
    mSize = static_cast<unsigned int>(std::min<std::uint64_t>(size, mCapacity));
}

void ByteBuffer::Assign(std::string_view bytes) {
    Resize(bytes.size());
    if (mSize > 0) std::memmove(begin(), bytes.data(), mSize);
}

void ByteBuffer::ZeroTail(std::uint64_t count) {
    // Without a block the count is 0, so the null pointer is never written through.
    std::fill_n(end(), std::min<std::uint64_t>(count, mCapacity - mSize), '\0');
}

void ByteBuffer::swap(ByteBuffer& other) noexcept {
    mBlock.swap(other.mBlock);
    std::swap(mCapacity, other.mCapacity);
    std::swap(mSize, other.mSize);
}

}  // namespace qmx
