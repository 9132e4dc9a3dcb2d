#pragma once

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/Type.h"
#include "quor/languages/bridge/hosted_language.h"

// The declarations that the classes and modules of the native languages have in common.
namespace quor::internal {

/// The members that need no interpreter. The language is named after its family.
template <class Language>
void define_native_language(class_builder& c, I_Language::Family const& family) {
    Class_Generic const parent = I_Language::getClass();
    c.extends(parent);
    c.method(I_Language::$nativeTypeName, closure<&Language::nativeTypeName>()).overrides(parent).independent();
    c.method(I_Language::$toCode, closure<&Language::toCode>()).overrides(parent).independent();

    c.property(I_HasName::$$name).constant(family.toString()).overrides<I_HasName>();
    c.property(I_Language::$$family).constant(family).overrides(parent);
    c.property(I_Language::$$instance).getter(closure<&Language::instance>()).overrides(parent);
    c.property(I_Language::$$keywords).getter(closure<&Language::keywords>()).overrides(parent);
}

/// The same, and the members that lead to the host's interpreter.
template <class Language>
void define_hosted_language(class_builder& c, I_Language::Family const& family) {
    define_native_language<Language>(c, family);
    Class_Generic const parent = I_Language::getClass();
    c.method(I_Language::$builtInTypeName, closure<&Language::builtInTypeName>()).overrides(parent).independent();
    c.method(I_Language::$evaluate, closure<&Language::evaluate>()).overrides(parent).independent().defaults(None());
    c.method(I_Language::$evaluateExpression, closure<&Language::evaluateExpression>())
        .overrides(parent)
        .independent()
        .defaults(None());
    c.method(Any::$__init__, closure<&Language::instance>()).independent();

    c.property(I_Language::$$canEvaluate).getter(closure<&Language::canEvaluate>()).overrides(parent);
    c.property<&Language::defaultImplementation, &Language::setDefaultImplementation>("defaultImplementation")
        .doc("The default implementation of the {} language."_string.arg(Language::kName));
}

template <class Language>
void define_language_module_doc(module_builder& m) {
    m.property("doc").constant("Interface to {} language."_string.arg(Language::kName));
}

template <class Language>
void define_language_module_functions(module_builder& m) {
    m.function<&Language::evaluate>("evaluate", "code, scope")
        .defaults(None())
        .doc("Evaluates {} code."_string.arg(Language::kName));
    m.function<&Language::evaluateExpression>("evaluate_expr", "code, scope")
        .defaults(None())
        .doc("Evaluates {} expression."_string.arg(Language::kName));
}

/// Has `quor_init` fill the language's module.
template <class Language>
struct language_registration {
    class_registration const cls{Language::definition};
    module_registration const doc{Language::kModule, define_language_module_doc<Language>, INIT_PROPERTIES};
    module_registration const functions{Language::kModule, define_language_module_functions<Language>};
};

}  // namespace quor::internal
