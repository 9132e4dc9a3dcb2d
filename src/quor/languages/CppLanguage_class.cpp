#include "quor/languages/CppLanguage.h"
#include "quor/languages/bridge/language_class.h"

namespace quor {

using namespace internal;

namespace {

void define_class(class_builder& c) {
    c.doc("Dummy implementation of 'I_Language' interface for C/C++/ObjC languages.")
        .example_cpp("CppLanguage::toCode( List<Integer>({ 1, 2 }) );")
        .example_js_py("quor.CppLanguage.toCode( 'test' )");
    define_native_language<CppLanguage>(c, I_Language::Family::CXX);
    c.methods_delete<I_Language>({I_Language::$evaluate, I_Language::$evaluateExpression, I_Language::$validate});
    c.property(I_Language::$$canEvaluate).constant(false).overrides<I_Language>();
    c.property(I_Language::$$canValidate).constant(false).overrides<I_Language>();
}

}  // namespace

constinit std::string_view const CppLanguage::kKeywords =
    "alignas alignof and and_eq asm atomic_cancel atomic_commit atomic_noexcept auto bitand bitor bool break case "
    "catch char char8_t char16_t char32_t class compl concept const consteval constexpr constinit const_cast continue "
    "contract_assert co_await co_return co_yield decltype default delete do double dynamic_cast else enum explicit "
    "export extern false float for friend goto if inline int long mutable namespace new noexcept not not_eq nullptr "
    "operator or or_eq private protected public reflexpr register reinterpret_cast requires return short signed "
    "sizeof static static_assert static_cast struct switch synchronized template this thread_local throw true try "
    "typedef typeid typename union unsigned using virtual void volatile wchar_t while xor xor_eq";

constinit native_class CppLanguage::definition{kCast, {.name = "CppLanguage", .define = define_class}};

}  // namespace quor
