/*
 * Joins the bit storage to the set interface: building from an array, comparing, combining and
 * sending through packets. `NewBitSet` makes the new sets, while the in-place forms change the
 * bits and keep the maximum. The other operand's type is found by dynamic cast; one that is
 * neither a bit set nor an array compares unequal, gives null from `Combine` and changes nothing
 * in `CombineInPlace`.
 */
#include "QMX/publ/Sets/BitSet.h"

#include <algorithm>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/NewBitSet.h"

namespace qmx {

BitSet::BitSet(unsigned maximum, smart_ptr<ArraySet const> items) : mBits(maximum) {
    if (items) UnionInPlace(*items);
}

smart_ptr<I_Set> BitSet::Clone(bool withItems) const {
    return withItems ? make_smart<BitSet>(*this) : make_smart<BitSet>(get_MaxValue());
}

bool BitSet::IsEqual(smart_ptr<I_Set const> other) const {
    if (auto const* bits = dynamic_cast<BitSet const*>(other.get())) return mBits.IsEqual(bits->mBits);
    auto const* array = dynamic_cast<ArraySet const*>(other.get());
    return array && IsEqual(*array);
}

bool BitSet::IsEqual(ArraySet const& other) const { return other.ListsExactly(*this); }

smart_ptr<I_SetIterator> BitSet::MakeNewIterator() const { return make_smart<BitSetIterator>(*this); }

smart_ptr<I_Set> BitSet::Combine(SetOperation operation, I_Set const& other) const {
    if (auto const* bits = dynamic_cast<BitSet const*>(&other)) return NewBitSet(operation, *this, *bits);
    if (auto const* array = dynamic_cast<ArraySet const*>(&other)) return NewBitSet(operation, *this, *array);
    return nullptr;
}

void BitSet::CombineInPlace(SetOperation operation, I_Set const& other) {
    if (auto const* bits = dynamic_cast<BitSet const*>(&other)) return mBits.CombineInPlace(operation, bits->mBits);
    auto const* array = dynamic_cast<ArraySet const*>(&other);
    if (!array) return;
    switch (operation) {
        case SetOperation::kUnion: return UnionInPlace(*array);
        case SetOperation::kIntersection: return IntersectionInPlace(*array);
        case SetOperation::kDifference: return DifferenceInPlace(*array);
        case SetOperation::kSymmetricDifference: return SymmetricDifferenceInPlace(*array);
    }
}

// The bits are set one by one, so the identifiers may come in any order and `other` needs no sort.
void BitSet::UnionInPlace(ArraySet const& other) { mBits.AppendSorted_123(other.begin(), other.end()); }

void BitSet::IntersectionInPlace(ArraySet const& other) {
    // `kept` has this set's maximum, so larger identifiers in `other` drop out as it is filled.
    Bits kept(get_MaxValue());
    for (unsigned id : other.SortedItems()) kept.SetBit(id);
    mBits.IntersectionInPlace(kept);
}

void BitSet::DifferenceInPlace(ArraySet const& other) {
    for (unsigned id : other.SortedItems()) mBits.ClearBit(id);
}

void BitSet::SymmetricDifferenceInPlace(ArraySet const& other) {
    for (unsigned id : other.SortedItems()) mBits.IsSet(id) ? mBits.ClearBit(id) : mBits.SetBit(id);
}

void BitSet::From(I_PacketRcv* packet, bool) {
    unsigned const length = packet->GetULong();
    if (length == 0) return;
    // Left uninitialised, so that a length which the packet cannot back touches no memory.
    auto const bytes = std::make_unique_for_overwrite<uint8_t[]>(length);
    packet->GetData(bytes.get(), length);
    unsigned const maximum = packet->GetULong();
    // Eight times a large length would wrap in 32 bits. The storage length is derived anew from
    // the bit count because `Bits` accepts only multiples of 4, which the sent length need not be.
    uint64_t const sentBits = std::min<uint64_t>(uint64_t{8} * length, UINT32_MAX);
    // The new bits are complete before the swap, so an exception leaves the old ones in place.
    Bits({bytes.get(), length}, maximum, Bits::ByteLengthFor(sentBits)).swap(mBits);
}

void BitSet::To(I_PacketSnd* packet, bool) const {
    StCountedValue const counted(packet);
    // `From` starts reading at the length, so the kind must be taken from the packet before it is
    // called.
    packet->PutULong(kBitSet);
    packet->PutULong(mBits.get_ByteLength());
    // `From` stops after a length of 0, so no maximum may follow it.
    if (mBits.get_ByteLength() == 0) return;
    packet->PutData(mBits.get_Bytes().data(), mBits.get_ByteLength());
    packet->PutULong(get_MaxValue());
}

bool BitSetIterator::GoTo(unsigned position) {
    // The position counts members, not identifiers: in {3,8} position 2 leads to 8. Past the last
    // member the search gives 0, which the return value reports.
    mBit.GoToBit(mSet->get_Bits().FindNth_1_Bit(position));
    return **this != kNoRecord;
}

}  // namespace qmx
