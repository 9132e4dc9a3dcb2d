#include "QMX/publ/Sets/BitsIterator.h"

namespace qmx {

bool BitsIterator_RO::GoToBit(unsigned position) {
    if (position > mBits->get_MaxValue()) return false;
    mPosition = position;
    return true;
}

template <bool value, BitsIterator_RO::Direction direction>
bool BitsIterator_RO::Find(int64_t start) {
    int64_t const maximum = mBits->get_MaxValue();
    for (int64_t index = start - 1; index >= 0 && index < maximum;) {
        uint64_t const stored = mBits->get_Words()[index / 64];
        uint64_t const candidates = value ? stored : ~stored;
        int const bit = index % 64;
        // The bits from the current one on, moved to the end of the word that is counted from.
        uint64_t const ahead = direction == kForward ? candidates >> bit : candidates << (63 - bit);
        if (ahead != 0) {
            index += direction == kForward ? std::countr_zero(ahead) : -std::countl_zero(ahead);
            return index < maximum && GoToBit(index + 1);
        }
        index += direction == kForward ? 64 - bit : -(bit + 1);
    }
    return false;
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
