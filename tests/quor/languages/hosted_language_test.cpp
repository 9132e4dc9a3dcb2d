#include <gmock/gmock.h>

#include <thread>

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/lookup.h"
#include "quor/core/signature/Signature.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "quor/languages/javascript/JavaScriptScript.h"
#include "quor/languages/python/PythonLanguage.h"
#include "quor/languages/python/PythonScript.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

constexpr char const* kNoPython = "No default PythonLanguage implementation set.";

/// A host's class whose methods answer "Class.method(text)", with the scope's `self` behind the text.
template <class Language>
Class<Language> new_host(char const* name, std::initializer_list<char const*> methods, Any const& can_evaluate = true) {
    internal::class_builder c{String(name)};
    c.extends<Language>();
    for (char const* method : methods) {
        auto const answer = [=](String const& text, Ellipsis<EvaluationScope> const& scopes) -> Untyped {
            EvaluationScope const scope = EvaluationScope::cast(scopes.atOr(0, None()));
            return Any("{}.{}({}{})"_string.arg(name, method, text, scope ? scope.self() : Any()));
        };
        c.method(method, closure(answer)).template overrides<Language>().independent();
    }
    if (can_evaluate)
        c.property("canEvaluate")
            .getter(closure([=]() -> Untyped { return can_evaluate; }))
            .template overrides<Language>();
    return internal::as_handle<Class<Language>>(c.unwrap());
}

EvaluationScope scope_with_self(Any const& self) {
    EvaluationScope const scope;
    scope.setSelf(self);
    return scope;
}

template <class Language>
void expect_first_host_wins() {
    char const* const name = Language::definition.name();
    EXPECT_EQ(error_of(Language::evaluate("1")), "No default " + std::string(name) + " implementation set.");
    EXPECT_FALSE(Language::canEvaluate());

    new_host<Language>(name, {"evaluate"});
    EXPECT_FALSE(Language::defaultImplementation());

    auto const first = new_host<Language>("First", {"evaluate"});
    auto const second = new_host<Language>("Second", {"evaluate"}, 1);
    EXPECT_EQ(Language::defaultImplementation().get(), first.get());
    EXPECT_EQ(Language::evaluate("1"), "First.evaluate(1)");
    EXPECT_TRUE(Language::canEvaluate());

    Any const language = Language::getClass()();
    EXPECT_EQ(language.get(), Language::instance().get());
    for (Any const& wrong : {Any(), Any(1), Any(String::getClass())})
        EXPECT_TRUE(BadArgument::cast(language.setPropertyValue("defaultImplementation", wrong))) << wrong;
    EXPECT_EQ(language.propertyValue("defaultImplementation").get(), first.get());

    language.setPropertyValue("defaultImplementation", second);
    EXPECT_EQ(Language::evaluate("1"), "Second.evaluate(1)");
    EXPECT_EQ(language.propertyValue("canEvaluate"), false);
}

// It needs a process in which nothing is registered yet, so it stands first.
TEST(HostedLanguage, RegistersTheFirstDerivedClassUntilAnotherIsAssigned) {
    expect_first_host_wins<PythonLanguage>();
    expect_first_host_wins<JavaScriptLanguage>();
}

TEST(HostedLanguage, ForwardsEachOperationToItsOwnMethod) {
    PythonLanguage::setDefaultImplementation(new_host<PythonLanguage>(
        "Py", {"evaluate", "evaluateExpression", "evaluateInSandbox", "evaluateExpressionInSandbox", "resolve"}));
    JavaScriptLanguage::setDefaultImplementation(
        new_host<JavaScriptLanguage>("Js", {"evaluate", "evaluateExpression"}));

    for (auto const& [function, answer] : std::initializer_list<std::pair<char const*, std::string>>{
             {"quor.python.evaluate", "Py.evaluate"},
             {"quor.python.evaluate_expr", "Py.evaluateExpression"},
             {"quor.python.PythonLanguage.evaluateInSandbox", "Py.evaluateInSandbox"},
             {"quor.python.PythonLanguage.evaluateExpressionInSandbox", "Py.evaluateExpressionInSandbox"},
             {"quor.javascript.evaluate", "Js.evaluate"},
             {"quor.javascript.evaluate_expr", "Js.evaluateExpression"},
             {"quor.javascript.JavaScriptLanguage.evaluateExpression", "Js.evaluateExpression"},
         }) {
        I_Callable_Generic const evaluate = find_function(function).unwrap();
        EXPECT_EQ(evaluate("a"), answer + "(a)");
        EXPECT_EQ(evaluate("a", None()), answer + "(a)");
        EXPECT_EQ(evaluate("a", scope_with_self("!")), answer + "(a!)");

        EvaluationScope::setCurrentScope(scope_with_self("?"));
        EXPECT_EQ(evaluate("a"), answer + "(a?)");
        EXPECT_EQ(evaluate("a", scope_with_self("!")), answer + "(a!)");
        EXPECT_EQ(call(PythonLanguage::instance(), "resolve", "a.b"), "Py.resolve(a.b)");
        EvaluationScope::resetCurrentScope();
    }
}

