/*
 * Checks tuples, and the packs that carry a variable number of arguments, in their types,
 * conversions and copies. A tuple type fixes the count and position of its items, while a pack
 * type has one item type for any count. Coercion converts items to the declared types; direct
 * construction keeps them.
 */
#include "quor/builtins/collections/Ellipsis.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/type/coerce.h"
#include "tests/quor/builtins/collections/fixtures.h"

namespace quor::test {
namespace {

TEST(Tuple, ItsTypeCountsAndTestsTheItems) {
    Type const pair = Tuple<Integer, String>::getType();
    EXPECT_TRUE(pair.matches(Tuple<Integer, String>(1, "a")));
    // One item too many, the right types in the wrong order, and a list instead of a tuple.
    for (Any const& other : {tuple({1, "a", 2}), tuple({"a", 1}), list({1, "a"})})
        EXPECT_FALSE(pair.matches(other)) << other;
    EXPECT_TRUE(Tuple_Generic::castInstance(tuple({}), {}));
    EXPECT_FALSE(Tuple_Generic::castInstance(tuple({1}), {}));
}

TEST(Tuple, CoercionConvertsTheItemsButACallTakesThemAsTheyAre) {
    EXPECT_EQ(shown(coerce(list({1, 123}), type("Tuple<Integer, String>"))), "(1,'123')");
    EXPECT_TRUE(coerce(list({1, 2, 3}), type("Tuple<Integer, String>")).isError());
    // The declared type has one Integer, yet both the text and the second item are kept.
    EXPECT_EQ(shown(construct("Tuple<Integer>", "a", 2)), "('a',2)");
    EXPECT_EQ(shown(Tuple_Generic::make(HashSet<Integer>{4, 5})), "(4,5)");
}

TEST(Tuple, AClassIsImmutableWhenAllItsItemsAre) {
    for (auto const& [name, immutable] : {std::pair{"Tuple<Integer, None>", true}, std::pair{"Tuple<Any>", false},
                                          std::pair{"Tuple<List<Integer>>", false}}) {
        Class_Generic const cls = class_named(name);
        // The ancestor, the class flag and acceptance by HashSet are asked separately and have to
        // agree. Tuple<Any> is not immutable because an Any may hold a list.
        EXPECT_EQ(cls.isAncestor(I_Immutable::getClass()), immutable) << name;
        EXPECT_EQ(internal::class_object(cls).has(internal::builtin_class::I_Immutable), immutable) << name;
        EXPECT_EQ(!Error::cast(call_quor("HashSet", cls)), immutable) << name;
    }
    EXPECT_TRUE(Tuple_Generic::getClass().isAncestor(I_Immutable::getClass()));
}

TEST(Tuple, MembersReadAndCopy) {
    Any const inner = list({1});
    Any const pair = tuple({inner, 2});
    EXPECT_EQ(pair.propertyValue("__len__"), 2);
    EXPECT_EQ(call(pair, "at", -1), 2);
    EXPECT_EQ(call(pair, "atOr", 2, "none left"), "none left");
    // A clone shares the inner list; a deep clone has its own.
    EXPECT_EQ(call(call(pair, "clone"), "at", 0).get(), inner.get());
    EXPECT_NE(call(call(pair, "deepClone"), "at", 0).get(), inner.get());
}

TEST(Ellipsis, MakeReturnsThePackOfItsArguments) {
    Any const pack = call(tuple({}), "make", 1, false, list({2}));
    EXPECT_EQ(plain(pack), "(1,false,[2])");
    EXPECT_TRUE(Ellipsis<Any>::cast(pack));
    EXPECT_FALSE(Ellipsis<Integer>::cast(pack));
    EXPECT_FALSE(Ellipsis_Generic::cast(tuple({1})));
    // A pack is its own deep clone, even with a list inside.
    EXPECT_EQ(Ellipsis_Generic::getClass().definedMethod("deepClone").unwrap()(pack).get(), pack.get());
}

TEST(Ellipsis, ItsTypeLooksAtTheItemsAlone) {
    Type const numbers = Ellipsis<Integer>::getType();
    // An empty pack has no item that could contradict Integer.
    EXPECT_TRUE(numbers.matches(call(tuple({}), "make")));
    EXPECT_TRUE(numbers.matches(call(tuple({}), "make", 1, 2)));
    EXPECT_FALSE(numbers.matches(call(tuple({}), "make", 1, "a")));
    EXPECT_FALSE(numbers.matches(tuple({1, 2})));
}

TEST(Ellipsis, ATypedParameterCoercesEachArgument) {
    I_Callable_Generic const sum = closure([](Ellipsis<Integer> const& numbers) {
        int64_t total = 0;
        for (Integer const& number : numbers) total += number.value();
        return total;
    });
    // "20" is converted before the body adds it, giving 1 + 20.
    EXPECT_EQ(sum(1, "20"), 21);
    // The error is that of the conversion itself, with nothing added about the call.
    EXPECT_EQ(error_of(sum(1, "x")), error_of(coerce("x", Integer::getType())));
}

}  // namespace
}  // namespace quor::test
