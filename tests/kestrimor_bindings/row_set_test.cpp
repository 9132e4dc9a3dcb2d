#include <algorithm>
#include <iterator>
#include <set>

#include "QMX/publ/Sets/ArraySet.h"
#include "QMX/publ/Sets/BitSet.h"
#include "QMX/publ/Sets/RowSet.h"
#include "kestrimor_bindings/sets/RowSetArray.h"
#include "quor/builtins/objects/freezing.h"
#include "tests/support/bindings.h"

namespace quor::test {
namespace {

using kestrimor::RowSet;
using Ids = std::vector<unsigned>;

RowSet filled(qmx::smart_ptr<qmx::I_Set> const& set, Ids const& ids) {
    for (unsigned const id : ids) set->Append(id);
    return RowSet(qmx::MakeNewRowSet(set));
}

RowSet bit_set(Ids const& ids) { return filled(qmx::make_smart<qmx::BitSet>(100U), ids); }
/// As an engine selects all records, with no room for those to come.
RowSet full_bit_set(Ids const& ids) {
    return filled(qmx::make_smart<qmx::BitSet>(*std::max_element(ids.begin(), ids.end())), ids);
}
RowSet array_set(Ids const& ids) { return filled(qmx::make_smart<qmx::ArraySet>(), ids); }

std::string sorted_items(Any const& set) { return items_of(call(set, "collectSorted")); }

TEST(RowSet, TheAlgebraIsThatOfSetsForEveryPairingAndKeepsItsOperandsInOrder) {
    std::pair<std::string, char const*> const operations[] = {
        {"union", "1,2,3,4,9"}, {"intersection", "2,3"}, {"difference", "1,9"}, {"symmetricDifference", "1,4,9"}};
    for (auto const make_left : {bit_set, full_bit_set, array_set}) {
        for (auto const make_right : {bit_set, full_bit_set, array_set}) {
            for (auto const& [name, expected] : operations) {
                RowSet const left = make_left({9, 3, 1, 2}), right = make_right({4, 2, 3});
                std::string const left_before = items_of(left), right_before = items_of(right);
                EXPECT_EQ(sorted_items(call(left, name.c_str(), right)), expected) << name;
                EXPECT_EQ(items_of(left), left_before) << name;

                EXPECT_EQ(call(left, (name + "InPlace").c_str(), right).get(), Any(left).get()) << name;
                EXPECT_EQ(sorted_items(left), expected) << name;
                EXPECT_EQ(items_of(right), right_before) << name;
            }
        }
    }
}

TEST(RowSet, StaysAsItWasFrozen) {
    Any const set = freeze(bit_set({1, 2}));
    for (char const* const change : {"insert", "remove"})
        EXPECT_EQ(error_of(call(set, change, 1)), "Cannot modify frozen value");
    EXPECT_EQ(items_of(set), "1,2");
}

TEST(RowSet, TakesEveryRecord) {
    RowSet const set = full_bit_set({1, 2});
    EXPECT_EQ(items_of(call(set, "__add__", 70)), "1,2,70");
    EXPECT_EQ(call(set, "insert", 70), true);
    EXPECT_EQ(items_of(set), "1,2,70");
    for (auto const make : {bit_set, full_bit_set, array_set}) {
        RowSet const less = make({2, 1});
        EXPECT_EQ(call(less, "isEqual", set), false);
        call(less, "unionInPlace", set);
        EXPECT_EQ(call(less, "isEqual", set), true);
        EXPECT_EQ(call(set, "isEqual", less), true);
    }
}

TEST(RowSet, OperatorsTakeASetOrOneIdentifierThatFits) {
    RowSet const set = bit_set({1, 2});
    EXPECT_EQ(items_of(call(set, "__add__", 7)), "1,2,7");
    EXPECT_EQ(items_of(call(set, "__sub__", array_set({2}))), "1");
    EXPECT_EQ(call(set, "__iadd__", 5).get(), static_cast<Any const&>(set).get());
    EXPECT_TRUE(BadArgument::cast(call(set, "__isub__", 4294967297)));
    EXPECT_TRUE(BadArgument::cast(call(set, "insert", -1)));
    EXPECT_EQ(items_of(set), "1,2,5");
    EXPECT_EQ(call(set, "isEqual", array_set({5, 1, 2})), true);
    EXPECT_EQ(call(set, "isEqual", array_set({5, 1})), false);
}

TEST(RowSet, GivesItselfWhereNoneWouldMeanAllRecordsToATable) {
    RowSet const set = array_set({2, 1});
    for (char const* change : {"sort", "clear"}) EXPECT_EQ(call(set, change).get(), Any(set).get()) << change;
    EXPECT_EQ(call(set, "extend", array_set({7, 5})).get(), Any(set).get());
    EXPECT_EQ(items_of(set), "7,5");

    EXPECT_FALSE(set.clear().isError());
    EXPECT_FALSE(set.extend(internal::as_handle<I_Iterable<Any>>(array_set({3}))).isError());
    EXPECT_EQ(items_of(set), "3");
}

TEST(RowSet, ForgetsARecordThatItHeldTwice) {
    RowSet const set = array_set({2, 3, 2, 4, 4});
    EXPECT_EQ(items_of(call(set, "__sub__", array_set({2}))), "3,4");
    EXPECT_EQ(items_of(call(set, "symmetricDifference", bit_set({4}))), "2,3");
    EXPECT_EQ(call(set, "remove", 2), true);
    EXPECT_EQ(items_of(set), "3,4,4");
}

TEST(RowSet, NoSetAtAllBecomesAnEmptyArraySet) {
    for (Any const& set :
         {Any(RowSet(nullptr)), Any(RowSet(qmx::make_smart<qmx::RowSet>())), call_kestrimor("RowSet")}) {
        EXPECT_TRUE(kestrimor::RowSetArray::cast(set));
        EXPECT_EQ(set.propertyValue("__len__"), 0);
        EXPECT_EQ(set.propertyValue("kind"), 2);
        EXPECT_EQ(items_of(call(set, "union", bit_set({1, 2}))), "1,2");
        call(set, "insert", 5);
        EXPECT_EQ(items_of(set), "5");
    }
}

TEST(RowSet, AnIteratorIgnoresLaterChangesAndStaysExhausted) {
    for (unsigned const maximum : {7U, 10'000U}) {
        RowSet const set = filled(qmx::make_smart<qmx::BitSet>(maximum), {3, 7});
        Any const iterator = call(set, "iter");
        call(set, "clear");
        EXPECT_EQ(call(iterator, "next"), 3);
        EXPECT_EQ(call(iterator, "next"), 7);
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(StopIteration::cast(call(iterator, "next")));
    }
}

TEST(RowSetArray, IsReadAndSlicedByPosition) {
    RowSet const set = array_set({5, 12, 9});
    EXPECT_EQ(call(set, "at", -1), 9);
    EXPECT_EQ(error_of(call(set, "at", -4)), "[RowSetArray:at] Index out of range: -1.");
    EXPECT_EQ(call(set, "atOr", 3, 0), 0);

    struct {
        int start;
        Any stop;
        char const* expected;
    } const slices[] = {{1, {}, "12,9"}, {0, -1, "5,12"}, {-2, {}, "12,9"}, {2, 1, ""}, {1, 100, "12,9"}, {-10, 2, ""}};
    for (auto const& [start, stop, expected] : slices)
        EXPECT_EQ(items_of(call(set, "sliced", start, stop)), expected) << start << ':' << stop;
}

}  // namespace
}  // namespace quor::test
