#include "QMX/publ/Sets/RowSet.h"

#include <algorithm>
#include <climits>
#include <functional>
#include <typeinfo>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"

namespace qmx {
namespace {

smart_ptr<I_Set> SetOf(smart_ptr<I_RowSet const> const& rows) { return rows ? rows->get_Set() : nullptr; }

smart_ptr<Set> NewSetOfKind(unsigned kind) {
    if (kind == kBitSet) return make_smart<BitSet>(0);
    if (kind == kArraySet) return make_smart<ArraySet>(0);
    return nullptr;
}

unsigned LargestOf(unsigned const* begin, unsigned const* end) {
    return begin < end ? *std::max_element(begin, end) : kNoRecord;
}

unsigned LargestOf(I_Set const* set) { return set ? set->MakeNewIterator()->LastItem() : kNoRecord; }

/// Drops the identifiers from `end` on. A sorted set stays one.
void CutAt(ArraySet& set, unsigned const* end) { set.RemoveAt(end - set.begin() + 1, set.end() - end); }

/// Leaves each identifier once, in ascending order.
void Normalise(ArraySet& set) {
    set.Sort();
    CutAt(set, std::unique(set.begin(), set.end()));
}

/// The set as the algebra may read it, which sorts array sets and counts repeats: a copy, if it would do either. On its
/// right it takes no all-or-none sets.
smart_ptr<I_Set const> Operand(smart_ptr<I_Set const> set) {
    if (set && set->get_Kind() == kBitSet_01) {
        auto const bits = make_smart<BitSet>(set->get_Count());
        bits->get_Bits().SetAll();
        return bits;
    }
    auto const* array = dynamic_cast<ArraySet const*>(set.get());
    if (!array || std::adjacent_find(array->begin(), array->end(), std::greater_equal()) == array->end()) return set;
    auto const copy = make_smart<ArraySet>(*array);
    Normalise(*copy);
    return copy;
}

/// The same for what `set` is to take in. A bit set takes all of another one, but of an array set only what it has room
/// for.
smart_ptr<I_Set const> Addition(I_Set const* set, smart_ptr<I_Set const> const& other) {
    smart_ptr<I_Set const> const operand = Operand(other);
    smart_ptr<ArraySet const> const array = dynamic_cast<ArraySet const*>(operand.get());
    if (!set || set->get_Kind() == kArraySet || !array) return operand;
    // The symmetric difference of an empty one is a copy of the operand, which is to be no larger than it must.
    if (typeid(*set) == typeid(BitSet) && !set->get_IsEmpty() &&
        array->back() <= static_cast<BitSet const*>(set)->get_MaxValue())
        return operand;
    return make_smart<BitSet>(array->back(), array);
}

/// An operation of the algebra as a new selection, whose kind is that of `set`.
smart_ptr<I_RowSet> Combined(smart_ptr<I_Set const> const& set,
                             smart_ptr<I_Set> (I_Set::*operation)(smart_ptr<I_Set const>) const,
                             smart_ptr<I_Set const> const& operand) {
    smart_ptr<I_Set const> const left = set ? set : make_smart<ArraySet>();
    return MakeNewRowSet(((operand ? Operand(left) : left).get()->*operation)(operand));
}

void Change(I_Set& set, void (I_Set::*operation)(smart_ptr<I_Set const>), smart_ptr<I_Set const> const& operand) {
    if (auto* const array = dynamic_cast<ArraySet*>(&set); array && operand) Normalise(*array);
    (set.*operation)(operand);
}

}  // namespace

smart_ptr<I_RowSet> RowSet::Clone(bool withItems) const {
    return make_smart<RowSet>(mSet ? mSet->Clone(withItems) : nullptr);
}

bool RowSet::IsEqual(smart_ptr<I_Set const> other) const {
    auto const* bits = dynamic_cast<BitSet const*>(mSet.get());
    auto const* otherBits = dynamic_cast<BitSet const*>(other.get());
    if (!bits || !otherBits) return mSet && mSet->IsEqual(std::move(other));
    auto const words = bits->get_Bits().get_Words(), otherWords = otherBits->get_Bits().get_Words();
    size_t const shared = std::min(words.size(), otherWords.size());
    return get_Count() == otherBits->get_Count() && std::ranges::equal(words.first(shared), otherWords.first(shared));
}

void RowSet::MakeRoom(unsigned largest) {
    if (!mSet) mSet = make_smart<ArraySet>();
    auto* const set = mSet->get_Kind() == kBitSet ? dynamic_cast<BitSet*>(mSet.get()) : nullptr;
    if (!set || largest <= set->get_MaxValue()) return;
    // With an eighth to spare, so that adding new records one by one copies the bits only now and then.
    Bits larger(std::min<uint64_t>(uint64_t{largest} + largest / 8, UINT_MAX));
    larger = set->get_Bits();
    larger.swap(set->get_Bits());
}

void RowSet::Append(unsigned id) {
    MakeRoom(id);
    mSet->Append(id);
}

void RowSet::Remove(unsigned id) {
    if (!mSet) return;
    mSet->Remove(id);
    if (!mSet->Include(id)) return;
    if (auto* const array = dynamic_cast<ArraySet*>(mSet.get()))
        CutAt(*array, std::remove(array->begin(), array->end(), id));
}

void RowSet::AppendSorted_123(unsigned* begin, unsigned* end) {
    MakeRoom(LargestOf(begin, end));
    mSet->AppendSorted_123(begin, end);
}

void RowSet::AppendSorted_321(unsigned* stop, unsigned* last) {
    MakeRoom(LargestOf(stop + 1, last + 1));
    mSet->AppendSorted_321(stop, last);
}

void RowSet::AppendSortedRange(unsigned const* begin, unsigned const* end) {
    MakeRoom(LargestOf(begin, end));
    mSet->AppendSortedRange(begin, end);
}

void RowSet::Clear() {
    if (mSet) mSet->Clear();
}

void RowSet::SetItemsInRange(unsigned from, unsigned to) {
    MakeRoom(from <= to ? to : kNoRecord);
    mSet->SetItemsInRange(from, to);
}

void RowSet::Sort() {
    if (mSet) mSet->Sort();
}

smart_ptr<I_Set> RowSet::Subset(unsigned from, unsigned to) const {
    if (auto const* bits = dynamic_cast<BitSet const*>(mSet.get())) return ArraySet(*bits, to).Subset(from, to);
    return mSet ? mSet->Subset(from, to) : nullptr;
}

void RowSet::EnsureSortedSetForRead() {
    if (get_Kind() == kArraySet) mSet->Sort();
}

smart_ptr<I_RowSet> RowSet::Union(smart_ptr<I_RowSet const> other) const {
    return Combined(mSet, &I_Set::Union, Addition(mSet.get(), SetOf(other)));
}

smart_ptr<I_RowSet> RowSet::Intersection(smart_ptr<I_RowSet const> other) const {
    return Combined(mSet, &I_Set::Intersection, Operand(SetOf(other)));
}

smart_ptr<I_RowSet> RowSet::Difference(smart_ptr<I_RowSet const> other) const {
    return Combined(mSet, &I_Set::Difference, Operand(SetOf(other)));
}

smart_ptr<I_RowSet> RowSet::SymmetricDifference(smart_ptr<I_RowSet const> other) const {
    return Combined(mSet, &I_Set::SymmetricDifference, Addition(mSet.get(), SetOf(other)));
}

void RowSet::UnionInPlace(smart_ptr<I_RowSet const> other) {
    smart_ptr<I_Set const> const operand = Operand(SetOf(other));
    MakeRoom(LargestOf(operand.get()));
    Change(*mSet, &I_Set::UnionInPlace, operand);
}

void RowSet::IntersectionInPlace(smart_ptr<I_RowSet const> other) {
    if (mSet) Change(*mSet, &I_Set::IntersectionInPlace, Operand(SetOf(other)));
}

void RowSet::DifferenceInPlace(smart_ptr<I_RowSet const> other) {
    if (mSet) Change(*mSet, &I_Set::DifferenceInPlace, Operand(SetOf(other)));
}

void RowSet::SymmetricDifferenceInPlace(smart_ptr<I_RowSet const> other) {
    smart_ptr<I_Set const> const operand = Operand(SetOf(other));
    MakeRoom(LargestOf(operand.get()));
    Change(*mSet, &I_Set::SymmetricDifferenceInPlace, operand);
}

void RowSet::From(I_PacketRcv* packet, bool block) {
    smart_ptr<Set> const received = NewSetOfKind(packet->GetULong());
    if (received) received->From(packet, block);
    mSet = received;
}

void RowSet::To(I_PacketSnd* packet, bool block) const {
    StCountedValue const counted(packet);
    if (!mSet) return packet->PutULong(kUnknownSet);
    auto const* serializable = query<I_Serializable>(mSet);
    if (!serializable) throw xInternalError(kErrNotImplemented, "RowSet", "the set has no packet form");
    serializable->To(packet, block);
}

smart_ptr<I_RowSet> MakeNewRowSet(smart_ptr<I_Set> set) {
    return make_smart<RowSet>(set ? std::move(set) : make_smart<ArraySet>());
}

smart_ptr<ArraySet> toArraySet(smart_ptr<I_RowSet const> rows) { return dynamic_cast<ArraySet*>(SetOf(rows).get()); }

smart_ptr<BitSet> toBitSet(smart_ptr<I_RowSet const> rows) { return dynamic_cast<BitSet*>(SetOf(rows).get()); }

void Append(smart_ptr<I_RowSet> target, smart_ptr<I_RowSet> source) {
    auto const to = toArraySet(target);
    auto const from = toArraySet(source);
    if (to && from) return Append(to, from);
    smart_ptr<I_SetIterator> const ids = target && source ? source->MakeNewIterator() : nullptr;
    for (bool more = ids && ids->First(); more; more = ids->Next()) target->Append(**ids);
}

}  // namespace qmx
