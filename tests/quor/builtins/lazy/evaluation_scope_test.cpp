/*
 * Checks that a scope shares the map it is given, that a clone gets maps of its own, and that the
 * current scope belongs to one thread. Scopes are built from a map, a list of pairs or a single
 * name and value, then read back through `locals()`. The current scope outlives a test, so the
 * last case resets it.
 */
#include <thread>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

TEST(EvaluationScope, SharesTheMapsItIsGivenAndCopiesThemForAClone) {
    HashMap<String, Any> const locals;
    EvaluationScope const scope = EvaluationScope::cast(call_quor("EvaluationScope", locals));
    scope.setSelf(list({}));
    // Written after the scope was made, so finding "x" through the scope proves that the map is
    // shared.
    locals.setUnsafe("x", 1);
    EXPECT_EQ(scope.locals().unwrap().get("x"), 1);
    EXPECT_FALSE(scope.globals());

    EvaluationScope const copy = scope.clone();
    call(copy.propertyValue("locals"), "set", Any("y"), Any(2));
    EXPECT_EQ(copy.locals().unwrap().length(), 2);
    EXPECT_EQ(scope.locals().unwrap().length(), 1);
    EXPECT_EQ(copy.self().get(), scope.self().get());
}

TEST(EvaluationScope, ANameGivenTwiceKeepsItsFirstValue) {
    EXPECT_EQ(EvaluationScope({{"x", 1}, {"x", 2}}).locals().unwrap().get("x"), 1);
}

TEST(EvaluationScope, AMapStandsForAScopeWithThoseLocals) {
    HashMap<String, Any> const locals;
    Any const seen = closure([](EvaluationScope const& scope) { return scope.locals(); })(locals);
    EXPECT_EQ(seen.get(), static_cast<Any const&>(locals).get());
}

TEST(EvaluationScope, TheCurrentScopeBelongsToOneThread) {
    EvaluationScope const scope("x", 1);
    EvaluationScope::setCurrentScope(scope);
    std::thread([] {
        EXPECT_FALSE(EvaluationScope::currentScope());
        // The other thread sets a scope of its own, which must not replace the one set above.
        EvaluationScope::setCurrentScope(EvaluationScope());
    }).join();
    EXPECT_EQ(scope.propertyValue("currentScope").get(), scope.get());

    EvaluationScope::resetCurrentScope();
    EXPECT_FALSE(EvaluationScope::currentScope());
}

}  // namespace
}  // namespace quor::test
