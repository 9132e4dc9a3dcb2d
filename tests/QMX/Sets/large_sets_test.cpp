/*
 * Pushes bit and array sets with millions of entries through their bulk operations, with no pool
 * installed by the test, on three workers, and from a task on a pool's only worker. The global
 * gpThreadPool decides which, so each pool is declared before the hook that installs it and
 * outlives that hook.
 */
#include <gmock/gmock.h>

#include "QMX/publ/Threads/ThreadPool.h"
#include "tests/QMX/Sets/sample_sets.h"
#include "tests/support/qmx/ScopedHook.h"

namespace qmx::test {
namespace {

/// Takes every path that counts, copies, fills or searches in chunks.
void ExerciseLargeSets() {
    constexpr unsigned kBits = 100'000'000;
    Bits bits(kBits);
    bits.SetBits(3, kBits - 1);
    Bits copy(bits);
    EXPECT_EQ(copy.CountBits_1(), kBits - 3);
    copy.ClearBits(5, kBits - 2);
    bits.IntersectionInPlace(copy);
    EXPECT_EQ(bits.get_Count(), 3u);
    EXPECT_TRUE(bits.IsSet(3) && bits.IsSet(4) && bits.IsSet(kBits - 1));

    constexpr unsigned kIds = 3'000'000;
    BitSet full(kIds);
    full.get_Bits().SetAll();
    ArraySet ids(full, kIds);
    // Appending 7 after 3000000 breaks the ascending order, which the unsorted search below relies
    // on.
    ids.Append(7);
    ASSERT_FALSE(ids.get_IsSorted());
    for (unsigned id : {1u, 1'000'000u, 1'000'001u, kIds}) EXPECT_EQ(ids.FindItem_NotSorted(id), ids.begin() + id - 1);
    EXPECT_FALSE(ids.Include(kIds + 1));
    EXPECT_EQ(ids.begin()[ids.get_Capacity() - 1], 0u);
}

TEST(LargeSets, WorkWithoutAPool) { ExerciseLargeSets(); }

TEST(LargeSets, WorkOnAPool) {
    ThreadPool pool(3);
    ScopedHook const installed(gpThreadPool, &pool);
    ExerciseLargeSets();
}

TEST(LargeSets, WorkInsideATaskOfAPoolWithOneWorker) {
    ThreadPool pool(1);
    ScopedHook const installed(gpThreadPool, &pool);
    // The only worker is busy with this task, so the work must not wait for another worker to take
    // its chunks.
    kasync(ExerciseLargeSets).get();
}

TEST(LargeSets, StartNoChunkOnceTheWorkIsDone) {
    ThreadPool pool(1);
    ScopedHook const installed(gpThreadPool, &pool);
    std::atomic<int> started = 0;
    // With two started, both threads may pass the check before either counts, which makes four.
    details::ForEachChunk(100, 1, [&](size_t, size_t) { ++started; }, [&] { return started >= 3; });
    EXPECT_LE(started, 4) << "the worker and this thread may each start a last one";
}

}  // namespace
}  // namespace qmx::test
