/*
 * Turns each operation of the set algebra into one call of Apply or ApplyInPlace. These two settle
 * a null operand themselves, counting it as an empty set, and pass a real one to Combine or
 * CombineInPlace of the derived class. The free functions at the end that share the operations'
 * names do no algebra.
 */
#include "QMX/publ/Sets/Set.h"

namespace qmx {

using enum SetOperation;

smart_ptr<I_Set> SetAlgebra::Union(smart_ptr<I_Set const> other) const { return Apply(kUnion, other.get()); }

smart_ptr<I_Set> SetAlgebra::Intersection(smart_ptr<I_Set const> other) const {
    return Apply(kIntersection, other.get());
}

smart_ptr<I_Set> SetAlgebra::Difference(smart_ptr<I_Set const> other) const { return Apply(kDifference, other.get()); }

smart_ptr<I_Set> SetAlgebra::SymmetricDifference(smart_ptr<I_Set const> other) const {
    return Apply(kSymmetricDifference, other.get());
}

void SetAlgebra::UnionInPlace(smart_ptr<I_Set const> other) { ApplyInPlace(kUnion, other.get()); }

void SetAlgebra::IntersectionInPlace(smart_ptr<I_Set const> other) { ApplyInPlace(kIntersection, other.get()); }

void SetAlgebra::DifferenceInPlace(smart_ptr<I_Set const> other) { ApplyInPlace(kDifference, other.get()); }

void SetAlgebra::SymmetricDifferenceInPlace(smart_ptr<I_Set const> other) {
    ApplyInPlace(kSymmetricDifference, other.get());
}

// For {3, 5} and a null operand, the intersection comes back as null and not as an empty set,
// while the other three operations give a full clone {3, 5}.
smart_ptr<I_Set> SetAlgebra::Apply(SetOperation operation, I_Set const* other) const {
    if (other) return Combine(operation, *other);
    return operation == kIntersection ? nullptr : Clone(true);
}

// Only the intersection has work to do for a null operand: the other three leave the items as they
// are.
void SetAlgebra::ApplyInPlace(SetOperation operation, I_Set const* other) {
    if (other)
        CombineInPlace(operation, *other);
    else if (operation == kIntersection)
        Clear();
}

// Backwards, `ids` must point at the last item: with `n` = 3 the reads are ids[0], ids[-1] and
// ids[-2].
void AppendItems(smart_ptr<I_Set> set, unsigned const* ids, unsigned n, bool forward) {
    for (unsigned i = 0; i < n; ++i) set->Append(*(forward ? ids + i : ids - i));
}

smart_ptr<I_Set> Union(smart_ptr<I_Set const>, smart_ptr<I_Set const>) { return nullptr; }

smart_ptr<I_Set> Intersection(smart_ptr<I_Set const>, smart_ptr<I_Set const>) { return nullptr; }

smart_ptr<I_Set> Difference(smart_ptr<I_Set const>, smart_ptr<I_Set const>) { return nullptr; }

smart_ptr<I_Set> SymmetricDifference(smart_ptr<I_Set const>, smart_ptr<I_Set const>) { return nullptr; }

}  // namespace qmx
