#include "QMX/publ/Sets/RowSet.h"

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

}  // namespace

smart_ptr<I_RowSet> RowSet::Clone(bool withItems) const {
    return make_smart<RowSet>(mSet ? mSet->Clone(withItems) : nullptr);
}

void RowSet::Append(unsigned id) {
    if (mSet) mSet->Append(id);
}

void RowSet::Remove(unsigned id) {
    if (mSet) mSet->Remove(id);
}

void RowSet::AppendSorted_123(unsigned* begin, unsigned* end) {
    if (mSet) mSet->AppendSorted_123(begin, end);
}

void RowSet::AppendSorted_321(unsigned* stop, unsigned* last) {
    if (mSet) mSet->AppendSorted_321(stop, last);
}

void RowSet::AppendSortedRange(unsigned const* begin, unsigned const* end) {
    if (mSet) mSet->AppendSortedRange(begin, end);
}

void RowSet::Clear() {
    if (mSet) mSet->Clear();
}

void RowSet::SetItemsInRange(unsigned from, unsigned to) {
    if (mSet) mSet->SetItemsInRange(from, to);
}

void RowSet::Sort() {
    if (mSet) mSet->Sort();
}

smart_ptr<I_Set> RowSet::Subset(unsigned from, unsigned to) const { return mSet ? mSet->Subset(from, to) : nullptr; }

void RowSet::EnsureSortedSetForRead() {
    if (get_Kind() == kArraySet) mSet->Sort();
}

smart_ptr<I_RowSet> RowSet::Union(smart_ptr<I_RowSet const> other) const {
    return mSet ? MakeNewRowSet(mSet->Union(SetOf(other))) : nullptr;
}

smart_ptr<I_RowSet> RowSet::Intersection(smart_ptr<I_RowSet const> other) const {
    return mSet ? MakeNewRowSet(mSet->Intersection(SetOf(other))) : nullptr;
}

smart_ptr<I_RowSet> RowSet::Difference(smart_ptr<I_RowSet const> other) const {
    return mSet ? MakeNewRowSet(mSet->Difference(SetOf(other))) : nullptr;
}

smart_ptr<I_RowSet> RowSet::SymmetricDifference(smart_ptr<I_RowSet const> other) const {
    return mSet ? MakeNewRowSet(mSet->SymmetricDifference(SetOf(other))) : nullptr;
}

void RowSet::UnionInPlace(smart_ptr<I_RowSet const> other) {
    if (mSet) mSet->UnionInPlace(SetOf(other));
}

void RowSet::IntersectionInPlace(smart_ptr<I_RowSet const> other) {
    if (mSet) mSet->IntersectionInPlace(SetOf(other));
}

void RowSet::DifferenceInPlace(smart_ptr<I_RowSet const> other) {
    if (mSet) mSet->DifferenceInPlace(SetOf(other));
}

void RowSet::SymmetricDifferenceInPlace(smart_ptr<I_RowSet const> other) {
    if (mSet) mSet->SymmetricDifferenceInPlace(SetOf(other));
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

smart_ptr<I_RowSet> MakeNewRowSet(smart_ptr<I_Set> set) { return set ? make_smart<RowSet>(std::move(set)) : nullptr; }

smart_ptr<ArraySet> toArraySet(smart_ptr<I_RowSet const> rows) { return dynamic_cast<ArraySet*>(SetOf(rows).get()); }

smart_ptr<BitSet> toBitSet(smart_ptr<I_RowSet const> rows) { return dynamic_cast<BitSet*>(SetOf(rows).get()); }

void Append(smart_ptr<I_RowSet> target, smart_ptr<I_RowSet> source) {
    auto const to = toArraySet(target);
    auto const from = toArraySet(source);
    if (to && from) Append(to, from);
}

}  // namespace qmx
