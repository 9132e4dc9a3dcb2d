/*
 * Checks the types that stand for a policy and a result: which values they match, which types they
 * conform to, and when a call is put off because of a lazy argument. The first two cases go
 * through tables of types and expected answers. The last one counts calls to tell a call made at
 * once from one put off.
 */
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/type/Type.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

// `policy` is the name of the script function that makes the value, such as "Cached".
Computed_Generic seven_by(char const* policy) {
    return Computed_Generic::cast(call_quor(policy, closure([] { return Integer(7); })));
}

TEST(LazyTypes, MakeValuesOfTheirPolicyAndMatchThemWithoutEvaluating) {
    Computed_Generic const cached = seven_by("Cached"), eager = seven_by("Eager");
    struct Row {
        Type type;
        Any value;
        bool matches;
    };
    // A weak reference matches like the value it refers to, and a plain 7 is no cached value. The
    // eager value matches for Integer but not for String, which its function's result type tells
    // without a call.
    for (auto const& [type, value, matches] : {
             Row{Computed_Generic::getCachedType(), cached, true},
             Row{Computed_Generic::getCachedType(), internal::object_value_weak_ref::create(cached), true},
             Row{Computed_Generic::getCachedType(), eager, false},
             Row{Computed_Generic::getCachedType(), 7, false},
             Row{Computed_Generic::getEagerTypeInstance(Integer::getType()), eager, true},
             Row{Computed_Generic::getEagerTypeInstance(String::getType()), eager, false},
             Row{Computed<Integer>::getType(), Computed_Generic::createInstance(7), true},
         })
        EXPECT_EQ(type.matches(value), matches) << type;
    // Matching must not even have asked for an evaluation.
    EXPECT_FALSE(cached.isRequested() || eager.isRequested());
}

TEST(LazyTypes, TheirOwnConformanceTestGoesByPolicyAndResult) {
    Type const integer = Integer::getType();
    std::vector<Type> const wanted{Computed_Generic::getType(), Computed_Generic::getCachedType(),
                                   Computed_Generic::getCachedTypeInstance(integer), Computed<Integer>::getType()};
    struct Row {
        Type type;
        std::vector<bool> conforms;
    };
    // The columns follow the order of `wanted`. A cached Integer conforms to all four, a lazy
    // Integer only to the first and the last, since its policy is not the cached one.
    for (auto const& [type, conforms] : {
             Row{wanted[0], {true, false, false, false}},
             Row{wanted[1], {true, true, false, false}},
             Row{wanted[2], {true, true, true, true}},
             Row{Computed_Generic::getLazyTypeInstance(integer), {true, false, false, true}},
             Row{wanted[3], {true, false, false, true}},
             Row{integer, {false, false, false, false}},
         }) {
        std::vector<bool> answers;
        for (Type const& other : wanted)
            answers.push_back(I_Callable_Generic::cast(Type::$_conformed_by.raw(other))(type).isTrue());
        EXPECT_EQ(answers, conforms) << type;
    }
}

TEST(LazyPropagation, PutsACallOffOnlyWhenAnArgumentIsLazy) {
    int calls = 0;
    I_Callable<Any> const add = closure([&](int64_t a, int64_t b) { return ++calls, a + b; });
    // No argument is lazy, so `add` runs at once and the result is a plain 3.
    EXPECT_FALSE(Computed_Generic::cast(Computed_Generic::multiMapImpl(add, {1, 2})));

    auto const sum = Computed_Generic::cast(Computed_Generic::multiMapImpl(add, {1, seven_by("Lazy")}));
    ASSERT_TRUE(sum);
    EXPECT_EQ(shown(sum.sourceArguments()), "<List<Any> []>");
    // Still the one call from above; the second waits until `evaluate` asks for 1 + 7.
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(sum.evaluate(), 8);
}

}  // namespace
}  // namespace quor::test
