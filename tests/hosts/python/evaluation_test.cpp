#include <algorithm>
#include <cstdio>
#include <thread>

#include "hosts/python/kestrimor_python.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/module/lookup.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// Calls a method of the language class, which forwards to the host.
template <class... Args>
Any python(char const* method, Args const&... arguments) {
    return find_function("quor.python.PythonLanguage.{}"_string.arg(method)).unwrap()(arguments...);
}

class PythonHost : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(kestrimor_python_start()); }

    static void TearDownTestSuite() {
        Any const function = python("evaluateExpression", "lambda: 1");
        EXPECT_TRUE(kestrimor_python_stop());
        EXPECT_EQ(error_of(I_Callable_Generic::cast(function)()), "Python is not running.");
    }
};

TEST_F(PythonHost, CodeGivesItsValueOrItsException) {
    EXPECT_EQ(shown(python("evaluateExpression", " [n*n for n in range(4)]")), shown(list({0, 1, 4, 9})));
    EXPECT_EQ(python("evaluate", "text = '''a\n b'''\nreturn text"), "a\n b");
    EXPECT_TRUE(is_none(python("evaluate", "")));
    EXPECT_EQ(python("evaluateExpression", "quor.python.evaluate_expr('6 * 7') + 1"), 43);
    EXPECT_EQ(python("resolve", "os.path.sep"), "/");

    EXPECT_EQ(error_of(python("evaluateExpression", "nobody")), "NameError: name 'nobody' is not defined");
    EXPECT_EQ(error_of(python("evaluate", "raise SystemExit")), "SystemExit");
    EXPECT_TRUE(error_of(python("evaluateExpression", "x = 1")).starts_with("SyntaxError: "));
}

TEST_F(PythonHost, PrintsBeforeWhatItsHostPrintsNext) {
    testing::internal::CaptureStdout();
    python("evaluate", "print('script')");
    std::puts("host");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "script\nhost\n");
}

TEST_F(PythonHost, AScopeGivesVariablesAndReceivesTheLocals) {
    HashMap<String, Any> const left;
    EvaluationScope const scope(HashMap<String, Any>{{"items", list({1, 2})}}, HashMap<String, Any>{{"step", 10}},
                                left);
    scope.setSelf("me");
    EXPECT_EQ(python("evaluate", "import os\nlast = [n * step for n in items + [3]][-1]\nreturn self", scope), "me");
    EXPECT_EQ(left.get("last"), 30);
    EXPECT_EQ(
        python("evaluate", "huge = 2 ** 70\nodd = {None: 1}\nring = []\nring.append(ring)\nreturn huge >> 69", scope),
        2);
    EXPECT_EQ(left.length(), 2);
    EXPECT_EQ(error_of(python("evaluateExpression", "step")), "NameError: name 'step' is not defined");
}

TEST_F(PythonHost, ASandboxSharesNoGlobals) {
    python("evaluate", "global shared\nshared = 1");
    python("evaluateInSandbox", "global shared\nshared = 2");
    EXPECT_EQ(python("resolve", "shared"), 1);
    EXPECT_EQ(python("evaluateExpressionInSandbox", "'shared' in globals()"), false);
}

TEST_F(PythonHost, RenderedValuesEvaluateToThemselves) {
    std::string bytes;
    for (int byte = 0; byte < 256; ++byte) bytes += static_cast<char>(byte);
    ByteArray const all_bytes(reinterpret_cast<unsigned char const*>(bytes.data()), std::ssize(bytes));
    Any const value =
        list({all_bytes, bytes.substr(0, 128) + "é😀", tuple({1}), map({{"k", list({None(), true, -2.5})}})});
    EXPECT_EQ(python("evaluate", "import base64\nreturn {} == value"_string.arg(python("toCode", value)),
                     EvaluationScope("value", value)),
              true);
}

TEST_F(PythonHost, AnErrorThatPassesThroughPythonKeepsItsCauseAndItsValue) {
    struct NativeFailure {};
    Error const failure("It broke."), refusal = Error::invalidArgument(5);
    failure.setCause(std::make_exception_ptr(NativeFailure()));
    auto const passed = [](Error const& error) {
        return Error::cast(
            python("evaluate", "return fail()", EvaluationScope("fail", closure([&]() -> Any { return error; }))));
    };
    EXPECT_THROW(std::rethrow_exception(passed(failure).cause()), NativeFailure);
    EXPECT_EQ(passed(refusal).value(), 5);
}

TEST_F(PythonHost, TheStackOfAnErrorHasBothEndsOfADeepOne) {
    Any const failed = python("evaluate", R"(
def fail(): [][0]
def descend(n): descend(n - 1) if n else fail()
descend(30))");
    std::string const stack = Error::cast(failed).stack().toStdString();
    EXPECT_TRUE(stack.starts_with("  File \"<script>\", line 4, in script\n")) << stack;
    EXPECT_TRUE(stack.ends_with(", in descend\n  File \"<script>\", line 2, in fail\n")) << stack;
    EXPECT_EQ(std::ranges::count(stack, '\n'), 17) << stack;
}

TEST_F(PythonHost, AnyThreadMayEvaluate) {
    std::vector<std::jthread> threads;
    for (int n = 0; n < 4; ++n)
        threads.emplace_back([n] {
            for (int round = 0; round < 20; ++round)
                EXPECT_EQ(python("evaluateExpression", "int(quor.display(n))", EvaluationScope("n", n)), n);
        });
}

TEST_F(PythonHost, ThreadsMayShareAChainOfIterators) {
    EXPECT_TRUE(is_none(python("evaluate", R"(
import concurrent.futures, itertools
items = quor.List()([1])
jobs = itertools.chain.from_iterable(items for _ in range(5000))
with concurrent.futures.ThreadPoolExecutor(4) as pool:
    for taken in pool.map(list, [jobs] * 4):
        assert set(taken) <= {1}
)")));
}

TEST_F(PythonHost, AMapGivesTheDefaultForAKeyThatAnotherThreadRemoves) {
    EXPECT_TRUE(is_none(python("evaluate", R"(
import threading
for _ in range(1000):
    sessions = quor.HashMap(quor.String, quor.Integer)({"ann": 1})
    other = threading.Thread(target=sessions.remove, args=["ann"])
    other.start()
    while (user := sessions.get("ann", "guest")) == 1:
        pass
    other.join()
    assert user == "guest", user
)")));
}

}  // namespace
}  // namespace quor::test
