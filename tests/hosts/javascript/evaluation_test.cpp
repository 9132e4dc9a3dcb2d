#include <sys/wait.h>
#include <unistd.h>

#include <future>
#include <thread>

#include "hosts/javascript/kestrimor_javascript.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/closure.h"
#include "quor/core/module/lookup.h"
#include "tests/support/runtime.h"
#include "tests/support/small_stack.h"

namespace quor::test {
namespace {

Any evaluate(String const& code, Any const& scope = {}) {
    return find_function("quor.javascript.evaluate").unwrap()(code, scope);
}

Any expression(String const& code, Any const& scope = {}) {
    return find_function("quor.javascript.evaluate_expr").unwrap()(code, scope);
}

class JavaScriptHost : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(kestrimor_javascript_start()); }
};

TEST_F(JavaScriptHost, CodeGivesItsValueOrItsException) {
    EXPECT_EQ(evaluate("var kept = 6; kept * 7"), 42);
    EXPECT_EQ(expression("{a: kept / 4}.a // a comment"), 1.5);
    EXPECT_EQ(expression("'é😀'.length"), 3);
    EXPECT_EQ(error_of(evaluate("nobody")), "ReferenceError: identifier 'nobody' undefined");
    EXPECT_EQ(error_of(evaluate("throw '😀'")), "😀");
    EXPECT_TRUE(error_of(expression("var x")).starts_with("SyntaxError: "));
}

TEST_F(JavaScriptHost, PlainValuesComeBackAsTheyWent) {
    for (Any const& value : std::initializer_list<Any>{None(), Undefined(), true, -(int64_t{1} << 53), 0.1,
                                                       String("a\0é😀", 8), "\0\xFF"_bytea, ByteArray(),
                                                       list({1, list({"a"})}), HashMap<String, Any>{{"__proto__", 1}}})
        EXPECT_EQ(shown(expression("value", EvaluationScope("value", value))), shown(value));
}

TEST_F(JavaScriptHost, WhatIsInvalidInATextTakesNothingElseWithIt) {
    for (Any const& text : {Any("caf\xE9, 1"), Any(u"caf\xD83D, 1")})
        EXPECT_EQ(String::cast(expression("value + '!'", EvaluationScope("value", text))).toStdString(),
                  "caf\uFFFD, 1!");
    EvaluationScope const failing("fail", closure([]() -> Any { return Error("caf\xE9"); }));
    EXPECT_EQ(evaluate("try { fail() } catch (e) { e.message }", failing), "caf\uFFFD");
}

TEST_F(JavaScriptHost, WhatCannotCrossIsAnError) {
    std::string const too_deep = "TypeError: The value is nested too deeply, or holds itself.";
    EXPECT_EQ(error_of(evaluate("var cycle = []; cycle.push(cycle); cycle")), too_deep);
    EXPECT_EQ(error_of(expression("[1, {get a() { throw 'from a getter' }}]")), "from a getter");
    EXPECT_EQ(error_of(expression("Symbol()")), "TypeError: The runtime has no value for a JavaScript symbol.");
    EXPECT_EQ(error_of(expression("n", EvaluationScope("n", INT64_MAX))),
              "JavaScript has no exact number for 9223372036854775807.");
    EXPECT_EQ(error_of(expression("n", EvaluationScope("n", UINT64_MAX))),
              "JavaScript has no exact number for 18446744073709551615.");
}

TEST_F(JavaScriptHost, AShortStackEndsAConversionBeforeItOverflows) {
    std::string const script = R"(
        var nested = [];
        for (var i = 0; i < 195; ++i) nested = [nested];
        function descend() { quor.display(nested); return [1].map(descend); }
        descend())";
    // Which Error it is depends on the size of the compiler's stack frames.
    on_small_stack(512, [&] { EXPECT_TRUE(Error::cast(evaluate(script))); });
}

