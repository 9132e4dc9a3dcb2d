#include "quor/languages/I_Language.h"

#include <gmock/gmock.h>

#include <functional>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/builtins/objects/identity.h"
#include "quor/builtins/protocols/I_Symbol.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/module/lookup.h"
#include "quor/core/signature/Signature.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/find_language.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "quor/languages/python/PythonLanguage.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using internal::class_builder;
using testing::AllOf;
using testing::HasSubstr;

Untyped failure() { return Any(Error("broken")); }

/// Defines a language with the members that it must have, and those that `declare` adds, and gives its object.
I_Language new_language(char const* name, std::function<void(class_builder&)> const& declare = [](class_builder&) {}) {
    auto const object = std::make_shared<Any>();
    auto const echo = [](Any const& code, Any const& scope) -> Untyped { return list({code, scope}); };

    class_builder c{"{}Language"_string.arg(name)};
    c.extends<I_Language>();
    c.method(I_Language::$evaluate, closure(echo)).overrides<I_Language>().independent();
    c.method(I_Language::$evaluateExpression, closure(echo)).overrides<I_Language>().independent();
    c.method(I_Language::$toCode, closure([](Any const&) { return failure(); })).overrides<I_Language>().independent();
    c.property(I_HasName::$$name).constant(name).overrides<I_HasName>();
    c.property(I_Language::$$instance)
        .getter(closure([object]() -> Untyped { return *object; }))
        .overrides<I_Language>();
    for (char const* property : {"canEvaluate", "family", "keywords"})
        c.property(property).getter(closure<&failure>()).overrides<I_Language>();
    declare(c);
    *object = c.unwrap().allocateInstance().unwrap();
    return I_Language::cast(*object);
}

template <class Function>
I_Language language_with(char const* method, Function function) {
    return new_language("Custom", [&](class_builder& c) {
        c.method(method, closure(function)).template overrides<I_Language>().independent();
    });
}

TEST(I_Language, HasABaseBodyForEveryOptionalMember) {
    I_Language const language = new_language("Minimal");
    EvaluationScope const scope;
    Signature const signature = Signature::fromString("( a: Integer ) -> String").unwrap();

    EXPECT_FALSE(language.builtInTypeName(Integer::getType()));
    EXPECT_EQ(language.nativeTypeName(Integer::getType()), "quor.Integer");
    EXPECT_EQ(language.nativeSignature(signature), signature.toString());
    EXPECT_EQ(shown(language.completions("a", scope)), shown(List<I_Symbol>()));
    EXPECT_FALSE(language.symbolAt("a", scope, 0));
    EXPECT_TRUE(language.resolve("a.b").is(internal::object_kind::none));
    EXPECT_EQ(shown(language.validate("a")), shown(List<Error>()));
    EXPECT_FALSE(language.canValidate());
}

TEST(I_Language, DeclaresTheSignaturesThatNameASymbol) {
    auto const signature = [](char const* method) {
        return I_Language::getClass().definedMethod(method).unwrap().signature().toString().toStdString();
    };
    EXPECT_THAT(signature("completions"), AllOf(HasSubstr("text: String"), HasSubstr("-> I_Sequence<I_Symbol>")));
    EXPECT_THAT(signature("symbolAt"), AllOf(HasSubstr("position: Integer"), HasSubstr("I_Symbol")));
}

TEST(I_Language, HandsTheScopeOnOrNone) {
    I_Language const language = new_language("Echo");
    EvaluationScope const scope;
    EXPECT_EQ(shown(language.evaluate("a")), shown(list({"a", None()})));
    EXPECT_EQ(I_Sequence_Generic::cast(language.evaluateExpression("a", scope)).at(1).get(), scope.get());
}

TEST(I_Language, ReplacesAFailureByAFallbackExceptInToCode) {
    I_Language const language = language_with("nativeTypeName", [](Any const&) { return failure(); });
    EXPECT_EQ(error_of(language.toCode(1)), "broken");
    EXPECT_EQ(language.nativeTypeName(Integer::getType()), "");
    EXPECT_FALSE(language.canEvaluate());
    EXPECT_EQ(language.family(), "");
    EXPECT_TRUE(language.keywords().isEmpty().isTrue());
}

