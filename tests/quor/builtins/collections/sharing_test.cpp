/*
 * Runs pairs of threads against shared collections and a generator. One thread changes an object
 * while the other changes or reads it, and the expected results hold however the two interleave,
 * some worked out from the number of rounds. A deadlock would show as a test that does not end.
 */
#include <atomic>
#include <thread>

#include "quor/builtins/iteration/Generator.h"
#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

TEST(SharedCollections, TwoThreadsSwappingInOppositeDirectionsBothFinish) {
    struct Row {
        Any first, second;
    };
    for (auto const& [first, second] :
         {Row{map({{1, 1}}), map({})}, Row{list({1}), list({})}, Row{HashSet<Integer>{1}, HashSet<Integer>()}}) {
        // A swap needs both collections, and threads that each held their own receiver while
        // waiting for the other would block for ever. The 2000 swaps are an even number, so the
        // single item ends in `first`.
        auto const swap_often = [](Any const& from, Any const& to) {
            for (int round = 0; round < 1000; ++round) ASSERT_TRUE(succeeds(call(from, "swap", to)));
        };
        std::thread other(swap_often, second, first);
        swap_often(first, second);
        other.join();
        EXPECT_EQ(first.propertyValue("__len__"), 1);
        EXPECT_EQ(second.propertyValue("__len__"), 0);
    }
}

TEST(SharedCollections, NoThreadSeesAHalfAppliedExtend) {
    constexpr int64_t kCount = 500;
    HashMap<Integer, Integer> const pairs;
    for (int64_t key = 0; key < kCount; ++key) pairs.setUnsafe(key, key);
    struct Row {
        Any target, source;
    };
    for (Row const& row : {Row{map({}), pairs}, Row{HashSet<Integer>(), pairs.keys()}, Row{list({}), pairs.keys()}}) {
        std::atomic<bool> finished = false;
        std::thread writer([&] {
            for (int round = 0; round < 100; ++round) {
                EXPECT_TRUE(succeeds(call(row.target, "extend", row.source)));
                EXPECT_TRUE(succeeds(call(row.target, "clear")));
            }
            finished = true;
        });
        int64_t partial = 0;
        // A whole extend or clear leaves 500 items or none, both 0 modulo 500; 200 items seen
        // half-way would give 200.
        auto const excess = [](Any const& items) {
            return Integer::cast(items.propertyValue("__len__")).value() % kCount;
        };
        while (!finished && partial == 0) partial = excess(row.target) + excess(call(row.target, "clone"));
        // Needed after an early find too, as the writer uses locals by reference.
        writer.join();
        EXPECT_EQ(partial, 0) << shown(row.target);
    }
}

TEST(SharedCollections, ItemsCanBeReplacedWhileTheirChangesAreTold) {
    internal::class_builder c("Numbers");
    Any const numbers = c.extends<List<Integer>>().methods_delete<List<Integer>>({"swap"}).unwrap()();
    List<Integer> const items[2];
    std::thread replacer([&] {
        for (int round = 0; round < 1000; ++round) numbers.setFieldValue("_items", items[round % 2]);
    });
    for (int round = 0; round < 1000; ++round) ASSERT_TRUE(succeeds(items[round % 2].append(round)));
    replacer.join();

    // Round 999 stored items[1], which has received 500 appends. The append to items[0] must go
    // unheard, and the other is told with index 500 and item 0.
    recorder const heard(numbers);
    for (List<Integer> const& list : items) ASSERT_TRUE(succeeds(list.append(0)));
    EXPECT_EQ(heard.take(), messages{"13 [500,0]"});
}

TEST(SharedGenerator, ItsFunctionCanBeReplacedWhileAnotherThreadAdvancesIt) {
    // Each function owns its list, so one released while still being called would lose what it
    // reads. They all give 1, so the reader need not know which is in place.
    auto const giving_one = [] { return closure([one = list({1})] { return one.propertyValue("__len__"); }); };
    Generator_Generic const generator = Generator_Generic::make(giving_one());
    std::jthread const replacer([&] {
        for (int round = 0; round < 1000; ++round) call(generator, "__init__", giving_one());
    });
    for (int round = 0; round < 1000; ++round) ASSERT_EQ(shown(generator.next()), "1");
}

}  // namespace
}  // namespace quor::test