TEST_F(JavaScriptHost, AScopeGivesVariablesAndReceivesTheLocals) {
    HashMap<String, Any> const left;
    EvaluationScope const scope(HashMap<String, Any>{{"n", 2}}, HashMap<String, Any>{{"step", 10}}, left);
    scope.setSelf("me");
    EXPECT_EQ(evaluate("function f() { return n * step } var made = Math.max(f(), 0); self", scope), "me");
    EXPECT_EQ(left.get("made"), 20);
    EXPECT_EQ(evaluate("var ring = {f: function () {}}; ring.next = ring; var steps = [Math.abs], n = 3; steps[0](-1)",
                       scope),
              1);
    EXPECT_EQ(left.get("n"), 3);
    EXPECT_EQ(I_Callable_Generic::cast(left.get("f"))(), 20);
    EXPECT_EQ(left.length(), 4);
    EXPECT_EQ(expression("typeof made + typeof step"), "undefinedundefined");
    EXPECT_EQ(shown(evaluate("var Date = 1; ({})", scope)), shown(HashMap<String, Any>()));
}

TEST_F(JavaScriptHost, AScopeIsTheGlobalObject) {
    EvaluationScope const scope("n", 2);
    EXPECT_EQ(evaluate("globalThis.library = n; this === globalThis && library", scope), 2);
    EXPECT_EQ(evaluate("globalThis = 3; globalThis", scope), 3);
    EXPECT_EQ(expression("this === globalThis && typeof library"), "undefined");
}

TEST_F(JavaScriptHost, APolyfillForAllEvaluationsLeavesEachScopeItsGlobalThis) {
    EXPECT_EQ(evaluate("var globalThis = typeof globalThis === 'object' ? globalThis : this; globalThis === this"),
              true);
    evaluate("Object.defineProperty(this, 'globalThis', {value: this, writable: true, configurable: true})");
    EXPECT_EQ(evaluate("this === globalThis", EvaluationScope("n", 2)), true);
    EXPECT_EQ(expression("Object.keys(this).indexOf('globalThis')"), -1);
}

TEST_F(JavaScriptHost, AnObjectThatHoldsAFunctionGoesOnceNoVariableOfTheScopeHasIt) {
    internal::weak_hold left;
    Any const remember = closure([&](Any const& value) { left = internal::weak_hold(value.get()); });
    evaluate("var list = quor.List(quor.Any)(); remember(list); list.append(function () {}); list = null",
             EvaluationScope("remember", remember));
    EXPECT_TRUE(left.address());
    EXPECT_FALSE(left.resolve());
}

TEST_F(JavaScriptHost, WhatAnEndedScriptHasLeftIsSoonCollected) {
    internal::weak_hold left;
    Any const remember = closure([&](Any const& value) { left = internal::weak_hold(value.get()); });
    evaluate("var list = quor.List(quor.Any)(); remember(list); function f() { return list }",
             EvaluationScope("remember", remember));
    // The collector may have to wait for its turn. The interpreter's own collects after thousands of scripts.
    for (int round = 0; round < 50 && left.resolve(); ++round) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        evaluate("1", EvaluationScope("n", 1));
    }
    EXPECT_FALSE(left.resolve());
}

