#include "QMX/publ/Util_classes/Streams/Binary_Stream.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "QMX/publ/Base/ErrorCodes.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {
namespace {

constexpr uint32_t kCopyBlockSize = 4096;

uint32_t NotNegative(int count) { return std::max(count, 0); }

}  // namespace

I_OStream& Binary_Stream::put(void const* data, uint32_t count) {
    mLastCount = DoPut(data, count);
    if (mLastCount < count) mLastError = kErrStreamShortWrite;
    return *this;
}

I_OStream& Binary_Stream::put(I_IStream& source) {
    source.get(static_cast<I_OStream&>(*this));
    return *this;
}

I_OStream& Binary_Stream::put(UChar const* text, int count) {
    uint32_t const units = !text ? 0 : count < 0 ? pku_strlen(text) : count;
    return put(static_cast<void const*>(text), units * sizeof(UChar));
}

I_OStream& Binary_Stream::put(char const* text, int count) {
    uint32_t const bytes = !text ? 0 : count < 0 ? std::strlen(text) : count;
    return put(static_cast<void const*>(text), bytes);
}

I_IStream& Binary_Stream::get(void* buffer, uint32_t count) {
    mLastCount = GetWBack(buffer, count);
    while (mLastCount < count && (mLastCount == 0 || CanRead())) {
        uint32_t const read = DoGet(static_cast<char*>(buffer) + mLastCount, count - mLastCount);
        if (read == 0) break;
        mLastCount += read;
    }
    return *this;
}

I_IStream& Binary_Stream::get(I_OStream& target) {
    std::array<char, kCopyBlockSize> block;
    while (uint32_t const read = get(block.data(), kCopyBlockSize).get_LastCount()) {
        if (target.put(static_cast<void const*>(block.data()), read).get_LastCount() != read) break;
    }
    return *this;
}

I_IStream& Binary_Stream::get(UChar* buffer, int count) {
    return get(static_cast<void*>(buffer), NotNegative(count) * sizeof(UChar));
}

char* Binary_Stream::AllocSpaceWBack(int count) {
    mPushBack.erase(mPushBack.begin(), mPushBack.begin() + mPushBackPosition);
    mPushBackPosition = 0;
    mPushBack.insert(mPushBack.begin(), NotNegative(count), '\0');
    return mPushBack.data();
}

uint32_t Binary_Stream::GetWBack(void* buffer, uint32_t count) {
    uint32_t const taken = std::min<size_t>(mPushBack.size() - mPushBackPosition, count);
    if (taken == 0) return 0;
    std::memcpy(buffer, mPushBack.data() + mPushBackPosition, taken);
    mPushBackPosition += taken;
    if (mPushBackPosition == mPushBack.size()) {
        mPushBack = std::vector<char>();
        mPushBackPosition = 0;
    }
    return taken;
}

I_OStream& Binary_Stream::PutScalar(Scalar::Value value) {
    std::visit([this](auto const& scalar) { put(static_cast<void const*>(&scalar), sizeof scalar); }, value);
    return *this;
}

I_IStream& Binary_Stream::GetScalar(Scalar::Pointer target) {
    if (bool** const flag = std::get_if<bool*>(&target)) {
        // The source may hold any byte, and a bool may not.
        unsigned char byte = 0;
        if (get(byte).get_LastCount() != 0) **flag = byte != 0;
    } else {
        std::visit([this](auto* scalar) { get(static_cast<void*>(scalar), sizeof *scalar); }, target);
    }
    return *this;
}

}  // namespace qmx
