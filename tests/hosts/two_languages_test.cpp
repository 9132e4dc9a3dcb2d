#include "hosts/javascript/kestrimor_javascript.h"
#include "hosts/python/kestrimor_python.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/core/module/lookup.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// Evaluates the expression in the language, where `other` is the given value.
Any evaluate(char const* language, String const& code, Any const& other = {}) {
    return find_function("quor.{}.evaluate_expr"_string.arg(language)).unwrap()(code, EvaluationScope("other", other));
}

TEST(Languages, WhatOneThrowsComesBackThroughTheOtherAsItWas) {
    ASSERT_TRUE(kestrimor_javascript_start());
    ASSERT_TRUE(kestrimor_python_start());

    Any const call = evaluate("python", "lambda function: function()");
    EXPECT_EQ(evaluate("javascript",
                       "(function () { try { other(function () { throw {code: 42}; }); }"
                       " catch (exception) { return exception.code; } })()",
                       call),
              42);

    // The Error that a script takes out of its exception is the one that the caller gets.
    Any const rethrow =
        evaluate("javascript", "function (action) { try { action(); } catch (exception) { throw exception.error; } }");
    Error const error("mine");
    Any const fail = closure([&]() -> Any { return error; });
    EXPECT_EQ(I_Callable_Generic::cast(rethrow)(fail).get(), error.get());

    EXPECT_TRUE(kestrimor_python_stop());
}

}  // namespace
}  // namespace quor::test