TEST_F(JavaScriptHost, WhatAnEndedFunctionHasLeftIsSoonCollected) {
    internal::weak_hold first;
    Any const read = closure([&]() -> Any {
        List_Generic const record(std::vector<Any>(100'000, "text"));
        if (!first.address()) first = internal::weak_hold(record.get());
        return record;
    });
    Any const is_gone = closure([&] { return !first.resolve(); });
    // The interpreter's own collector comes after thousands of calls.
    constexpr int kCalls = 500;

    Any const use = expression("function (read) { var record = read(); (function () { return record }) }");
    int calls = kCalls;
    do (void)I_Callable_Generic::cast(use)(read);
    while (--calls > 0 && first.resolve());
    EXPECT_FALSE(first.resolve()) << "called by the runtime";

    first = {};
    Any const script = expression("function (use, read, isGone, calls) { do use(read); while (--calls && !isGone()) }");
    (void)I_Callable_Generic::cast(script)(use, read, is_gone, kCalls);
    EXPECT_FALSE(first.resolve()) << "called by a script that goes on";
}

TEST_F(JavaScriptHost, AnyThreadMayEvaluate) {
    Any const twice = expression("function (n) { return quor.List(quor.Any)([n, n]) }");
    std::vector<std::jthread> threads;
    for (int n = 0; n < 4; ++n)
        threads.emplace_back([&, n] {
            for (int round = 0; round < 20; ++round) {
                EXPECT_EQ(expression("n + 1", EvaluationScope("n", n)), n + 1);
                EXPECT_EQ(shown(I_Callable_Generic::cast(twice)(n)), shown(list({n, n})));
            }
        });
}

TEST_F(JavaScriptHost, ManyThreadsMayChangeOneList) {
    constexpr int kCount = 2000;
    List<Any> const items;
    {
        std::jthread const other([&] {
            for (int n = 0; n < kCount; ++n) items.append(n).unwrap();
        });
        Any const push = expression("function (items) { for (var n = 0; n < 2000; ++n) items.push(n); items.shift() }");
        (void)I_Callable_Generic::cast(push)(items);
    }
    EXPECT_EQ(items.length(), 2 * kCount - 1);
}

TEST_F(JavaScriptHost, ANameThatIsOnlyLookedUpIsForgotten) {
    Any const map = HashMap<String, Any>();
    Any const look_up = expression("function (map) { map['never seen'] = 1; return map['never seen either'] }");
    EXPECT_TRUE(Undefined::cast(I_Callable_Generic::cast(look_up)(map)));
    for (char const* name : {"never seen", "never seen either"})
        EXPECT_FALSE(meta_property_untyped(internal::sought_property(name)).name().get()->is_static()) << name;
}

#ifndef __SANITIZE_THREAD__  // It allows no threads in a forked process.
TEST_F(JavaScriptHost, AForkedProcessEvaluatesThoughAnotherThreadWasInAScript) {
    std::promise<void> started;
    Any const start = closure([&] { started.set_value(); });
    std::jthread const other([&] {
        (void)expression("start() || (function () { for (var n = 0; n < 3e6; ++n); })()",
                         EvaluationScope("start", start));
    });
    started.get_future().wait();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    pid_t const child = fork();
    if (child == 0) {
        alarm(20);
        _exit(expression("6 * 7") == 42 ? 0 : 1);
    }
    int status = -1;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    EXPECT_EQ(status, 0);
}
#endif

TEST_F(JavaScriptHost, OthersMayEvaluateWhileAScriptIsInsideTheRuntime) {
    std::future<Any> other;
    auto status = std::future_status::timeout;
    Any const wait = closure([&] {
        other = std::async(std::launch::async, [] { return expression("6 * 7"); });
        status = other.wait_for(std::chrono::seconds(20));
    });
    EXPECT_EQ(expression("wait() || 1", EvaluationScope("wait", wait)), 1);
    ASSERT_EQ(status, std::future_status::ready);
    EXPECT_EQ(other.get(), 42);
}

TEST_F(JavaScriptHost, AScriptMayWaitForOneThatEnteredTheRuntimeBefore) {
    std::promise<void> entered, waiting;
    Any const pause = closure([&] {
        entered.set_value();
        waiting.get_future().wait();
    });
    auto earlier =
        std::async(std::launch::async, [&] { return expression("pause() || 6 * 7", EvaluationScope("pause", pause)); });
    entered.get_future().wait();

    auto status = std::future_status::timeout;
    Any const wait = closure([&] {
        waiting.set_value();
        status = earlier.wait_for(std::chrono::seconds(20));
    });
    EXPECT_EQ(expression("wait() || 1", EvaluationScope("wait", wait)), 1);
    ASSERT_EQ(status, std::future_status::ready);
    EXPECT_EQ(earlier.get(), 42);
}

}  // namespace
}  // namespace quor::test
