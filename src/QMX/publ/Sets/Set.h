#pragma once

#include "QMX/publ/Base/ForeignPlugin.h"
#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Sets/I_Set.h"
#include "QMX/publ/Sets/SetOperation.h"

namespace qmx {

/// What `operator()` refers to where a set has no identifier.
inline constexpr unsigned kNoRecord = 0;

/// Reduces the eight operations of the algebra to two, and answers for a null operand.
class SetAlgebra : public I_Set {
public:
    smart_ptr<I_Set> Union(smart_ptr<I_Set const> other) const override;
    smart_ptr<I_Set> Intersection(smart_ptr<I_Set const> other) const override;
    smart_ptr<I_Set> Difference(smart_ptr<I_Set const> other) const override;
    smart_ptr<I_Set> SymmetricDifference(smart_ptr<I_Set const> other) const override;

    void UnionInPlace(smart_ptr<I_Set const> other) override;
    void IntersectionInPlace(smart_ptr<I_Set const> other) override;
    void DifferenceInPlace(smart_ptr<I_Set const> other) override;
    void SymmetricDifferenceInPlace(smart_ptr<I_Set const> other) override;

protected:
    smart_ptr<I_Set> Apply(SetOperation operation, I_Set const* other) const;
    virtual void ApplyInPlace(SetOperation operation, I_Set const* other);

private:
    virtual smart_ptr<I_Set> Combine(SetOperation operation, I_Set const& other) const = 0;
    virtual void CombineInPlace(SetOperation operation, I_Set const& other) = 0;
};

/// The base of the sets that store their identifiers. `To` writes the set's kind and then its items; `From` reads only
/// the items, because the reader needed the kind to make the set. After a failed `From` the set is as it was.
class Set : public Implements<SetAlgebra, I_Serializable, ForeignPlugin_imp> {};

/// The base of the iterators.
class SetIterator : public Implements<I_SetIterator, ForeignPlugin_imp> {
public:
    unsigned FirstItem() override { return First() ? **this : kNoRecord; }
    unsigned LastItem() override { return Last() ? **this : kNoRecord; }
    unsigned NextItem() override { return Next() ? **this : kNoRecord; }
    unsigned PrevItem() override { return Prev() ? **this : kNoRecord; }
};

/// Appends `n` identifiers to `set` (never null), reading upwards from `ids`, or downwards when not `forward`.
void AppendItems(smart_ptr<I_Set> set, unsigned const* ids, unsigned n, bool forward);

/// These give null for any operands: the algebra is done by the members of the left operand.
smart_ptr<I_Set> Union(smart_ptr<I_Set const> left, smart_ptr<I_Set const> right);
smart_ptr<I_Set> Intersection(smart_ptr<I_Set const> left, smart_ptr<I_Set const> right);
smart_ptr<I_Set> Difference(smart_ptr<I_Set const> left, smart_ptr<I_Set const> right);
smart_ptr<I_Set> SymmetricDifference(smart_ptr<I_Set const> left, smart_ptr<I_Set const> right);

}  // namespace qmx
