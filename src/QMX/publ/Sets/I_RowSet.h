#pragma once

#include "QMX/publ/Sets/I_Set.h"

namespace qmx {

/// A selection of a table's records: a wrapper around one `I_Set`, or around nothing.
///
/// Each operation is that of the wrapped set, where the contracts are given, except that
/// - it takes every identifier: a bit set gets a larger maximum, which makes no difference to `IsEqual`;
/// - `Remove` takes out all occurrences of an identifier, and the algebra counts them as one;
/// - the algebra leaves the other operand in its order, and an empty result is an empty selection, never null;
/// - a bit set has subsets too, which are array sets.
///
/// A row set that wraps nothing is empty, of unknown kind, not sorted and equal to no set, and gives null for iterators
/// and subsets. It wraps an array set once something is added.
class I_RowSet : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_RowSet;

    /// Never null.
    virtual smart_ptr<I_RowSet> Clone(bool withItems) const = 0;

    virtual unsigned get_Count() const = 0;
    virtual bool get_IsEmpty() const = 0;
    virtual SET_KIND get_Kind() const = 0;
    virtual bool get_IsSorted() const = 0;
    virtual bool IsEqual(smart_ptr<I_Set const> other) const = 0;
    virtual smart_ptr<I_SetIterator> MakeNewIterator() const = 0;

    virtual void Append(unsigned id) = 0;
    virtual bool Include(unsigned id) const = 0;
    virtual void Remove(unsigned id) = 0;
    /// 0 where there is no such position: ask first, as a table takes 0 for its current record.
    virtual unsigned operator()(unsigned position) const = 0;

    virtual void AppendSorted_123(unsigned* begin, unsigned* end) = 0;
    virtual void AppendSorted_321(unsigned* stop, unsigned* last) = 0;
    virtual void AppendSortedRange(unsigned const* begin, unsigned const* end) = 0;

    virtual void Clear() = 0;
    virtual void SetItemsInRange(unsigned from, unsigned to) = 0;
    virtual void Sort() = 0;
    virtual smart_ptr<I_Set> Subset(unsigned from, unsigned to) const = 0;

    /// Sorts a wrapped array set, so that records are read in the order of their identifiers.
    virtual void EnsureSortedSetForRead() = 0;
    virtual smart_ptr<I_Set> get_Set() const = 0;

    virtual smart_ptr<I_RowSet> Union(smart_ptr<I_RowSet const> other) const = 0;
    virtual smart_ptr<I_RowSet> Intersection(smart_ptr<I_RowSet const> other) const = 0;
    virtual smart_ptr<I_RowSet> Difference(smart_ptr<I_RowSet const> other) const = 0;
    virtual smart_ptr<I_RowSet> SymmetricDifference(smart_ptr<I_RowSet const> other) const = 0;

    virtual void UnionInPlace(smart_ptr<I_RowSet const> other) = 0;
    virtual void IntersectionInPlace(smart_ptr<I_RowSet const> other) = 0;
    virtual void DifferenceInPlace(smart_ptr<I_RowSet const> other) = 0;
    virtual void SymmetricDifferenceInPlace(smart_ptr<I_RowSet const> other) = 0;
};

}  // namespace qmx