TEST(HostedLanguage, CountsInheritedMembersAsAbsent) {
    PythonLanguage::setDefaultImplementation(new_host<PythonLanguage>("Plain", {"evaluate"}, Any()));
    EXPECT_FALSE(PythonLanguage::canEvaluate());
    EXPECT_EQ(error_of(PythonLanguage::evaluateInSandbox("1")), kNoPython);
    EXPECT_EQ(error_of(PythonLanguage::resolve("a")), kNoPython);

    PythonLanguage::setDefaultImplementation(PythonLanguage::getClass());
    EXPECT_EQ(error_of(PythonLanguage::evaluate("1")), kNoPython);
    EXPECT_EQ(error_of(PythonScript("1")()), kNoPython);
}

TEST(HostedLanguage, EvaluatesWhileAnotherThreadReplacesTheHost) {
    std::array const hosts{new_host<PythonLanguage>("A", {"evaluate"}), new_host<PythonLanguage>("B", {"evaluate"})};
    PythonLanguage::setDefaultImplementation(hosts[0]);
    std::jthread const replacer([&] {
        for (int i = 0; i < 500; ++i) PythonLanguage::setDefaultImplementation(hosts[i % 2]);
    });
    for (int i = 0; i < 500; ++i) ASSERT_TRUE(PythonLanguage::evaluate("1").asOr<String>().endsWith(".evaluate(1)"));
}

TEST(Script, EvaluatesItsTextInTheCallingThreadsScope) {
    PythonLanguage::setDefaultImplementation(new_host<PythonLanguage>("Py", {"evaluate"}));
    JavaScriptLanguage::setDefaultImplementation(new_host<JavaScriptLanguage>("Js", {"evaluate"}));
    PythonScript const script("a");
    EXPECT_EQ(script(1, 2), "Py.evaluate(a)");
    EXPECT_EQ(JavaScriptScript::getClass()("b").unwrap().as<I_Callable_Generic>().unwrap()(), "Js.evaluate(b)");

    EvaluationScope::setCurrentScope(scope_with_self("!"));
    EXPECT_EQ(script(), "Py.evaluate(a!)");
    std::jthread([&] { EXPECT_EQ(script(), "Py.evaluate(a)"); }).join();
    EvaluationScope::resetCurrentScope();
}

TEST(Script, DescribesItselfAndCopiesItsText) {
    EXPECT_EQ(PythonScript().code(), "");
    PythonScript const script("1 + 1");
    for (PythonScript const& copy : {script.clone(), script.deepClone()}) {
        EXPECT_EQ(copy.code(), "1 + 1");
        copy.setCode("2");
        EXPECT_EQ(copy.fieldValue("_code"), "2");
    }
    EXPECT_EQ(script.code(), "1 + 1");
    EXPECT_EQ(script.language().get(), PythonLanguage::instance().get());
    EXPECT_EQ(JavaScriptScript().languageName(), "JavaScript");
    EXPECT_EQ(script.parameterCount(), 0);
    EXPECT_EQ(script.signature().parameterCount(), 0);
    EXPECT_TRUE(script.resultType().isAny());
    EXPECT_EQ(CppLanguage::toCode(script), "/*PythonScript*/");
}

}  // namespace
}  // namespace quor::test
