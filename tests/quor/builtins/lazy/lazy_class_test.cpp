/*
 * Drives lazy values through their class, as a script does: makes one, maps it, evaluates it, and
 * builds a value whose function must have the right result type.
 */
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Integer.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// Looked up in the class, since a lookup in a lazy value evaluates it.
I_Callable_Generic method(char const* name) { return Computed_Generic::getClass().definedMethod(name).unwrap(); }

TEST(ComputedClass, AScriptMakesMapsAndEvaluatesALazyValue) {
    int calls = 0;
    Any const lazy = method("make")(closure([&](int64_t n) { return ++calls, n + 1; }), 41);
    Any const negated = method("map")(lazy, closure([](int64_t n) { return -n; }));
    // True while the value is unevaluated; the same question gives false further down.
    EXPECT_EQ(call_quor("is_computed", lazy), true);
    EXPECT_EQ(calls, 0);
    for (Any const& each : {lazy, negated})
        EXPECT_EQ(Computed_Generic::cast(each).policy(), Computed_Generic::Policy::LAZY);

    // Evaluates both values: 41 + 1 = 42, negated -42. The `evaluate` below finds 42 already kept,
    // so `calls` stays at 1.
    EXPECT_EQ(Integer::cast(negated).value(), -42);
    EXPECT_EQ(method("evaluate")(lazy), 42);
    EXPECT_EQ(call_quor("is_computed", lazy), false);
    EXPECT_EQ(calls, 1);
}

TEST(ComputedClass, AnInstantiationTakesOnlyFunctionsOfItsResultType) {
    Class_Generic const lazy_integer = Computed<Integer>::getClass();
    EXPECT_EQ(Integer::cast(lazy_integer(closure([] { return 7; }))).value(), 7);
    EXPECT_EQ(error_of(lazy_integer(closure([] { return String("seven"); }))), "Type mismatch!");
}

}  // namespace
}  // namespace quor::test
