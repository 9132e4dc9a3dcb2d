#pragma once

#include <atomic>
#include <cstdint>
#include <span>

#include "QMX/publ/Sets/Set.h"
#include "QMX/publ/Sets/SetStorage.h"

namespace qmx {

class BitSet;

/// A set that lists its identifiers in an order of its own and may hold one several times.
///
/// A sorted set is searched by halving, an unsorted one from end to end. Its algebra yields sorted array sets: two
/// array sets combine as multisets, and their empty result is null. Growing beyond 2^32 - 1 identifiers throws
/// `xInternalError`. Pointers into the set last until it is next changed.
class ArraySet : public Set {
public:
    /// The capacities in bytes of all live array sets, summed; a statistic for the host.
    static std::atomic<unsigned> sTotalSize;

    explicit ArraySet(unsigned capacity = 0);
    /// The first `maxCount` identifiers of `bits`.
    ArraySet(BitSet const& bits, unsigned maxCount);
    /// The same for a bit set; a copy of an array set, whatever `maxCount`; else empty.
    ArraySet(smart_ptr<I_Set const> set, unsigned maxCount);

    /// A copy has no spare capacity.
    ArraySet(ArraySet const& other);
    ArraySet(ArraySet&& other) noexcept;
    ArraySet& operator=(ArraySet const& other);
    ArraySet& operator=(ArraySet&& other) noexcept;

    /// Starts again, empty and sorted.
    void InitSelf(unsigned capacity);
    /// Replaces the identifiers with 1 to `n`.
    void InitSelf_BySeq_1N(unsigned n);

    smart_ptr<I_Set> Clone(bool withItems) const override;
    unsigned get_Count() const override { return mCount; }
    bool get_IsEmpty() const override { return mCount == 0; }
    SET_KIND get_Kind() const override { return kArraySet; }
    bool get_IsSorted() const override { return mSorted; }
    smart_ptr<I_SetIterator> MakeNewIterator() const override;

    // Capacity.
    unsigned get_Capacity() const { return static_cast<unsigned>(mStorage.bytes() / sizeof(unsigned)); }
    /// Sets the capacity, dropping the identifiers that no longer fit.
    void Resize(unsigned capacity);
    /// When the set is full, doubles its capacity (10 for an empty one), but not beyond `limit`.
    void Tune(unsigned limit);
    /// Frees the storage.
    void Clear() override { Resize(0); }

    // Direct access.
    unsigned* begin() { return mStorage.data(); }
    unsigned* end() { return begin() + mCount; }
    unsigned const* begin() const { return mStorage.data(); }
    unsigned const* end() const { return begin() + mCount; }
    unsigned operator()(unsigned position) const override;
    /// 0 for an empty set.
    unsigned front() const { return (*this)(1); }
    unsigned back() const { return (*this)(mCount); }
    /// Sorts the set, although it is constant, and returns its identifiers.
    std::span<unsigned const> SortedItems() const;

    /// Announce identifiers that the caller wrote into the storage, within its capacity. The set counts as unsorted.
    void SetItemsCount(unsigned n);
    void CommitAfterAppend(unsigned n) { SetItemsCount(mCount + n); }

    // Adding.
    void Append(unsigned id) override;
    void AppendSorted_123(unsigned* begin, unsigned* end) override;
    void AppendSorted_321(unsigned* stop, unsigned* last) override;
    void AppendSortedRange(unsigned const* begin, unsigned const* end) override;
    void SetItemsInRange(unsigned from, unsigned to) override;
    /// Appends the members of `bits`, which the caller knows to continue the set's order.
    void AppendBitSetPositions(BitSet const& bits);
    /// After these three the set counts as unsorted. `index` counts from 0.
    void AppendItems(unsigned const* ids, unsigned n);
    void AppendItemsReverse(unsigned const* ids, unsigned n);
    void InsertItem(unsigned index, unsigned id);

    // Removing.
    /// Removes one occurrence.
    void Remove(unsigned id) override;
    /// Removes up to `n` identifiers from a 1-based position on.
    void RemoveAt(unsigned position, unsigned n);

    // Searching and comparing.
    void Sort() override { SortedItems(); }
    bool Include(unsigned id) const override { return Find(id) != nullptr; }
    unsigned CountInRange(unsigned from, unsigned to) const override;
    smart_ptr<I_Set> Subset(unsigned from, unsigned to) const override;
    /// Where `id` first stands among the positions `from` to `to` (0 for either end), counting `from` as 1; or 0.
    unsigned FindIndex(unsigned id, unsigned from, unsigned to) const;

