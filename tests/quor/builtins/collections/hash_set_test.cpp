#include <cmath>

#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

std::string items_of(Any const& set) { return plain(call(set, "collectSorted")); }

TEST(HashSet, IsMadeOfImmutableItemsOfItsType) {
    EXPECT_EQ(items_of(construct("HashSet<Integer>", list({1, 2, 2, 3}))), "[1,2,3]");
    EXPECT_EQ(construct("HashSet<Integer>").propertyValue("__isEmpty__"), true);
    EXPECT_EQ(error_of(construct("HashSet<Integer>", list({"a"}))),
              "[HashSet<Integer>] The item type is incompatible: a.");
    EXPECT_EQ(error_of(call_quor("HashSet", List<Any>::getClass())),
              "[<class HashSet<List<Any>>>] Only immutables objects must be used as elements.");
    EXPECT_EQ(call_quor("HashSet").get(), HashSet<I_Immutable>::getClass().get());

    Any const tuples = construct("HashSet<Tuple>", list({tuple({1})}));
    Any const changeable = tuple({list({})});
    for (Any const& result : {call(tuples, "insert", changeable), call(tuples, "extend", list({changeable})),
                              construct("HashSet<Tuple>", list({changeable})),
                              construct("HashMap<Tuple, Any>", list({tuple({changeable, 1})}))})
        EXPECT_TRUE(Error::cast(result));
    EXPECT_EQ(tuples.propertyValue("__len__"), 1);
    EXPECT_EQ((HashSet<I_Immutable>{0, 0.0, 1, 1.0}.length()), 3);
}

TEST(HashSet, ExtendTakesAllOrNothingAndReportsEachNewItem) {
    HashSet<Integer> const set{1};
    recorder const heard(set);
    EXPECT_EQ(error_of(call(set, "extend", list({2, "x"}))), "[HashSet::extend] An invalid object: x.");
    EXPECT_EQ(set.length(), 1);
    EXPECT_TRUE(succeeds(call(set, "extend", list({1, 2, 2, 3}))));
    EXPECT_EQ(call(set, "insert", 3), false);
    EXPECT_EQ(call(set, "remove", 9), false);
    EXPECT_EQ(call(set, "remove", 1), true);
    EXPECT_TRUE(succeeds(call(set, "clear")));
    EXPECT_EQ(heard.take(), (messages{"17 2", "17 3", "18 1", "16"}));
}

TEST(HashSet, AFrozenSetRefusesChangesButCanBeCombined) {
    HashSet<Integer> const set = frozen(HashSet<Integer>{1, 2});
    for (Any const& result : {call(set, "insert", 3), call(set, "remove", 9), call(set, "extend", list({})),
                              call(set, "clear"), call(set, "swap", HashSet<Integer>())})
        EXPECT_EQ(error_of(result), kFrozen);
    EXPECT_EQ(error_of(set.insert("x")), "[HashSet<Integer>::insert] An invalid object: x.");
    EXPECT_EQ(set.I_MutableSet_Generic::remove(list({})), false);

    Any const sum = call(set, "__add__", list({2, 3}));
    EXPECT_EQ(call(sum, "insert", 4), true);
    EXPECT_EQ(items_of(sum), "[1,2,3,4]");
    EXPECT_EQ(error_of(call(set, "__add__", list({"x"}))), "An invalid object: x.");
    EXPECT_EQ(items_of(call(set, "__sub__", list({list({}), None(), "x", 1}))), "[2]");
    EXPECT_EQ(items_of(set), "[1,2]");
}

TEST(HashSet, SwapsOnlyWithASetOfItsType) {
    HashSet<Integer> const first{1}, second{2, 3};
    recorder const heard(first);
    EXPECT_EQ(error_of(call(first, "swap", HashSet<String>())), "Elements types mismatch.");
    EXPECT_TRUE(succeeds(call(first, "swap", first)));
    EXPECT_TRUE(succeeds(call(first, "swap", second)));
    EXPECT_EQ(heard.take(), messages{"7"});
    EXPECT_EQ(items_of(first) + items_of(second), "[2,3][1]");
}

TEST(HashSet, TakesManyNaNInNoTime) {
    Any const set = construct("HashSet<I_Immutable>");
    for (int i = 0; i < 50'000; ++i)
        for (Any const& item : {Any(NAN), tuple({NAN})}) ASSERT_EQ(call(set, "insert", item), true);
}

TEST(HashSet, AnIteratorKeepsItsSnapshot) {
    HashSet<Integer> const set{4};
    Any const iterator = call(set, "iter");
    ASSERT_TRUE(succeeds(set.clear()));
    EXPECT_EQ(call(iterator, "next"), 4);
    EXPECT_TRUE(StopIteration::cast(call(iterator, "next")));
}

}  // namespace
}  // namespace quor::test
