#pragma once

#include "QMX/publ/Sets/I_RowSet.h"
#include "QMX/publ/Sets/Set.h"

namespace qmx {

class ArraySet;
class BitSet;

/// A copy shares the wrapped set; a clone does not.
class RowSet : public Implements<I_RowSet, I_Serializable, ForeignPlugin_imp> {
public:
    explicit RowSet(smart_ptr<I_Set> set = nullptr) : mSet(std::move(set)) {}

    smart_ptr<I_RowSet> Clone(bool withItems) const override;

    unsigned get_Count() const override { return mSet ? mSet->get_Count() : 0; }
    bool get_IsEmpty() const override { return !mSet || mSet->get_IsEmpty(); }
    SET_KIND get_Kind() const override { return mSet ? mSet->get_Kind() : kUnknownSet; }
    bool get_IsSorted() const override { return mSet && mSet->get_IsSorted(); }
    bool IsEqual(smart_ptr<I_Set const> other) const override;
    smart_ptr<I_SetIterator> MakeNewIterator() const override { return mSet ? mSet->MakeNewIterator() : nullptr; }

    void Append(unsigned id) override;
    bool Include(unsigned id) const override { return mSet && mSet->Include(id); }
    void Remove(unsigned id) override;
    unsigned operator()(unsigned position) const override { return mSet ? (*mSet)(position) : kNoRecord; }

    void AppendSorted_123(unsigned* begin, unsigned* end) override;
    void AppendSorted_321(unsigned* stop, unsigned* last) override;
    void AppendSortedRange(unsigned const* begin, unsigned const* end) override;

    void Clear() override;
    void SetItemsInRange(unsigned from, unsigned to) override;
    void Sort() override;
    smart_ptr<I_Set> Subset(unsigned from, unsigned to) const override;

    void EnsureSortedSetForRead() override;
    smart_ptr<I_Set> get_Set() const override { return mSet; }

    smart_ptr<I_RowSet> Union(smart_ptr<I_RowSet const> other) const override;
    smart_ptr<I_RowSet> Intersection(smart_ptr<I_RowSet const> other) const override;
    smart_ptr<I_RowSet> Difference(smart_ptr<I_RowSet const> other) const override;
    smart_ptr<I_RowSet> SymmetricDifference(smart_ptr<I_RowSet const> other) const override;

    void UnionInPlace(smart_ptr<I_RowSet const> other) override;
    void IntersectionInPlace(smart_ptr<I_RowSet const> other) override;
    void DifferenceInPlace(smart_ptr<I_RowSet const> other) override;
    void SymmetricDifferenceInPlace(smart_ptr<I_RowSet const> other) override;

    /// Wraps the set that the packet holds, or nothing for an unknown kind. After a failure the row set is as it was.
    void From(I_PacketRcv* packet, bool block) override;
    /// Throws `xInternalError` for a wrapped set that has no packet form.
    void To(I_PacketSnd* packet, bool block) const override;

private:
    /// Lets the wrapped set take identifiers up to `largest`; wraps an array set if there is none.
    void MakeRoom(unsigned largest);

    smart_ptr<I_Set> mSet;
};

/// Never null: a null set counts as an empty array set. A null selection would mean all records.
smart_ptr<I_RowSet> MakeNewRowSet(smart_ptr<I_Set> set);

/// The wrapped set when there is one and it is of that class, else null.
smart_ptr<ArraySet> toArraySet(smart_ptr<I_RowSet const> rows);
smart_ptr<BitSet> toBitSet(smart_ptr<I_RowSet const> rows);

/// Appends the identifiers of `source` to `target`.
void Append(smart_ptr<I_RowSet> target, smart_ptr<I_RowSet> source);

}  // namespace qmx
