/*
 * Stores identifiers in one contiguous block, with a count and a mark that says whether they are
 * known to be in ascending order. Bulk additions go through `MakeRoom`, which grows the block to
 * just what is needed, while single ones go through `GrowIfFull`, which doubles it. Either may
 * move the block, so pointers are taken afterwards, and a source that may lie in the old block is
 * read before that block is released. Methods that append a run leave the mark alone where the
 * caller vouches for the order.
 */
#include "QMX/publ/Sets/ArraySet.h"

#include <algorithm>
#include <bit>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/Kernels/simd.h"
#include "QMX/publ/Threads/ThreadPool.h"

namespace qmx {
namespace {

// Both count identifiers, not bytes.
constexpr unsigned kFirstCapacity = 100;
constexpr unsigned kFirstTunedCapacity = 10;
constexpr size_t kIdSize = sizeof(unsigned);

/// The bytes to set aside for a capacity: at most a quarter more than it takes, into which a set can grow run by run
/// without being copied each time.
constexpr size_t RoomFor(unsigned capacity) {
    // Rounds up to a multiple of a quarter of the highest power of two in the size. A capacity of
    // 100 takes 400 bytes, the step is 256 / 4 = 64, and the room is 448 bytes, enough for 112
    // identifiers. For 0 the step is 0 and the mask clears everything, which gives 0.
    size_t const bytes = capacity * kIdSize;
    size_t const step = std::bit_floor(bytes) / 4;
    return (bytes + step - 1) & ~(step - 1);
}

}  // namespace

std::atomic<unsigned> ArraySet::sTotalSize{0};

ArraySet::ArraySet(unsigned capacity) : mStorage(capacity * kIdSize, RoomFor(capacity)) {}

ArraySet::ArraySet(BitSet const& bits, unsigned maxCount) : ArraySet(bits.get_Count()) {
    unsigned const n = std::min(bits.get_Count(), maxCount);
    // A bit set with as many members as its highest value has no gaps, so its first `n` members
    // are 1 to `n` and no bits need reading.
    if (bits.get_Count() == bits.get_MaxValue())
        InitSelf_BySeq_1N(n);
    else
        AppendMembers(bits, n);
}

// A null set gives an empty, sorted set; a set of another kind gives an empty one that counts as
// unsorted.
ArraySet::ArraySet(smart_ptr<I_Set const> set, unsigned maxCount) {
    if (auto const* bits = dynamic_cast<BitSet const*>(set.get()))
        *this = ArraySet(*bits, maxCount);
    else if (auto const* array = dynamic_cast<ArraySet const*>(set.get()))
        *this = *array;
    else
        mSorted = !set;
}

ArraySet::ArraySet(ArraySet const& other) : Set(other), mSorted(other.mSorted) {
    AppendCopy(other.begin(), other.mCount);
}

ArraySet::ArraySet(ArraySet&& other) noexcept : Set(other) { *this = std::move(other); }

ArraySet& ArraySet::operator=(ArraySet const& other) {
    // The copy is complete before anything here changes, so a failed allocation leaves this set as
    // it was.
    if (this != &other) *this = ArraySet(other);
    return *this;
}

ArraySet& ArraySet::operator=(ArraySet&& other) noexcept {
    mStorage = std::move(other.mStorage);
    mCount = std::exchange(other.mCount, 0);
    mSorted = std::exchange(other.mSorted, false);
    return *this;
}

void ArraySet::InitSelf(unsigned capacity) { *this = ArraySet(capacity); }

void ArraySet::InitSelf_BySeq_1N(unsigned n) {
    if (n > get_Capacity()) Reallocate(n);
    // Each chunk depends on its offset alone and can be filled in any order: the one at offset
    // 1,000,000 starts with 1,000,001.
    auto const fill = [this](size_t offset, size_t length) { simd::SeqFill(begin() + offset, offset + 1, length); };
    n < kChunkIds ? fill(0, n) : details::ForEachChunk(n, kChunkIds, fill);
    mCount = n;
}

smart_ptr<I_Set> ArraySet::Clone(bool withItems) const {
    return withItems ? make_smart<ArraySet>(*this) : make_smart<ArraySet>(get_Capacity());
}

smart_ptr<I_SetIterator> ArraySet::MakeNewIterator() const { return make_smart<ArraySetIterator>(*this); }

unsigned ArraySet::CheckedCapacity(uint64_t count) {
    if (count > UINT32_MAX) throw xInternalError(kErrInternal, "ArraySet", "storage overflow");
    return static_cast<unsigned>(count);
}

ArraySet::Storage ArraySet::Reallocate(unsigned capacity) {
    Storage old = std::exchange(mStorage, Storage(capacity * kIdSize, RoomFor(capacity)));
    mCount = std::min(mCount, capacity);
    details::CopyBytes(begin(), old.data(), mCount * kIdSize);
    return old;
}

ArraySet::Storage ArraySet::MakeRoom(uint64_t n) {
    unsigned const needed = CheckedCapacity(mCount + n);
    if (needed <= get_Capacity()) return {};
    // Within the same room the block is extended where it stands. From a capacity of 100, growth
    // to 112 stays within 448 bytes, but 113 needs 512 and moves the block.
    if (RoomFor(needed) > RoomFor(get_Capacity())) return Reallocate(needed);
    mStorage.ExtendTo(needed * kIdSize);
    return {};
}

void ArraySet::Resize(unsigned capacity) {
    Reallocate(capacity);
    // The spare places read as zero after a resize; growth through `MakeRoom` does not fill them.
    details::FillBytes(end(), 0, (capacity - mCount) * kIdSize);
}

void ArraySet::Tune(unsigned limit) {
    if (mCount < get_Capacity() || limit <= mCount) return;
    Resize(std::min<uint64_t>(mCount == 0 ? kFirstTunedCapacity : uint64_t{2} * mCount, limit));
}

void ArraySet::GrowIfFull() {
    if (mCount < get_Capacity()) return;
    // Throws when the set already holds 2^32 - 1 identifiers, where the capped doubling below
    // would add no place.
    CheckedCapacity(uint64_t{mCount} + 1);
    Resize(mCount == 0 ? kFirstCapacity : std::min<uint64_t>(uint64_t{2} * mCount, UINT32_MAX));
}

unsigned ArraySet::operator()(unsigned position) const {
    // Position 0 wraps to the largest unsigned value and so fails the same test as a position past
    // the end.
    return position - 1 < mCount ? begin()[position - 1] : kNoRecord;
}

void ArraySet::SetItemsCount(unsigned n) {
    mCount = std::min(n, get_Capacity());
    mSorted = false;
}

void ArraySet::Append(unsigned id) {
    GrowIfFull();
    // An equal identifier keeps the order, since repeats are allowed.
    if (mCount != 0 && end()[-1] > id) mSorted = false;
    begin()[mCount++] = id;
}

void ArraySet::AppendCopy(unsigned const* ids, uint64_t n) {
    // `ids` may point into this very set, so the replaced block has to live until the copy is
    // done.
    Storage const mayHoldIds = MakeRoom(n);
    details::CopyBytes(end(), ids, n * kIdSize);
    mCount += n;
}

void ArraySet::AppendSorted_123(unsigned* begin, unsigned* end) { AppendCopy(begin, end - begin); }

void ArraySet::AppendSorted_321(unsigned* stop, unsigned* last) {
    Storage const mayHoldRun = MakeRoom(last - stop);
    auto n = static_cast<unsigned>(last - stop);
    unsigned* target = end();
    mCount += n;
    simd::ReverseCopy(target, last, n);
}

void ArraySet::AppendSortedRange(unsigned const* begin, unsigned const* end) {
    // Worked out before the append, while `back()` is still the old last identifier. After 2, 5
    // the run 5, 9 keeps the set sorted and the run 4, 9 does not. An empty run is tested first,
    // so `*begin` is not read.
    bool const inOrder = mCount == 0 || (mSorted && (begin == end || back() <= *begin));
    AppendCopy(begin, end - begin);
    mSorted = inOrder;
}

void ArraySet::SetItemsInRange(unsigned from, unsigned to) {
    if (to < from) return;
    // Counted in 64 bits: the range 0 to 2^32 - 1 has 2^32 identifiers, which would wrap to 0 in
    // 32 bits but here makes `MakeRoom` throw.
    uint64_t const n = uint64_t{to} - from + 1;
    MakeRoom(n);
    if (back() > from) mSorted = false;
    simd::SeqFill(end(), from, n);
    mCount += n;
}

void ArraySet::AppendBitSetPositions(BitSet const& bits) { AppendMembers(bits, bits.get_Count()); }

void ArraySet::AppendMembers(BitSet const& bits, unsigned n) {
    MakeRoom(n);
    unsigned* target = end();
    mCount += n;
    unsigned firstOfWord = 1;
    // Bit 0 of the first word stands for identifier 1, so bit 3 of the second word gives 65 + 3 =
    // 68. `rest &= rest - 1` clears the lowest set bit, which yields ascending order. `n` must not
    // exceed the number of members, because it alone ends the walk over the words.
    for (uint64_t const* word = bits.get_Bits().get_Words().data(); n != 0; ++word, firstOfWord += 64)
        for (uint64_t rest = *word; rest != 0 && n != 0; rest &= rest - 1, --n)
            *target++ = firstOfWord + std::countr_zero(rest);
}

void ArraySet::AppendItems(unsigned const* ids, unsigned n) {
    if (!ids || n == 0) return;
    AppendCopy(ids, n);
    mSorted = false;
}

void ArraySet::AppendItemsReverse(unsigned const* ids, unsigned n) {
    unsigned const before = mCount;
    AppendItems(ids, n);
    // Only the new tail is turned round. `before` is a count because a pointer would not survive a
    // move of the block.
    std::reverse(begin() + before, end());
}

void ArraySet::InsertItem(unsigned index, unsigned id) {
    Append(id);
    // Turns the appended identifier into its place: inserting 5 at index 1 of 4, 7, 9 goes from 4,
    // 7, 9, 5 to 4, 5, 7, 9. An index past the end leaves it last.
    std::rotate(begin() + std::min(index, mCount - 1), end() - 1, end());
    mSorted = false;
}

void ArraySet::Remove(unsigned id) {
    if (unsigned const* found = Find(id)) RemoveAt(found - begin() + 1, 1);
}

void ArraySet::RemoveAt(unsigned position, unsigned n) {
    if (position == 0 || position > mCount) return;
    // Cut to what is left from `position` on: with 5 identifiers, position 4 and `n` 10, two go.
    n = std::min(n, mCount - (position - 1));
    std::shift_left(begin() + (position - 1), end(), n);
    mCount -= n;
    if (mCount == 0) mSorted = true;
}

smart_ptr<I_Set> ArraySet::Subset(unsigned from, unsigned to) const {
    to = std::min(to, mCount);
    unsigned const n = from == 0 || from > to ? 0 : to - from + 1;
    auto subset = make_smart<ArraySet>(n);
    // `Append` works out the mark afresh, so positions 2 to 3 of the unsorted 9, 2, 5 give a
    // sorted subset.
    for (unsigned i = 0; i < n; ++i) subset->Append(begin()[from - 1 + i]);
    return subset;
}

void ArraySet::From(I_PacketRcv* packet, bool) {
    unsigned const capacityBytes = packet->GetULong();
    unsigned const usedBytes = capacityBytes == 0 ? 0 : packet->GetULong();
    if (usedBytes > capacityBytes || usedBytes % kIdSize != 0)
        throw xInternalError(kErrInternal, "ArraySet", "the identifiers do not fit the capacity");

    // Filled apart from this set, which keeps its contents if reading throws. The division rounds
    // down, yet the identifiers still fit: 10 bytes announced and 8 used give a capacity of 2.
    ArraySet received(capacityBytes / kIdSize);
    if (usedBytes != 0) {
        packet->GetData(received.begin(), usedBytes);
        received.mCount = usedBytes / kIdSize;
        // The mark is read from the packet first, whatever the order turns out to be, and counts
        // only if the identifiers bear it out, since searches by halving rely on it.
        received.mSorted = packet->GetBoolean() && std::is_sorted(received.begin(), received.end());
    }
    *this = std::move(received);
}

void ArraySet::To(I_PacketSnd* packet, bool) const {
    StCountedValue const counted(packet);
    unsigned const usedBytes = CheckedCapacity(mCount * kIdSize);
    // A capacity too large for the 32-bit field is replaced by the bytes in use, which
    // `CheckedCapacity` has just shown to fit.
    unsigned const capacityBytes = mStorage.bytes() <= UINT32_MAX ? mStorage.bytes() : usedBytes;
    packet->PutULong(kArraySet);
    packet->PutULong(capacityBytes);
    if (capacityBytes == 0) return;
    packet->PutULong(usedBytes);
    if (usedBytes == 0) return;
    packet->PutData(begin(), usedBytes);
    packet->PutBoolean(mSorted);
}

// The count is taken once at the start, so appending 1, 2 to itself ends at 1, 2, 1, 2.
void Append(smart_ptr<ArraySet> target, smart_ptr<ArraySet> source) {
    // By index, because appending to `source` itself moves its storage and its end.
    for (unsigned i = 0, n = source->get_Count(); i < n; ++i) target->Append(source->begin()[i]);
}

}  // namespace qmx
