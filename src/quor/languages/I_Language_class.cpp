#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/enums/builders/string_enum_builder.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/builtins/protocols/I_Symbol.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/signature/Signature.h"
#include "quor/languages/I_Language.h"

namespace quor {

using namespace internal;

namespace {

using Self = I_Language;
using Family = I_Language::Family;

struct I_Language_Impl {
    static bool isSame(I_Language const& self, Any const& other) { return class_of(self) == class_of(other); }

    static Ordering compare(I_Language const& self, Any const& other) {
        if (isSame(self, other)) return Ordering::EQUAL;
        return static_cast<Ordering::Value>(compare_identities(self, unwrap(other)));
    }

    static Option<String> builtInTypeName(Type const&) { return {}; }
    static String nativeSignature(Signature const& signature) { return signature.toString(); }
    static String nativeTypeName(Type const& type) { return qualname(type); }
    static Untyped resolve(String const&) { return {}; }
    static Option<I_Symbol> symbolAt(String const&, EvaluationScope const&, uint64_t) { return {}; }
    static List<Error> validate(String const&, Option<EvaluationScope> const&) { return {}; }

    static I_Sequence<I_Symbol> completions(String const&, EvaluationScope const&, Option<Integer> const&) {
        return List<I_Symbol>();
    }
};

void define_abstract_methods(class_builder& c) {
    c.abstract_method<Untyped>(Self::$evaluate, "( code: String, scope: EvaluationScope? = none ) -> Untyped")
        .defaults(None(), None())
        .independent()
        .doc("Evaluates code.");
    c.abstract_method<Untyped>(Self::$evaluateExpression, "( expr: String, scope: EvaluationScope? = none ) -> Untyped")
        .defaults(None(), None())
        .independent()
        .doc("Evaluates expression.");
    c.abstract_method<String>(Self::$toCode, "( value: Any ) -> String")
        .independent()
        .doc("Generates code to create a value.");
}

// `I_Symbol` is in no module, so a signature text cannot name it: those results come from the native types.
void define_methods(class_builder& c) {
    c.method<&I_Language_Impl::compare>(Any::$__compare__);
    c.method<&I_Language_Impl::isSame>(Any::$__isSame__);
    c.method<&I_Language_Impl::builtInTypeName>(Self::$builtInTypeName, "type")
        .independent()
        .doc("Returns native name of a builtin type if the language has it.");
    c.method<&I_Language_Impl::completions>(Self::$completions,
                                            "( text: String, scope: EvaluationScope, position: Integer? = none )")
        .defaults(None())
        .independent()
        .doc("Returns autocompletion variants.");
    c.method<&I_Language_Impl::nativeSignature>(Self::$nativeSignature, "( signature: Signature ) -> String")
        .independent()
        .doc("Returns native signature representation.");
    c.method<&I_Language_Impl::nativeTypeName>(Self::$nativeTypeName, "type")
        .independent()
        .doc("Returns native name of a type.");
    c.method<&I_Language_Impl::resolve>(Self::$resolve, "path")
        .independent()
        .doc("Resolves a qualified name path to a value.");
    c.method<&I_Language_Impl::symbolAt>(Self::$symbolAt, "( text: String, scope: EvaluationScope, position: Integer )")
        .independent()
        .doc("Returns symbol at specified position.");
    c.method<&I_Language_Impl::validate>(Self::$validate,
                                         "( code: String, scope: EvaluationScope? = none ) -> List<Error>")
        .defaults(None())
        .independent()
        .doc("Returns validation diagnostics without executing code.");
}

void define_properties(class_builder& c) {
    c.property(Self::$$canValidate)
        .constant(false)
        .doc("TRUE if the language frontend can validate code without executing it.");
    c.abstract_property<Boolean>(Self::$$canEvaluate).doc("TRUE if the language frontend can evaluate a code.");
    c.abstract_property<Family>(Self::$$family).doc("Family name of the language.");
    c.abstract_property<I_Language>(Self::$$instance).doc("Instance of a language.");
    c.abstract_property<I_Set<String>>(Self::$$keywords).doc("Set of reserved keywords in the language.");
}

void define_language(class_builder& c) {
    c.abstract().extends<I_HasName, I_Immutable, I_RuntimeOnly>().doc("Interface for programming languages.");
    define_abstract_methods(c);
    define_methods(c);
    define_properties(c);
}

Class_Generic make_family() {
    return open_string_enum_builder("Family",
                                    {Family::CXX.text, Family::JAVASCRIPT.text, Family::PYTHON.text, Family::SQL.text})
        .doc("Language family.")
        .parent_module("quor"_string)
        .unwrapFor<Family>();
}

class_registration const family_registration(Family::definition);

}  // namespace

constinit native_class I_Language::definition{kCast, {.name = "I_Language", .define = define_language}};
constinit native_class I_Language::Family::definition{kCast, {.name = "Family", .make = make_family}};

}  // namespace quor
