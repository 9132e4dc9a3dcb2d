#pragma once

#include "QMX/publ/Sets/Set.h"

namespace qmx {

class ArraySet;
class BitSet;

/// All of the identifiers from 1 to a maximum, or none of them, without storing a bit.
///
/// It compares and combines as the bit set of the same maximum and members would. Every change, and `Subset`, throws
/// `xInternalError`.
class BitSet_01 : public Implements<SetAlgebra> {
public:
    enum EKind { kAllOnes = 0, kAllZeros = 1 };

    BitSet_01(EKind kind, unsigned maximum) : mKind(kind), mMaximum(maximum) {}

    unsigned get_MaxValue() const { return mMaximum; }

    /// A copy, whatever the flag.
    smart_ptr<I_Set> Clone(bool withItems) const override;
    unsigned get_Count() const override { return mKind == kAllOnes ? mMaximum : 0; }
    bool get_IsEmpty() const override { return get_Count() == 0; }
    SET_KIND get_Kind() const override { return kBitSet_01; }
    bool get_IsSorted() const override { return true; }
    bool IsEqual(smart_ptr<I_Set const> other) const override;
    bool IsEqual(BitSet const& other) const;
    bool IsEqual(ArraySet const& other) const;
    bool IsEqual(BitSet_01 const& other) const;
    smart_ptr<I_SetIterator> MakeNewIterator() const override;

    bool Include(unsigned id) const override { return id >= 1 && id <= get_Count(); }
    /// Not an identifier but a truth value, whatever the position: 1 for `kAllOnes`, else 0.
    unsigned operator()(unsigned position) const override;
    unsigned CountInRange(unsigned from, unsigned to) const override;

    void Append(unsigned id) override;
    void Remove(unsigned id) override;
    void AppendSorted_123(unsigned*, unsigned*) override { DoNotCallThisMethod(); }
    void AppendSorted_321(unsigned*, unsigned*) override { DoNotCallThisMethod(); }
    void AppendSortedRange(unsigned const*, unsigned const*) override { DoNotCallThisMethod(); }
    void Clear() override { DoNotCallThisMethod(); }
    void SetItemsInRange(unsigned, unsigned) override { DoNotCallThisMethod(); }
    void Sort() override { DoNotCallThisMethod(); }
    smart_ptr<I_Set> Subset(unsigned, unsigned) const override { DoNotCallThisMethod(); }

private:
    [[noreturn]] static void DoNotCallThisMethod();

    smart_ptr<I_Set> Combine(SetOperation operation, I_Set const& other) const override;
    void ApplyInPlace(SetOperation, I_Set const*) override { DoNotCallThisMethod(); }
    void CombineInPlace(SetOperation, I_Set const&) override { DoNotCallThisMethod(); }

    EKind mKind;
    unsigned mMaximum;
};

class BitSetIterator_01 : public SetIterator {
public:
    explicit BitSetIterator_01(BitSet_01 const& set) : mSet(&set) {}

    smart_ptr<I_Set const> get_Set() const override { return mSet; }
    unsigned operator*() const override { return mPosition; }

    bool First() override { return GoTo(1); }
    bool Last() override { return GoTo(mSet->get_Count()); }
    bool Next() override { return GoTo(mPosition + 1); }
    bool Prev() override { return GoTo(mPosition - 1); }
    bool GoTo(unsigned position) override;

private:
    smart_ptr<BitSet_01 const> mSet;
    unsigned mPosition = 1;
};

}  // namespace qmx
