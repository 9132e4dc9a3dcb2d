/*
 * Pins down the array-backed set of identifiers, which keeps insertion order and repeats and
 * carries a flag saying whether it counts as sorted. Table rows apply one change to a fresh set
 * and compare both contents and flag. Other tests cover growth of the storage, a static tally of
 * its bytes, arithmetic near 32 bits, and iterators that treat the array as a table with rows of
 * fixed width.
 */
#include <set>

#include "tests/QMX/Sets/sample_sets.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

TEST(ArraySet, KnowsWhenItIsSorted) {
    struct Row {
        char const* what;
        Ids start;
        void (*change)(ArraySet&);
        Ids result;
        // The expected flag, which may be false although the items happen to be in order, as the
        // "insert" and "remove one" rows show.
        bool sorted;
    };
    // Static, because the lambdas below must convert to plain function pointers and so cannot
    // capture a local array.
    static unsigned run[]{6, 7, 8};
    for (auto const& row : {
             // A forward run stops before its end pointer, so run to run + 2 adds 6 and 7. The
             // reversed run begins at its second pointer and stops before the first, adding 8 and
             // 7. Insertion takes an index from 0, whereas RemoveAt takes a position from 1 and a
             // count: (2, 2) turns 1, 2, 3, 4 into 1, 4. Remove drops just the first match, so 4,
             // 2, 4 becomes 2, 4.
             Row{"equal neighbours", {5, 7}, [](ArraySet& s) { s.Append(7); }, {5, 7, 7}, true},
             Row{"smaller", {5, 7}, [](ArraySet& s) { s.Append(6); }, {5, 7, 6}, false},
             Row{"sort", {7, 5, 7}, [](ArraySet& s) { s.Sort(); }, {5, 7, 7}, true},
             Row{"run continues", {6}, [](ArraySet& s) { s.AppendSortedRange(run, run + 2); }, {6, 6, 7}, true},
             Row{"run overlaps", {7}, [](ArraySet& s) { s.AppendSortedRange(run, run + 2); }, {7, 6, 7}, false},
             Row{"run on unsorted", {2, 1}, [](ArraySet& s) { s.AppendSortedRange(run, run + 1); }, {2, 1, 6}, false},
             Row{"reversed run", {9}, [](ArraySet& s) { s.AppendSorted_321(run, run + 2); }, {9, 8, 7}, true},
             Row{"range after", {1}, [](ArraySet& s) { s.SetItemsInRange(3, 4); }, {1, 3, 4}, true},
             Row{"range before", {5}, [](ArraySet& s) { s.SetItemsInRange(3, 4); }, {5, 3, 4}, false},
             Row{"items", {1}, [](ArraySet& s) { s.AppendItemsReverse(run, 3); }, {1, 8, 7, 6}, false},
             Row{"insert", {1, 3}, [](ArraySet& s) { s.InsertItem(1, 2); }, {1, 2, 3}, false},
             Row{"remove one", {4, 2, 4}, [](ArraySet& s) { s.Remove(4); }, {2, 4}, false},
             Row{"remove absent", {2, 4}, [](ArraySet& s) { s.Remove(3); }, {2, 4}, true},
             Row{"remove middle", {1, 2, 3, 4}, [](ArraySet& s) { s.RemoveAt(2, 2); }, {1, 4}, true},
             Row{"remove all", {4, 2}, [](ArraySet& s) { s.RemoveAt(1, 2); }, {}, true},
             Row{"bits", {1}, [](ArraySet& s) { s.AppendBitSetPositions(*BitsOf(70, {2, 70})); }, {1, 2, 70}, true},
         }) {
        auto const set = ArrayOf(row.start);
        row.change(*set);
        EXPECT_EQ(Members(set), row.result) << row.what;
        EXPECT_EQ(set->get_IsSorted(), row.sorted) << row.what;
    }
}