TEST(I_Language, DoesNotPassCodeThatItFailedToValidate) {
    auto const diagnostics = [](Any const& outcome) {
        return language_with("validate", [outcome](Any const&, Any const&) -> Untyped { return outcome; })
            .validate("a")
            .copyItems();
    };
    ASSERT_EQ(diagnostics(failure()).size(), 1U);
    EXPECT_EQ(error_of(diagnostics(failure())[0]), "broken");
    EXPECT_EQ(diagnostics(List<Error>{Error("one"), Error("two")}).size(), 2U);
    EXPECT_EQ(diagnostics(list({1})).size(), 0U);
}

TEST(I_Language, ThrowsForADeletedMethod) {
    I_Language const language = CppLanguage::instance();
    EXPECT_THAT(error_of(internal::catching([&] { return language.evaluate("1"); })), HasSubstr("Bad option access."));
    EXPECT_FALSE(language.canEvaluate());
    EXPECT_FALSE(language.boundMethod("validate"));
}

TEST(I_Language, ObjectsOfOneClassAreOneLanguage) {
    Any const cpp = CppLanguage::instance(), python = PythonLanguage::instance();
    Any const other_cpp = CppLanguage::getClass().allocateInstance();
    EXPECT_TRUE(is_same(cpp, other_cpp));
    EXPECT_EQ(call(cpp, "__compare__", other_cpp), Ordering::EQUAL);
    EXPECT_FALSE(is_same(cpp, python));
    EXPECT_EQ(compare_objects_value(cpp, python) * compare_objects_value(python, cpp), -1);
}

TEST(I_Language, AnyTextIsAFamily) {
    I_Language::Family const python = I_Language::Family::PYTHON;
    EXPECT_EQ(I_Language::Family("Python").get(), python.get());
    EXPECT_EQ(I_Language::Family("Lisp"), "Lisp");
    EXPECT_EQ(find_class("quor.Family").get(), I_Language::Family::getClass().get());
}

TEST(NativeLanguages, TellTheirNameFamilyAndKeywords) {
    struct Row {
        I_Language language;
        char const *name, *keyword, *identifier;
        int keywords;
    };
    for (Row const& row : {Row{CppLanguage::instance(), "C++", "co_await", "final", 98},
                           Row{JavaScriptLanguage::instance(), "JavaScript", "using", "of", 66},
                           Row{PythonLanguage::instance(), "Python", "nonlocal", "match", 35}}) {
        SCOPED_TRACE(row.name);
        EXPECT_EQ(row.language.name(), row.name);
        EXPECT_EQ(row.language.family(), row.name);
        EXPECT_EQ(row.language.propertyValue("instance").get(), row.language.get());
        auto const keywords = HashSet_Generic::cast(row.language.keywords());
        EXPECT_EQ(keywords.length(), row.keywords);
        EXPECT_TRUE(keywords.contains(String(row.keyword)));
        EXPECT_FALSE(keywords.contains(String(row.identifier)));
        EXPECT_TRUE(keywords.clear().isError());
    }
}

TEST(FindLanguage, TakesAClassNameOrAPartOfALanguagesName) {
    Any const python = PythonLanguage::instance();
    for (auto const& [name, language] : std::initializer_list<std::pair<char const*, Any>>{
             {"PythonLanguage", python},
             {"quor.python.PythonLanguage", python},
             {"PYT", python},
             {"script", JavaScriptLanguage::instance()},
             {"c++", CppLanguage::instance()},
             {"Integer", {}},
             {"I_Language", {}},
             {"", {}},
         })
        EXPECT_EQ(Option<I_Language>::cast(call_quor("find_language", name)).get(), language.get()) << name;
}

TEST(FindLanguage, PrefersTheOldestLanguageThatIsNotInternal) {
    I_Language const hidden =
        new_language("HiddenForth", [](class_builder& c) { c.importance(internal::kImportanceInternal); });
    I_Language const first = new_language("FirstForth");
    I_Language const second = new_language("SecondForth");
    EXPECT_EQ(find_language("forth").get(), first.get());
    EXPECT_EQ(find_language("hidden").get(), hidden.get());
}

}  // namespace
}  // namespace quor::test
