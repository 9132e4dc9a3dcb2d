#include <thread>

#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

TEST(SharedCollections, TwoThreadsSwappingInOppositeDirectionsBothFinish) {
    struct Row {
        Any first, second;
    };
    for (auto const& [first, second] :
         {Row{map({{1, 1}}), map({})}, Row{list({1}), list({})}, Row{HashSet<Integer>{1}, HashSet<Integer>()}}) {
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

}  // namespace
}  // namespace quor::test