TEST(ArraySet, GrowsByItsRulesAndTalliesItsStorage) {
    // The tally is static and may already be non-zero, so the test compares against its starting
    // value.
    unsigned const before = ArraySet::sTotalSize;
    ArraySet set;
    set.Append(1);
    EXPECT_EQ(set.get_Capacity(), 100u);
    set.SetItemsInRange(2, 100);
    // The 101st item no longer fits into 100 places and takes the capacity to 200.
    set.Append(101);
    EXPECT_EQ(set.get_Capacity(), 200u);
    // These 104 items bring the count to 205. That exceeds 200, and the capacity becomes exactly
    // what is needed.
    set.SetItemsInRange(102, 205);
    EXPECT_EQ(set.get_Capacity(), 205u);
    // A request below the count drops no items.
    set.Tune(50);
    EXPECT_EQ(set.get_Count(), 205u);
    set.Tune(300);
    EXPECT_EQ(set.get_Capacity(), 300u);
    // A copy reserves room for its 205 items and does not take over the spare capacity.
    EXPECT_EQ(ArraySet(set).get_Capacity(), 205u);
    // The tally is in bytes, four for each place. The temporary copy above has already given its
    // share back.
    EXPECT_EQ(ArraySet::sTotalSize, before + 300 * 4);
    set.Resize(2);
    EXPECT_EQ(set.back(), 2u);
    set.Clear();
    EXPECT_EQ(ArraySet::sTotalSize, before);
}