    /// An occurrence of `id`, or null. `_ST_alg` finds the first one in the calling thread; `_MT_alg` shares a large
    /// set out to the thread pool and finds any.
    unsigned* FindItem_NotSorted(unsigned id) const;
    unsigned* FindItem_NotSorted_ST_alg(unsigned id) const;
    unsigned* FindItem_NotSorted_MT_alg(unsigned id) const;

    /// The order does not matter; repeats do.
    bool IsEqual(smart_ptr<I_Set const> other) const override;
    bool IsEqual(ArraySet const& other) const;
    bool IsEqual(BitSet const& other) const;
    /// Whether this set holds each member of `other`, a set without repeats, once and nothing else.
    bool ListsExactly(I_Set const& other) const;

    // The algebra of two array sets. `other` and `b` may be null; an unknown operation gives null.
    static smart_ptr<ArraySet> MakeOperation(smart_ptr<ArraySet> a, SetOperation operation, smart_ptr<ArraySet> b);
    smart_ptr<ArraySet> UnionWithArraySet(smart_ptr<ArraySet const> other) const;
    smart_ptr<ArraySet> IntersectionWithArraySet(smart_ptr<ArraySet const> other) const;
    smart_ptr<ArraySet> DifferenceWithArraySet(smart_ptr<ArraySet const> other) const;
    smart_ptr<ArraySet> SymmetricDifferenceWithArraySet(smart_ptr<ArraySet const> other) const;

    /// Throws `xInternalError` when the packet's identifiers do not fit the capacity that it announces.
    void From(I_PacketRcv* packet, bool block) override;
    void To(I_PacketSnd* packet, bool block) const override;

    /// `count` as a capacity; throws the overflow error when it is too large for one.
    static unsigned CheckedCapacity(uint64_t count);

private:
    /// Longer fills and searches are shared out to the thread pool in chunks of this many identifiers.
    static constexpr unsigned kChunkIds = 1'000'000;

    using Storage = details::SetStorage<unsigned, sTotalSize>;

    /// Both return the storage that they replaced, if any, for a caller who may still be reading from it.
    Storage Reallocate(unsigned capacity);
    Storage MakeRoom(uint64_t n);

    void GrowIfFull();
    void AppendCopy(unsigned const* ids, uint64_t n);
    void AppendMembers(BitSet const& bits, unsigned n);
    unsigned const* Find(unsigned id) const;

    smart_ptr<I_Set> Combine(SetOperation operation, I_Set const& other) const override;
    void CombineInPlace(SetOperation operation, I_Set const& other) override;
    smart_ptr<ArraySet> CombineWithArray(SetOperation operation, ArraySet const* other) const;
    smart_ptr<ArraySet> CombineWithBits(SetOperation operation, BitSet const& other) const;

    Storage mStorage;
    unsigned mCount = 0;
    mutable bool mSorted = true;
};

/// Walks an array set in rows of `width` identifiers; the current identifier is the first of its row.
class ArraySetIterator : public SetIterator {
public:
    ArraySetIterator() = default;
    explicit ArraySetIterator(ArraySet const& set, unsigned width = 1) : mSet(&set), mWidth(width) {}

    smart_ptr<I_Set const> get_Set() const override { return mSet; }
    unsigned operator*() const override { return Holds(mIndex) ? mSet->begin()[mIndex] : kNoRecord; }
    /// Copies the current row to `out`, with zeros where the set has ended.
    void ReadRow(unsigned* out) const;

    bool First() override { return MoveTo(0); }
    bool Last() override { return MoveTo(Count() - mWidth); }
    bool Next() override { return MoveTo(mIndex + mWidth); }
    bool Prev() override { return MoveTo(mIndex - mWidth); }
    /// Where there is no such row, the iterator stands on no identifier.
    bool GoTo(unsigned row) override;

private:
    int64_t Count() const { return mSet ? mSet->get_Count() : 0; }
    bool Holds(int64_t index) const { return index >= 0 && index < Count(); }
    bool MoveTo(int64_t index);

    smart_ptr<ArraySet const> mSet;
    int64_t mIndex = 0;
    unsigned mWidth = 1;
};

/// Appends the identifiers of `source`, which may be `target` itself.
void Append(smart_ptr<ArraySet> target, smart_ptr<ArraySet> source);

/// Reads `source` as rows of `width` identifiers and returns those whose 1-based numbers `rows` holds, in its order.
/// `n` is the count of `rows`, or 0xFFFFFFFF to have it asked.
smart_ptr<ArraySet> CopyItemsExcept(smart_ptr<ArraySet> source, smart_ptr<I_Set> rows, unsigned width, unsigned n);

/// The same, but returns `source` itself when `rows` is as large as it, and `source` emptied when `rows` is empty.
smart_ptr<ArraySet> RemoveItemsExcept(smart_ptr<ArraySet> source, smart_ptr<I_Set> rows, unsigned width);

}  // namespace qmx
