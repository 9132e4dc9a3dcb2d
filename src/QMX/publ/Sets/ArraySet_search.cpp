/*
 * Finds, counts and compares the identifiers of an array set. The sorted flag picks the method:
 * binary search if it is set, otherwise a linear scan, which is split into chunks for large arrays
 * when there is a thread pool. Comparisons need ordered identifiers and take them from a sorted
 * copy, so that neither set is rearranged.
 */
#include <algorithm>
#include <functional>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/Kernels/simd.h"
#include "QMX/publ/Threads/ThreadPool.h"

namespace qmx {
namespace {

unsigned const* FindInSorted(unsigned const* begin, unsigned const* end, unsigned id) {
    unsigned const* const found = std::lower_bound(begin, end, id);
    return found != end && *found == id ? found : nullptr;
}

/// The identifiers of `set` in ascending order, leaving its own order alone; `spare` holds them when it is unsorted.
std::span<unsigned const> InOrder(ArraySet const& set, ArraySet& spare) {
    // The span points into `set` or `spare`, so `spare` must outlive it.
    return (set.get_IsSorted() ? set : (spare = set)).SortedItems();
}

}  // namespace

std::span<unsigned const> ArraySet::SortedItems() const {
    // This sorts the set's own storage although the method is const, so pointers and positions
    // taken earlier may then refer to other identifiers.
    if (!mSorted && mCount != 0) {
        std::sort(mStorage.data(), mStorage.data() + mCount);
        mSorted = true;
    }
    return {begin(), end()};
}

unsigned const* ArraySet::Find(unsigned id) const {
    return mSorted ? FindInSorted(begin(), end(), id) : FindItem_NotSorted(id);
}

unsigned* ArraySet::FindItem_NotSorted(unsigned id) const {
    return gpThreadPool && mCount > kChunkIds ? FindItem_NotSorted_MT_alg(id) : FindItem_NotSorted_ST_alg(id);
}

unsigned* ArraySet::FindItem_NotSorted_ST_alg(unsigned id) const { return simd::FindItem(mStorage.data(), end(), id); }

unsigned* ArraySet::FindItem_NotSorted_MT_alg(unsigned id) const {
    std::atomic<unsigned*> result = nullptr;
    // Several chunks may hold the identifier. The last one to store its match wins, so the result
    // is some occurrence, not necessarily the first.
    auto const search = [&](size_t offset, size_t length) {
        unsigned* const first = mStorage.data() + offset;
        if (unsigned* const found = simd::FindItem(first, first + length, id)) result = found;
    };
    details::ForEachChunk(mCount, kChunkIds, std::cref(search), [&] { return result != nullptr; });
    return result;
}

unsigned ArraySet::FindIndex(unsigned id, unsigned from, unsigned to) const {
    // Positions count from 1 and include both ends. A `to` of 0 or past the end means the last
    // item. For an empty set `to` stays 0, and the next check returns.
    from = std::max(from, 1u);
    if (to == 0 || to > mCount) to = mCount;
    if (from > to) return 0;
    unsigned* const first = mStorage.data() + (from - 1);
    unsigned const* const stop = begin() + to;
    unsigned const* const found = mSorted ? FindInSorted(first, stop, id) : simd::FindItem(first, stop, id);
    return found ? found - first + 1 : 0;
}

unsigned ArraySet::CountInRange(unsigned from, unsigned to) const {
    if (from > to) return 0;
    // Repeats count: in {2,4,4,7} the range 3 to 4 spans indices 1 to 3, which makes 2.
    if (mSorted) return std::upper_bound(begin(), end(), to) - std::lower_bound(begin(), end(), from);
    return std::count_if(begin(), end(), [=](unsigned id) { return from <= id && id <= to; });
}

bool ArraySet::IsEqual(smart_ptr<I_Set const> other) const {
    if (auto const* array = dynamic_cast<ArraySet const*>(other.get())) return IsEqual(*array);
    auto const* bits = dynamic_cast<BitSet const*>(other.get());
    return bits && IsEqual(*bits);
}

bool ArraySet::IsEqual(ArraySet const& other) const {
    ArraySet spare, otherSpare;
    // Order is ignored but repeats are not: {3,1,1} equals {1,3,1}, not {1,3,3}. Unequal counts
    // settle the matter before anything is copied or sorted.
    return mCount == other.mCount && std::ranges::equal(InOrder(*this, spare), InOrder(other, otherSpare));
}

bool ArraySet::IsEqual(BitSet const& other) const { return ListsExactly(other); }

bool ArraySet::ListsExactly(I_Set const& other) const {
    // Equal counts and full membership prove equality only without repeats: {1,1} passes both
    // tests against {1,2}, and the search for equal neighbours then rejects it.
    if (mCount != other.get_Count()) return false;
    if (!std::all_of(begin(), end(), [&](unsigned id) { return other.Include(id); })) return false;
    ArraySet spare;
    auto const ids = InOrder(*this, spare);
    return std::ranges::adjacent_find(ids) == ids.end();
}

}  // namespace qmx
