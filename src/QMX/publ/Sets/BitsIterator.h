#pragma once

#include "QMX/publ/Sets/Bits.h"

namespace qmx {

/// Walks a bit string, which must outlive it. It starts at position 1.
///
/// Each move tells whether it found a bit of the kind it looks for; a move that fails leaves the position as it was.
class BitsIterator_RO {
public:
    explicit BitsIterator_RO(Bits const& bits) : mBits(&bits) {}
    virtual ~BitsIterator_RO() = default;

    /// The number of the current bit.
    unsigned get_Position() const { return mPosition; }

    /// Position 0 lies before the first bit.
    bool GoToBit(unsigned position);
    bool NextBit() { return mPosition < mBits->get_MaxValue() && GoToBit(mPosition + 1); }
    bool PrevBit() { return mPosition > 1 && GoToBit(mPosition - 1); }

    bool FirstBit_1();
    bool NextBit_1();
    bool LastBit_1();
    bool PrevBit_1();

    bool FirstBit_0();
    bool NextBit_0();
    bool LastBit_0();
    bool PrevBit_0();

private:
    enum Direction { kForward = 1, kBackward = -1 };

    /// Moves to the nearest bit of the given value from `start` on, that one included.
    template <bool value, Direction direction>
    bool Find(int64_t start);

    Bits const* mBits;
    unsigned mPosition = 1;
};

/// Walks a bit string that may be changed meanwhile.
class BitsIterator : public BitsIterator_RO {
public:
    explicit BitsIterator(Bits& bits) : BitsIterator_RO(bits) {}
};

}  // namespace qmx
