/*
 * Checks how an iterable becomes a list, whether plain, reversed, filtered or sorted, and how a
 * value is cast or converted to a fixed tuple interface. Many cases run against a built-in
 * collection as well as a scripted class that supplies just `iter`, so inherited members are
 * tested beside native ones. `items` flattens a result to text, giving the joined elements of a
 * list or tuple and otherwise the error's message, so one string comparison covers data and
 * failure alike.
 */
#include <cmath>

#include "quor/builtins/protocols/collections/I_Tuple.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/time/Duration.h"
#include "tests/quor/builtins/protocols/scripted.h"

namespace quor::test {
namespace {

TEST(Collecting, ReadsAnyIterableForwardsAndBackwards) {
    // A text is read as its code units, so "ab" gives the same 97 and 98 as the integer
    // collections.
    for (Any const& source : {Any("ab"), list({97, 98}), tuple({97, 98}), scripted_iterable({97, 98})}) {
        EXPECT_EQ(items(iterable(source).collect()), "97,98") << source;
        EXPECT_EQ(items(iterable(source).collectReversed()), "98,97") << source;
    }
    // The generator stays out of the loop above because its position is shared state: a first
    // `collect` uses it up, and a second pass would find nothing.
    EXPECT_EQ(items(iterable(generator_of({1, 2})).collect()), "1,2");

    I_Iterable_Generic const pairs = iterable(map({{1, 2}, {3, 4}}));
    // A map's pairs come in the same order both ways, unlike the sources above.
    EXPECT_EQ(items(pairs.collectReversed()), items(pairs.collect()));
    // `as_handle` puts 5 behind the interface although it is no iterable, so the method itself has
    // to reject the object.
    EXPECT_EQ(error_of(internal::as_handle<I_Iterable_Generic>(5).collectImpl(Any::getType())),
              "[I_Iterable_Generic::collect] Invalid object: 5.");
}

TEST(Collecting, NeverTakesCutDataForTheWhole) {
    // The error replaces the item already read; a list of just 1 would look like a complete
    // result.
    EXPECT_EQ(items(iterable(scripted_iterable({1, Error("broken")})).collect()), "broken");
    EXPECT_EQ(items(iterable(scripted_iterable<Integer>({1, "2"})).collect()), "1,2");
    EXPECT_TRUE(items(iterable(scripted_iterable<Integer>({1, list({})})).collect())
                    .starts_with("[I_Iterable<Integer>::collect] Invalid item: "));
}

TEST(Collecting, CollectOnlyFiltersABuiltInCollectionButChecksAnInstance) {
    // The built-in list skips 1 and 2 because they are not strings, whereas the scripted instance
    // below fails as a whole on its first item of another type.
    EXPECT_EQ(items(call(list({1, "a", 2}), "collectOnly", String::getType())), "'a'");
    EXPECT_EQ(items(call(scripted_iterable({1, "a"}), "collectOnly", Integer::getType())),
              "[I_Iterable<Any>::collect] Unable to convert from 'String' to 'Integer'.");
}

TEST(Collecting, ReversingLeavesAListThatTheInstanceKeepsAlone) {
    Any const kept = list({1, 2});
    kept.get()->freeze();
    Any const keeper = scripted_iterable({});
    // This `collect` hands out the list that the closure keeps, so reversing it in place would
    // either hit the frozen list or change it for its keeper.
    keeper.get()->insert_method("collect", closure([kept](Any const&) { return List_Generic::cast(kept); }));
    EXPECT_EQ(items(call(keeper, "collectReversed")), "2,1");
    EXPECT_EQ(items(kept), "1,2");
}

TEST(Sorting, OrdersNaturallyByComparatorOrByProperty) {
    EXPECT_EQ(items(call(list({3, "a", 1.5, true, 2}), "collectSorted")), items(list({true, 1.5, 2, 3, "a"})));
    EXPECT_EQ(items(call(list({"ccc", "a", "bb"}), "collectSorted", "__len__")), "'a','bb','ccc'");
    // The comparator asks for descending order: for a = 1 and b = 3 it gives 2, which is above
    // zero, so 3 goes first.
    EXPECT_EQ(items(call(scripted_iterable({1, 3, 2}), "collectSorted",
                         closure([](int64_t a, int64_t b) { return Integer(b - a); }))),
              "3,2,1");
    EXPECT_EQ(items(iterable(list({1, 3, 2})).collectSorted(closure([](int64_t a, int64_t b) { return lazy(b - a); }))),
              "3,2,1");
}

TEST(Sorting, ReadsThePropertyOfEachItemOnce) {
    int reads = 0;
    internal::class_builder c{String("Falling")};
    // The rank falls with each read: -1, -2, down to -50. Read once per item in list order, the
    // keys sort into the exact reverse of the list; reading them again during comparisons would
    // change them midway and raise the count above 50.
    c.property("rank").getter(closure([&reads](Any const&) { return Integer(-++reads); }));
    Class_Generic const falling = c.unwrap();
    std::vector<Any> things;
    for (int i = 0; i < 50; ++i) things.push_back(falling().unwrap());

    Any const sorted = call(List_Generic(things), "collectSorted", "rank");
    EXPECT_EQ(items(sorted), items(call(List_Generic(things), "collectReversed")));
    EXPECT_EQ(reads, 50);
}

TEST(Sorting, KeepsEveryItemWhateverTheComparatorAnswers) {
    I_Iterable_Generic const numbers = I_Iterable_Generic::createInstance();
    for (int i = 0; i < 100; ++i) numbers.appendUnsafe(i);
    // A constant answer or NaN describes no consistent order, which `std::sort`, for one, does not
    // tolerate. The order of the result is left open, but sorting it naturally must bring back 0
    // to 99 with nothing lost or doubled.
    for (Any const& answer : {Any(-1), Any(1), Any(NAN)}) {
        List_Generic const shuffled =
            numbers.collectSorted(closure([answer](Any const&, Any const&) { return answer; })).unwrap();
        EXPECT_EQ(items(shuffled.collectSorted()), items(numbers)) << answer;
    }
}

TEST(Sorting, TakesTheSignOfAnyNumberAndRefusesTheRest) {
    auto const first_of = [](Any const& answer) {
        // The answer under test is given just for the pair (2, 1), and 0 otherwise. "2,1"
        // therefore means that it was read as below zero, and "1,2" that it was not.
        auto const first_wins = [answer](int64_t a, int64_t) { return a == 2 ? answer : Any(0); };
        return items(iterable(list({1, 2})).collectSorted(closure(first_wins)));
    };
    // Cutting -0.5 to an integer would give 0 and lose the sign.
    for (Any const& below_zero : {Any(-1), Any(-0.5), Any(Decimal(-0.5)), Any(lazy(-0.5))})
        EXPECT_EQ(first_of(below_zero), "2,1") << below_zero;
    // 2^63 does not fit a signed 64-bit integer; reinterpreted as one it would turn negative and
    // swap the items.
    for (Any const& other : {Any(0.5), Any(Decimal(0.5)), Any(uint64_t{1} << 63), Any(Undefined())})
        EXPECT_EQ(first_of(other), "1,2") << other;
    for (Any const& no_number : {Any("-1"), Any(true), Any(Duration::fromSeconds(-1)), Any()})
        EXPECT_TRUE(first_of(no_number).starts_with("[I_Iterable::collectSorted] The comparator gave no number: "));
}

TEST(Sorting, EndsWithTheFailureOfItsComparatorOrProperty) {
    I_Iterable_Generic const numbers = iterable(list({3, 1, 2}));
    // The error must come through unchanged whether the comparator returns it directly or as a
    // lazy value.
    for (Any const& failure : {Any(Error("broken")), lazy(Error("broken"))})
        EXPECT_EQ(error_of(numbers.collectSorted(closure([=](Any const&, Any const&) { return failure; }))), "broken");
    EXPECT_EQ(error_of(call(numbers, "collectSorted", closure([](Integer const& key) { return key; }))),
              "Unable to call function '( n: Integer ) -> Integer' with 2 arguments");
    EXPECT_EQ(error_of(call(numbers, "collectSorted", "size")), "The property 'size' not found for '3'.");
}

TEST(TupleInterface, ChecksAndConvertsItemByItem) {
    using Pair = I_Tuple<Integer, String>;
    Any const pair = tuple({1, "a"});
    EXPECT_EQ(Pair::cast(lazy(pair)).at<1>(), "a");
    EXPECT_TRUE(Pair::getType().matches(pair));
    // These fail in turn by item type, by length, by being a list instead of a tuple, and by being
    // empty.
    for (Any const& other : {tuple({1, 2}), tuple({1, "a", 2}), list({1, "a"}), Any()}) {
        EXPECT_FALSE(Pair::cast(other)) << other;
        EXPECT_FALSE(Pair::getType().matches(other)) << other;
    }
    EXPECT_TRUE(Pair::getType().conformsTo(type("I_Sequence<Integer | String>")));

    // `tryFrom` has three outcomes: a converted tuple (123 becomes '123'), none when the value is
    // no sequence or has the wrong length, and an error when the length fits but an item cannot be
    // converted.
    EXPECT_EQ(items(I_Tuple_Impl::tryFrom(list({1, 123}), Pair::getClass())), "1,'123'");
    EXPECT_TRUE(is_none(I_Tuple_Impl::tryFrom(list({1, 2, 3}), Pair::getClass())));
    EXPECT_TRUE(is_none(I_Tuple_Impl::tryFrom(5, Pair::getClass())));
    EXPECT_TRUE(
        error_of(I_Tuple_Impl::tryFrom(list({list({}), "a"}), Pair::getClass())).starts_with("Unable to coerce"));
}

}  // namespace
}  // namespace quor::test
