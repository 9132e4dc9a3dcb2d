#pragma once

#include "QMX/publ/Sets/BitsIterator.h"
#include "QMX/publ/Sets/Set.h"

namespace qmx {

class ArraySet;

/// A set with one bit for each identifier from 1 to a maximum.
///
/// The maximum never grows: larger identifiers are ignored, and bit sets of different maxima are unequal. Its algebra
/// yields bit sets; see `NewBitSet`.
class BitSet : public Set {
public:
    explicit BitSet(unsigned maximum) : mBits(maximum) {}
    /// `items` may be null.
    BitSet(unsigned maximum, smart_ptr<ArraySet const> items);
    BitSet(BitSet const&) = default;
    BitSet(BitSet&&) = default;

    Bits& get_Bits() { return mBits; }
    Bits const& get_Bits() const { return mBits; }
    unsigned get_MaxValue() const { return mBits.get_MaxValue(); }

    smart_ptr<I_Set> Clone(bool withItems) const override;
    unsigned get_Count() const override { return mBits.get_Count(); }
    bool get_IsEmpty() const override { return mBits.get_Count() == 0; }
    SET_KIND get_Kind() const override { return kBitSet; }
    bool get_IsSorted() const override { return true; }
    bool IsEqual(smart_ptr<I_Set const> other) const override;
    bool IsEqual(ArraySet const& other) const;
    smart_ptr<I_SetIterator> MakeNewIterator() const override;

    void Append(unsigned id) override { mBits.SetBit(id); }
    bool Include(unsigned id) const override { return mBits.IsSet(id); }
    void Remove(unsigned id) override { mBits.ClearBit(id); }
    /// Counts through the bits up to the position.
    unsigned operator()(unsigned position) const override { return mBits.FindNth_1_Bit(position); }

    void AppendSorted_123(unsigned* begin, unsigned* end) override { mBits.AppendSorted_123(begin, end); }
    void AppendSorted_321(unsigned* stop, unsigned* last) override { mBits.AppendSorted_321(stop, last); }
    void AppendSortedRange(unsigned const* begin, unsigned const* end) override { mBits.AppendSorted_123(begin, end); }

    void Clear() override { mBits.ClearAll(); }
    void SetItemsInRange(unsigned from, unsigned to) override { mBits.SetItemsInRange(from, to); }
    void Sort() override {}
    smart_ptr<I_Set> Subset(unsigned, unsigned) const override { return nullptr; }
    unsigned CountInRange(unsigned from, unsigned to) const override { return mBits.CountInRange(from, to); }

    using Set::DifferenceInPlace;
    using Set::IntersectionInPlace;
    using Set::SymmetricDifferenceInPlace;
    using Set::UnionInPlace;

    /// All but the union sort `other`. The symmetric difference toggles an identifier as often as `other` holds it.
    void UnionInPlace(ArraySet const& other);
    void IntersectionInPlace(ArraySet const& other);
    void DifferenceInPlace(ArraySet const& other);
    void SymmetricDifferenceInPlace(ArraySet const& other);

    /// Throws `xInternalError` when the packet's bytes do not reach its maximum.
    void From(I_PacketRcv* packet, bool block) override;
    void To(I_PacketSnd* packet, bool block) const override;

private:
    smart_ptr<I_Set> Combine(SetOperation operation, I_Set const& other) const override;
    void CombineInPlace(SetOperation operation, I_Set const& other) override;

    Bits mBits;
};

class BitSetIterator : public SetIterator {
public:
    explicit BitSetIterator(BitSet const& set) : mSet(&set), mBit(set.get_Bits()) {}

    smart_ptr<I_Set const> get_Set() const override { return mSet; }
    unsigned operator*() const override { return mBit.get_Position(); }

    bool First() override { return mBit.FirstBit_1(); }
    bool Last() override { return mBit.LastBit_1(); }
    bool Next() override { return mBit.NextBit_1(); }
    bool Prev() override { return mBit.PrevBit_1(); }
    /// Where there is no such position, the current identifier becomes 0.
    bool GoTo(unsigned position) override;

private:
    smart_ptr<BitSet const> mSet;
    BitsIterator_RO mBit;
};

}  // namespace qmx
