#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/kinds/TypeValue.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/languages/I_Language.h"

namespace quor {

using namespace internal;

namespace {

struct Signature_Impl {
    /// A script's list has no element type, so the items are checked one by one.
    static void init(Signature const& self, TypePart const& result, I_Sequence<Any> const& items) {
        auto const parameters = as_handle<I_Iterable<Parameter>>(items);
        fill_signature(self, type_single(result), collect_vector<Parameter>(parameters), {});
    }

    static Ordering compare(Signature const& self, Any const& other) {
        Signature const that = Signature::cast(other);
        return static_cast<Ordering::Value>(
            that ? compare_fields_in_turn(self, that, {&Signature::$_params, &Signature::$_defs, &Signature::$_ret})
                 : compare_identities(self, unwrap(other)));
    }

    static String display(Signature const& self) { return self.toString(); }
    static Signature fromFunction(I_Callable_Generic const& function) { return function.signature(); }
};

void define_methods(class_builder& c) {
    c.method<&Signature::clone>("clone")
        .overrides<I_Cloneable>()
        .doc("Creates new signature with shared parameter types.")
        .example_cpp("Signature( Integer::getType(), {} ).clone();")
        .example_js_py("quor.Signature( quor.Integer, [] ).clone()");
    c.method<&Signature::deepClone>("deepClone")
        .overrides<I_Cloneable>()
        .doc("Creates new signature with copied parameter types.")
        .example_cpp("Signature( Integer::getType(), {} ).deepClone();")
        .example_js_py("quor.Signature( quor.Integer, [] ).deepClone()");

    c.method<&Signature_Impl::compare>(Any::$__compare__, "self, other")
        .doc("Compares instance of 'Signature' with another object.");
    c.method<&Signature_Impl::display>(Any::$__display__).doc("Returns text representation.");
    c.method<&Signature_Impl::init>(Any::$__init__, "self, resultType, params: I_Sequence<Parameter>")
        .doc("Initializes instance of 'Signature' class.")
        .example_cpp("Signature( Integer::getType(), {} );")
        .example_js_py("quor.Signature( quor.Integer, [] )");
    c.method<&Signature::bindInstance>(Signature::$bindInstance, "self, class, definingClass, withSelf")
        .defaults(None(), true)
        .doc(
            "If the signature contains generic parameters - use the specified  class to replace it to concrete types.");
    c.method<&Signature_Impl::fromFunction>(Signature::$fromFunction, "func")
        .independent()
        .doc("Returns signature of the function.")
        .example_cpp("CppCallable( []{} ).signature();")
        .example_js("quor.Signature.fromFunction( (o) => o + 1 )")
        .example_py("quor.Signature.fromFunction( lambda x : x + 1 )");
    c.method<&Signature::fromString>(Signature::$fromString, "str")
        .independent()
        .doc("Parses common signature description.")
        .example_cpp(R"cpp(Signature::fromString("(self: @Self, arg: Integer) -> String"_string);)cpp")
        .example_js_py("quor.Signature.fromString( '(self: @Self, arg: Integer) -> String' )");
    c.method<&Signature::matches>(Signature::$matches, "self, func")
        .doc("Returns TRUE if a function is matches to the signature.");
    c.method<&Signature::isSpecializes>(Signature::$isSpecializes, "self, other")
        .doc("Returns TRUE if the signature conformsTo another signature.")
        .example_cpp("Signature( Integer::getType(), {} ).isSpecializes( Signature( I_Immutable::getType(), {} ) );")
        .example_js_py("quor.Signature( quor.Integer, [] ).isSpecializes( quor.Signature( quor.I_Immutable, [] ) )");
    c.method<&Signature::toString>(Signature::$toString, "self, format, lang")
        .defaults(0, None())
        .doc("Creates string representation of the signature.")
        .example_cpp("print( CppCallable( []{} ).signature().toString() );")
        .example_js_py("quor.kind_of.signature.toString()");
}

void define_properties(class_builder& c) {
    c.property<&Signature::defaults>(Signature::$$defaults)
        .doc("Values of default arguments, if any.")
        .example_cpp("print( CppCallable( []{} ).signature().defaults() );")
        .example_js_py("quor.notify.signature.defaults");
    c.property<&Signature::hasVariadicParameters>(Signature::$$hasVariadicParameters)
        .doc("TRUE if the signature has variadic parameters.")
        .example_cpp("print( CppCallable( []{} ).signature().hasVariadicParameters() );")
        .example_js_py("quor.kind_of.signature.hasVariadicParameters");
    c.property<&Signature::parameterCount>(Signature::$$parameterCount)
        .doc("Number of parameters.")
        .example_cpp("print( CppCallable( []{} ).signature().parameterCount() );")
        .example_js_py("quor.kind_of.signature.parameterCount");
    c.property<&Signature::parameters>(Signature::$$parameters)
        .doc("List with parameters.")
        .example_cpp("print( CppCallable( []{} ).signature().parameters() );")
        .example_js_py("quor.kind_of.signature.parameters");
    c.property<&Signature::parameterTypes>(Signature::$$parameterTypes)
        .doc("List with parameter types.")
        .example_cpp("print( CppCallable( [](int){} ).signature().parameterTypes() );")
        .example_js_py("quor.kind_of.signature.parameterTypes");
    c.property<&Signature::requiredParameterCount>(Signature::$$requiredParameterCount)
        .doc("Number of required parameters.")
        .example_cpp("print( CppCallable( [](int, double=0.){} ).signature().requiredParameterCount() );")
        .example_js_py("quor.kind_of.signature.requiredParameterCount");
    c.property<&Signature::resultType>(Signature::$$resultType)
        .doc("Result type of a function.")
        .example_cpp("print( CppCallable( []{} ).signature().resultType() );")
        .example_js_py("quor.kind_of.signature.resultType");
}

void define_signature(class_builder& c) {
    c.extends<I_Cloneable, I_Immutable, I_RuntimeOnly>().finalized().doc("Signature of a function.");
    c.enums_expose(Signature::Format::getClass());
    define_methods(c);
    define_properties(c);

    c.field(Signature::$_params).doc("Parameter list.");
    c.field(Signature::$_defs).doc("Default argument values.");
    c.field(Signature::$_ret).doc("Return type.");
    c.field(Signature::$_param_types).doc("Parameter types.");
    c.field(Signature::$_has_variadic_params).doc("TRUE if the signature has variadic parameters.");
}

}  // namespace

constinit native_class Signature::definition{kCast, {.name = "Signature", .define = define_signature}};

}  // namespace quor
