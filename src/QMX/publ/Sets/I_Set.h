#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_SetIterator;

enum SET_KIND : unsigned { kUnknownSet = 0, kBitSet = 1, kArraySet = 2, kBitSet_01 = 3 };

/// A selection of record identifiers, which count from 1.
///
/// A set is not locked. Its iterators hold a reference to it, so a set that is iterated must live in a `smart_ptr`.
class I_Set : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Set;

    /// A new set of the same class: a copy, or an empty one of the same capacity.
    virtual smart_ptr<I_Set> Clone(bool withItems) const = 0;

    virtual unsigned get_Count() const = 0;
    virtual bool get_IsEmpty() const = 0;
    virtual SET_KIND get_Kind() const = 0;
    /// Whether the identifiers are known to be in ascending order.
    virtual bool get_IsSorted() const = 0;
    virtual bool IsEqual(smart_ptr<I_Set const> other) const = 0;
    virtual smart_ptr<I_SetIterator> MakeNewIterator() const = 0;

    virtual void Append(unsigned id) = 0;
    virtual bool Include(unsigned id) const = 0;
    virtual void Remove(unsigned id) = 0;
    /// The identifier at a 1-based position, or 0.
    virtual unsigned operator()(unsigned position) const = 0;

    /// Appends the ascending run [begin, end), which the caller knows to continue the set's order.
    virtual void AppendSorted_123(unsigned* begin, unsigned* end) = 0;
    /// The same for the run `last[0]`, `last[-1]`, ... down to but excluding `stop`.
    virtual void AppendSorted_321(unsigned* stop, unsigned* last) = 0;
    /// Appends the ascending run [begin, end); the set is sorted afterwards if the run does continue its order.
    virtual void AppendSortedRange(unsigned const* begin, unsigned const* end) = 0;

    virtual void Clear() = 0;
    /// Adds every identifier from `from` to `to`.
    virtual void SetItemsInRange(unsigned from, unsigned to) = 0;
    virtual void Sort() = 0;
    /// The identifiers at the positions `from` to `to`. Null from a bit set.
    virtual smart_ptr<I_Set> Subset(unsigned from, unsigned to) const = 0;
    /// The number of identifiers from `from` to `to`.
    virtual unsigned CountInRange(unsigned from, unsigned to) const = 0;

    /// A new set, whose kind this set decides. A null operand counts as empty and an empty result may be null; an
    /// operand that is neither an array set nor a bit set gives null. Array sets on either side may be sorted in
    /// place, so no other thread may use them meanwhile. The operand may be this set.
    virtual smart_ptr<I_Set> Union(smart_ptr<I_Set const> other) const = 0;
    virtual smart_ptr<I_Set> Intersection(smart_ptr<I_Set const> other) const = 0;
    virtual smart_ptr<I_Set> Difference(smart_ptr<I_Set const> other) const = 0;
    virtual smart_ptr<I_Set> SymmetricDifference(smart_ptr<I_Set const> other) const = 0;

    /// The same, changing this set. An operand that is neither an array set nor a bit set changes nothing.
    virtual void UnionInPlace(smart_ptr<I_Set const> other) = 0;
    virtual void IntersectionInPlace(smart_ptr<I_Set const> other) = 0;
    virtual void DifferenceInPlace(smart_ptr<I_Set const> other) = 0;
    virtual void SymmetricDifferenceInPlace(smart_ptr<I_Set const> other) = 0;
};

/// Walks a set in its order. It never reads outside the set, even when the set changes meanwhile. Begin by `First` or
/// `Last`: `Next` on a new iterator may skip the first identifier.
class I_SetIterator : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_SetIterator;

    virtual smart_ptr<I_Set const> get_Set() const = 0;
    /// The identifier that the last successful move reached.
    virtual unsigned operator*() const = 0;

    /// Each tells whether the iterator now stands on an identifier. Positions count from 1.
    virtual bool First() = 0;
    virtual bool Last() = 0;
    virtual bool Next() = 0;
    virtual bool Prev() = 0;
    virtual bool GoTo(unsigned position) = 0;

    /// The same moves, returning the identifier reached or 0.
    virtual unsigned FirstItem() = 0;
    virtual unsigned LastItem() = 0;
    virtual unsigned NextItem() = 0;
    virtual unsigned PrevItem() = 0;
};

}  // namespace qmx