TEST(ArraySet, IsSeldomCopiedWhileItGrowsRunByRun) {
    ArraySet set;
    std::set<unsigned*> places;
    for (unsigned id = 1; id < 100'000; id += 10) {
        set.SetItemsInRange(id, id + 9);
        // Collects the distinct addresses of the storage. Ten thousand runs of ten are appended,
        // and fewer than 100 addresses mean that the storage moved rarely compared with the number
        // of runs.
        places.insert(set.begin());
    }
    EXPECT_EQ(set.get_Capacity(), 100'000u);
    EXPECT_LT(places.size(), 100u);
}

TEST(ArraySet, RefusesSizesBeyond32Bits) {
    auto const set = ArrayOf({1});
    auto const overflows = ThrowsCode<xInternalError>(kErrInternal);
    // One item plus 4294967295 more makes 2^32, one beyond what a 32-bit count can hold.
    EXPECT_THAT([&] { set->SetItemsInRange(1, UINT32_MAX); }, overflows);
    // Starting at 0 makes the range itself 2^32 items long, even for an empty set.
    EXPECT_THAT([&] { ArraySet().SetItemsInRange(0, UINT32_MAX); }, overflows);
    // 65536 times 65536 is 2^32, which would wrap to 0 in 32 bits.
    EXPECT_THAT([&] { CopyItemsExcept(set, set, 65536, 65536); }, overflows);
    EXPECT_EQ(Members(set), Ids{1});
}

TEST(ArraySet, AppendsItself) {
    // Room for just two items, so appending the set to itself has to enlarge the storage that is
    // being read.
    auto const set = make_smart<ArraySet>(2);
    set->SetItemsInRange(1, 2);
    Append(set, set);
    // The source pointer leads into the set's own storage. The first three of four items, 1, 2, 1,
    // are added at the end.
    set->AppendItems(set->begin(), 3);
    EXPECT_EQ(Members(set), (Ids{1, 2, 1, 2, 1, 2, 1}));
}

TEST(ArraySet, SearchesAlikeSortedOrNot) {
    // The same items in both orders, with 20, 30, 30 in the middle, so one set of expectations
    // serves the sorted and the unsorted search.
    for (Ids const& ids : {Ids{10, 20, 30, 30, 40}, Ids{40, 20, 30, 30, 10}}) {
        auto const set = ArrayOf(ids);
        EXPECT_TRUE(set->Include(40));
        EXPECT_FALSE(set->Include(25) || set->Include(50));
        EXPECT_EQ(set->CountInRange(20, 39), 3u);
        // A range whose end lies before its start counts nothing.
        EXPECT_EQ(set->CountInRange(30, 20), 0u);
        EXPECT_EQ(set->FindIndex(30, 2, 0), 2u);
        EXPECT_EQ(set->FindIndex(30, 0, 2), 0u);
        // Subset takes positions from 1, both ends included. Position 0 in the next check is
        // invalid and gives an empty set.
        EXPECT_EQ(Members(set->Subset(2, 3)), (Ids{20, 30}));
        EXPECT_TRUE(set->Subset(0, 5)->get_IsEmpty());
    }
}

TEST(ArraySet, TakesALimitedNumberOfIdentifiersFromABitSet) {
    struct Row {
        smart_ptr<I_Set> source;
        unsigned limit;
        Ids result;
    };
    // The limit applies to bit sets: three of 2, 64, 65, 200 are taken, across a word border. An
    // array source is copied whole, even with a limit of 1, and null gives an empty set.
    for (auto const& [source, limit, result] : {
             Row{BitsOf(5, {1, 2, 3, 4, 5}), 3, {1, 2, 3}},
             Row{BitsOf(200, {2, 64, 65, 200}), 3, {2, 64, 65}},
             Row{BitsOf(200, {2, 200}), 9, {2, 200}},
             Row{BitsOf(5, {2}), 0, {}},
             Row{ArrayOf({3, 1}), 1, {3, 1}},
             Row{nullptr, 9, {}},
         })
        EXPECT_EQ(Members(make_smart<ArraySet>(source, limit)), result);
}

TEST(ArraySet, IsReadAndFilteredInRows) {
    auto const table = ArrayOf({11, 12, 21, 22, 31, 32});
    auto const rows = make_smart<ArraySetIterator>(*table, 2);
    // With rows of two, an item read through the iterator is the first column of its row: 31 for
    // the last row.
    EXPECT_EQ(rows->LastItem(), 31u);
    EXPECT_FALSE(rows->Next());
    EXPECT_EQ(rows->PrevItem(), 21u);
    ASSERT_TRUE(rows->GoTo(3));
    unsigned row[2];
    rows->ReadRow(row);
    EXPECT_THAT(row, testing::ElementsAre(31, 32));
    // The operands run from left to right. After the failed GoTo the iterator has no current row,
    // so neither direction finds one.
    EXPECT_FALSE(rows->GoTo(4) || rows->Prev() || rows->Next());

    // Rows are copied in the order in which the second set names them: row 3, then row 1.
    EXPECT_EQ(Members(CopyItemsExcept(table, ArrayOf({3, 1}), 2, UINT32_MAX)), (Ids{31, 32, 11, 12}));
    EXPECT_EQ(Members(RemoveItemsExcept(table, BitsOf(3, {2}), 2)), (Ids{21, 22}));
    EXPECT_THROW(RemoveItemsExcept(table, ArrayOf({4}), 2), xInternalError);
    // The table itself is changed and returned, so keeping no rows empties it.
    EXPECT_EQ(RemoveItemsExcept(table, ArrayOf({}), 2), table);
    EXPECT_TRUE(table->get_IsEmpty());
}

TEST(ArraySet, IteratorOutlivesTheHolderAndSurvivesChanges) {
    auto set = ArrayOf({1, 2});
    auto const iterator = set->MakeNewIterator();
    // Growing from 2 to 1000 items outgrows the old storage, so the iterator must not hold on to
    // an address inside it.
    set->SetItemsInRange(3, 1000);
    EXPECT_EQ(iterator->NextItem(), 2u);
    set->Clear();
    // The iterator has to keep the set alive, since the last reference held by the test goes here.
    set = nullptr;
    EXPECT_EQ(**iterator, 0u);
    EXPECT_FALSE(iterator->Next());
}

}  // namespace
}  // namespace qmx::test
