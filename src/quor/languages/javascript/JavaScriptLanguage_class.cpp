#include "quor/languages/bridge/language_class.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace quor {

using namespace internal;

namespace {

struct JavaScriptLanguage_Impl {
    static void validator(Class_Generic const& cls) { JavaScriptLanguage::implementation->offer(cls); }
};

void define_class(class_builder& c) {
    c.parent_module(String(JavaScriptLanguage::kModule))
        .validator<&JavaScriptLanguage_Impl::validator>()
        .doc("Interface to JavaScript language.")
        .example_cpp(R"(JavaScriptLanguage::evaluateExpression(u"[1, 2, 3]"_string);)")
        .example_js_py("quor.javascript.JavaScriptLanguage.evaluateExpression('[1, 2, 3]')");
    define_hosted_language<JavaScriptLanguage>(c, I_Language::Family::JAVASCRIPT);
    assign_javascript_names();
}

language_registration<JavaScriptLanguage> const registration;

}  // namespace

constinit std::string_view const JavaScriptLanguage::kKeywords =
    "abstract arguments async await boolean break byte case catch char class const continue debugger default delete "
    "do double else enum eval export extends false final finally float for function goto if implements import in "
    "instanceof int interface let long native new null package private protected public return short static super "
    "switch synchronized this throw throws transient true try typeof using var void volatile while with yield";

constinit native_class JavaScriptLanguage::definition{kCast, {.name = "JavaScriptLanguage", .define = define_class}};
constinit immortal<default_implementation> JavaScriptLanguage::implementation{definition,
                                                                              host_operation::evaluateExpression};

}  // namespace quor
