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

class Languages : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(kestrimor_javascript_start() && kestrimor_python_start()); }
    static void TearDownTestSuite() { EXPECT_TRUE(kestrimor_python_stop()); }
};

TEST_F(Languages, WhatOneThrowsComesBackThroughTheOtherAsItWas) {
    Any const call = evaluate("python", "lambda function: function()");
    EXPECT_EQ(evaluate("javascript",
                       "(function () { try { other(function () { throw {code: 42}; }); }"
                       " catch (exception) { return exception.code; } })()",
                       call),
              42);

    // The Error that a script takes out of its exception is the one that the caller gets.
    Any const rethrow =
        evaluate("javascript", "function (action) { try { action(); } catch (exception) { throw exception.error; } }");
    Error const error = Error::invalidArgument(5);
    Any const fail = closure([&]() -> Any { return error; });
    EXPECT_EQ(I_Callable_Generic::cast(rethrow)(fail).get(), error.get());
    EXPECT_EQ(error.value(), 5);
}

TEST_F(Languages, AnErrorTellsWhichPlacesOfAScriptLedToIt) {
    String reported;
    (void)Error::installErrorHandler(I_Callable<None>(closure([&](Error const& error) { reported = error.stack(); })));
    Any const in_python = evaluate("python", "lambda:\\\n {}['a']");
    Any const in_javascript = evaluate("javascript", "function f() {\n throw new Error('a') }");
    Any const in_runtime = closure([]() -> Any { return Error("a"); });
    std::string const in_script = "  File \"<script>\", line 1, in script\n";
    std::string const python = "  File \"<script>\", line 2, in <lambda>\n", javascript = "    at f (eval:2)";
    struct Row {
        char const* language;
        Any fails;
        std::string places;
    };
    for (auto const& [language, fails, places] : {
             Row{"python", in_python, in_script + python},
             Row{"javascript", in_python, python},
             Row{"python", in_javascript, javascript},
             Row{"javascript", in_javascript, javascript},
             Row{"python", in_runtime, in_script},
             Row{"javascript", in_runtime, "    at "},
         }) {
        reported = {};
        String const stack = Error::cast(evaluate(language, "other()", fails)).stack();
        EXPECT_TRUE(stack.toStdString().starts_with(places)) << language << ": " << stack.toStdString();
        // An Error of the runtime has been reported before any script got it.
        EXPECT_EQ(reported, fails.get() == in_runtime.get() ? String() : stack) << language;
    }
    (void)Error::installErrorHandler(None());
}

}  // namespace
}  // namespace quor::test
