/*
 * Moves an iterator to the first, last or neighbouring bit of a wanted value. The eight public
 * searches differ only in the value, direction and start they give to Find, which scans 64 bits at
 * a time and stores a hit through GoToBit.
 */
#include "QMX/publ/Sets/BitsIterator.h"

namespace qmx {

bool BitsIterator_RO::GoToBit(unsigned position) {
    if (position > mBits->get_MaxValue()) return false;
    mPosition = position;
    return true;
}

template <bool value, BitsIterator_RO::Direction direction>
bool BitsIterator_RO::Find(int64_t start) {
    // A signed 64-bit start lets position 0 minus 1 arrive as -1 and fail here instead of
    // wrapping. An empty string refuses every start.
    if (start < 1 || start > mBits->get_MaxValue()) return false;
    std::span<uint64_t const> const words = mBits->get_Words();
    size_t index = (start - 1) / 64;
    int const bit = (start - 1) % 64;
    uint64_t candidates = value ? words[index] : ~words[index];
    // For start 70, bit is 5: forward keeps bits 5 to 63 of word 1, backward bits 0 to 5.
    candidates &= direction == kForward ? UINT64_MAX << bit : UINT64_MAX >> (63 - bit);
    while (candidates == 0) {
        index += direction;
        if (index >= words.size()) return false;  // Also before the first, as the index has no sign.
        candidates = value ? words[index] : ~words[index];
    }
    index = index * 64 + (direction == kForward ? std::countr_zero(candidates) : 63 - std::countl_zero(candidates));
    // Clear storage above the maximum looks like zeros: with maximum 10 and all ten bits set,
    // index becomes 10 and the search fails.
    return index < mBits->get_MaxValue() && GoToBit(index + 1);
}

bool BitsIterator_RO::FirstBit_1() { return Find<true, kForward>(1); }
bool BitsIterator_RO::NextBit_1() { return Find<true, kForward>(int64_t{mPosition} + 1); }
bool BitsIterator_RO::LastBit_1() { return Find<true, kBackward>(mBits->get_MaxValue()); }
bool BitsIterator_RO::PrevBit_1() { return Find<true, kBackward>(int64_t{mPosition} - 1); }

bool BitsIterator_RO::FirstBit_0() { return Find<false, kForward>(1); }
bool BitsIterator_RO::NextBit_0() { return Find<false, kForward>(int64_t{mPosition} + 1); }
bool BitsIterator_RO::LastBit_0() { return Find<false, kBackward>(mBits->get_MaxValue()); }
bool BitsIterator_RO::PrevBit_0() { return Find<false, kBackward>(int64_t{mPosition} - 1); }

}  // namespace qmx
