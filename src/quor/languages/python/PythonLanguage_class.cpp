#include "quor/languages/bridge/language_class.h"
#include "quor/languages/python/PythonLanguage.h"

namespace quor {

using namespace internal;

namespace {

struct PythonLanguage_Impl {
    static void validator(Class_Generic const& cls) { PythonLanguage::implementation->offer(cls); }
};

void define_class(class_builder& c) {
    c.parent_module(String(PythonLanguage::kModule))
        .validator<&PythonLanguage_Impl::validator>()
        .doc("Implementation of 'I_Language' interface for Python language.")
        .example_cpp(R"(PythonLanguage::evaluateExpression("[1, 2, 3]");)")
        .example_js_py("quor.python.PythonLanguage.evaluateExpression('[1, 2, 3]')");
    define_hosted_language<PythonLanguage>(c, I_Language::Family::PYTHON);

    c.method<&PythonLanguage::resolve>(I_Language::$resolve).overrides<I_Language>().independent();
    c.method<&PythonLanguage::evaluateInSandbox>("evaluateInSandbox")
        .defaults(None())
        .independent()
        .doc("Evaluates Python code in a sandbox.");
    c.method<&PythonLanguage::evaluateExpressionInSandbox>("evaluateExpressionInSandbox")
        .defaults(None())
        .independent()
        .doc("Evaluates a Python expression in a sandbox.");
    assign_python_names();
}

language_registration<PythonLanguage> const registration;

}  // namespace

Result<Untyped> PythonLanguage::evaluateInSandbox(String const& code, Option<EvaluationScope> const& scope) {
    return implementation->forward(host_operation::evaluateInSandbox, code, scope);
}

Result<Untyped> PythonLanguage::evaluateExpressionInSandbox(String const& expr, Option<EvaluationScope> const& scope) {
    return implementation->forward(host_operation::evaluateExpressionInSandbox, expr, scope);
}

Result<Untyped> PythonLanguage::resolve(String const& path) {
    return implementation->forward(host_operation::resolve, path, {});
}

constinit std::string_view const PythonLanguage::kKeywords =
    "False None True and as assert async await break class continue def del elif else except finally for from global "
    "if import in is lambda nonlocal not or pass raise return try while with yield";

constinit native_class PythonLanguage::definition{kCast, {.name = "PythonLanguage", .define = define_class}};
constinit immortal<default_implementation> PythonLanguage::implementation{definition, host_operation::resolve};

}  // namespace quor
