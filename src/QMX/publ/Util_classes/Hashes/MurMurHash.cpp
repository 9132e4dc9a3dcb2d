/*
 * Hashes bytes four at a time. `Add` feeds whole words to `Mix` and keeps up to three leftover
 * bytes in the tail for the next call, so the way the input is split does not change the hash.
 * `Calculate` mixes in the tail and the size, then resets the object.
 */
#include "QMX/publ/Util_classes/Hashes/MurMurHash.h"

#include <climits>
#include <utility>

#include "QMX/publ/Util_classes/Hashes/HashedBytes.h"

namespace qmx {
namespace {

constexpr uint32_t kMultiplier = 0x5BD1E995;
constexpr int kShift = 24;
constexpr int kWordSize = sizeof(uint32_t);

uint32_t LittleEndianWord(unsigned char const* bytes) {
    // The top byte is widened first, because shifting it as an `int` could reach the sign bit.
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | uint32_t{bytes[3]} << 24;
}

}  // namespace

void MurMurHash::Add(unsigned char const* data, int length) {
    if (length <= 0) return;
    mSize += length;
    unsigned char const* const end = data + length;
    while (mCount != 0 && data != end) AddToTail(*data++);
    // The tail is empty if a word is left here. After 3 bytes, adding 6 more completes the tail
    // with one, mixes four directly and keeps one.
    for (; end - data >= kWordSize; data += kWordSize) Mix(LittleEndianWord(data));
    while (data != end) AddToTail(*data++);
}

uint32_t MurMurHash::Calculate() {
    Mix(mTail);
    // The size tells apart inputs whose tails look alike, such as one that merely ends in an extra
    // zero byte.
    Mix(mSize);
    uint32_t const hash = (mHash ^ mHash >> 13) * kMultiplier;
    Init();
    return hash ^ hash >> 15;
}

void MurMurHash::AddToTail(unsigned char byte) {
    mTail |= uint32_t{byte} << mCount * CHAR_BIT;
    mCount = (mCount + 1) % kWordSize;
    if (mCount == 0) Mix(std::exchange(mTail, 0));
}

void MurMurHash::Mix(uint32_t word) {
    word *= kMultiplier;
    word = (word ^ word >> kShift) * kMultiplier;
    mHash = (mHash * kMultiplier) ^ word;
}

uint32_t GetMurMurHash(String const& text) {
    auto const bytes = internal::HashedBytes(text);
    MurMurHash hash;
    hash.Add(bytes.data(), static_cast<int>(bytes.size()));
    return hash.Calculate();
}

}  // namespace qmx
