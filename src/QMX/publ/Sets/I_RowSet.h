#pragma once

#include "QMX/publ/Sets/I_Set.h"

namespace qmx {

/// A selection of a table's records: a wrapper around one `I_Set`, or around nothing.
///
/// Each operation is that of the wrapped set, where the contracts are given. A row set that wraps nothing is empty,
/// of unknown kind, not sorted and equal to no set; it ignores changes and gives null for iterators, subsets and the
/// results of the algebra.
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
