#include "QMX/publ/Values/Buffers/ByteBuffer.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "QMX/publ/Base/xException.h"

namespace qmx {

ByteBuffer::ByteBuffer(std::uint64_t inCapacity) {
    if (inCapacity > kMaxCapacity) throw xFeatureError(kErrFeatureNotSupported, "Too big value size");
    if (inCapacity == 0) return;

    // calloc leaves large blocks untouched, so a length that a peer claims but never sends costs no memory.
    mBlock.reset(static_cast<char*>(std::calloc(inCapacity, 1)));
    if (!mBlock) throw std::bad_alloc();
    mCapacity = static_cast<unsigned int>(inCapacity);
}

ByteBuffer::ByteBuffer(std::uint64_t inCapacity, std::string_view inBytes) : ByteBuffer(inCapacity) { Assign(inBytes); }

ByteBuffer& ByteBuffer::operator=(ByteBuffer inOther) noexcept {
    swap(inOther);
    return *this;
}

ByteBuffer ByteBuffer::OfSize(std::uint64_t inSize) {
    ByteBuffer buffer(inSize);
    buffer.Resize(inSize);
    return buffer;
}

void ByteBuffer::Resize(std::uint64_t inSize) {
    mSize = static_cast<unsigned int>(std::min<std::uint64_t>(inSize, mCapacity));
}

void ByteBuffer::Assign(std::string_view inBytes) {
    Resize(inBytes.size());
    if (mSize > 0) std::memmove(begin(), inBytes.data(), mSize);
}

void ByteBuffer::ZeroTail(std::uint64_t inCount) {
    std::fill_n(end(), std::min<std::uint64_t>(inCount, mCapacity - mSize), '\0');
}

void ByteBuffer::swap(ByteBuffer& ioOther) noexcept {
    mBlock.swap(ioOther.mBlock);
    std::swap(mCapacity, ioOther.mCapacity);
    std::swap(mSize, ioOther.mSize);
}

}  // namespace qmx
