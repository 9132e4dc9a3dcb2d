/*
 * Answers for a bit set of all ones or all zeros from its kind and maximum alone. Its members are
 * the run from 1 to `get_Count()`, so counting, comparing and iterating need only arithmetic,
 * while `NewBitSet` does the combining. Calls that would change the set throw.
 */
#include "QMX/publ/Sets/BitSet_01.h"

#include <algorithm>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/NewBitSet.h"

namespace qmx {
namespace {

/// The name under which the refusals are reported.
constexpr char kSourceName[] = "QMX/publ/Sets/QMX_BitSet_01";

}  // namespace

smart_ptr<I_Set> BitSet_01::Clone(bool) const { return make_smart<BitSet_01>(*this); }

bool BitSet_01::IsEqual(smart_ptr<I_Set const> other) const {
    if (auto const* bits = dynamic_cast<BitSet const*>(other.get())) return IsEqual(*bits);
    if (auto const* array = dynamic_cast<ArraySet const*>(other.get())) return IsEqual(*array);
    auto const* twin = dynamic_cast<BitSet_01 const*>(other.get());
    return twin && IsEqual(*twin);
}

bool BitSet_01::IsEqual(BitSet const& other) const {
    // The count here is either 0 or the maximum, and a bit set with such a count has just one
    // possible content, so no bits need comparing.
    return mMaximum == other.get_MaxValue() && get_Count() == other.get_Count();
}

bool BitSet_01::IsEqual(ArraySet const& other) const { return other.ListsExactly(*this); }

bool BitSet_01::IsEqual(BitSet_01 const& other) const {
    return mMaximum == other.mMaximum && get_Count() == other.get_Count();
}

smart_ptr<I_SetIterator> BitSet_01::MakeNewIterator() const { return make_smart<BitSetIterator_01>(*this); }

unsigned BitSet_01::operator()(unsigned) const { return mKind == kAllOnes ? 1 : kNoRecord; }

unsigned BitSet_01::CountInRange(unsigned from, unsigned to) const {
    // With all ones and a maximum of 10, the range 8 to 20 is cut to 8 to 10 and gives 3. For all
    // zeros `to` becomes 0, and the result is 0.
    to = std::min(to, get_Count());
    return from == 0 || from > to ? 0 : to - from + 1;
}

void BitSet_01::Append(unsigned) {
    ThrowInternalError(kErrNotImplemented, kSourceName, __func__, __LINE__, "BitSet_01::Append");
}

void BitSet_01::Remove(unsigned) {
    ThrowInternalError(kErrNotImplemented, kSourceName, __func__, __LINE__, "BitSet_01::Remove");
}

void BitSet_01::DoNotCallThisMethod() { ThrowInternalError(kErrNotImplemented, kSourceName, __func__, __LINE__, ""); }

smart_ptr<I_Set> BitSet_01::Combine(SetOperation operation, I_Set const& other) const {
    if (auto const* bits = dynamic_cast<BitSet const*>(&other)) return NewBitSet(operation, *this, *bits);
    if (auto const* array = dynamic_cast<ArraySet const*>(&other)) return NewBitSet(operation, *this, *array);
    return nullptr;
}

bool BitSetIterator_01::GoTo(unsigned position) {
    // A refused move leaves the position as it was. `Next` at the last member asks for one above
    // the count and `Prev` at 1 asks for 0; `Include` rejects both.
    if (!mSet->Include(position)) return false;
    mPosition = position;
    return true;
}

}  // namespace qmx
