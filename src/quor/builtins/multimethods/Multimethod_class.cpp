#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"

namespace quor {

namespace {

using namespace internal;

using function_pack = Ellipsis<I_Callable_Generic>;

Multimethod_Generic filled(Multimethod_Generic multimethod, function_pack const& functions) {
    for (Any const& function : functions.items())
        multimethod.addOverloadChecked(convert_to<I_Callable_Generic>(function).unwrap());
    return multimethod;
}

struct Multimethod_Impl {
    static Multimethod_Generic make(function_pack const& functions) {
        return filled(as_handle<Multimethod_Generic>(make_object<object_value_multimethod>()), functions);
    }

    static void validator(Class_Generic const& cls) {
        type_vector const& arguments = class_object(cls).type_arguments();
        if (arguments.empty()) return;

        Type const result = arguments[0];
        auto const factory = make_object<object_value_multimethod>();
        factory->add_function(closure([result]() -> Any { return Multimethod_Generic::createInstance(result); }));
        factory->add_function(closure([result](function_pack const& functions) {
            return filled(Multimethod_Generic::createInstance(result), functions);
        }));
        class_object(cls).set_factory(as_handle<I_Callable_Generic>(factory));
    }
};

void define_multimethod(class_builder& c) {
    c.default_parameters<Any>().finalized().extends<CppCallable_Generic>().instantiates<CppCallable_Generic>();
    c.type_factory<&callable_type_factory<Multimethod_Generic>>().validator<&Multimethod_Impl::validator>();
    c.doc("A dynamically dispatched function.")
        .example_cpp(
            "const Multimethod<Integer> f( \"f\"_string, closure( []{ return Integer( 0 ); } ) );\n"
            "f();")
        .example_js(
            "const f = quor.Multimethod.make( () => 0, (x) => x )\n"
            "f( 123 )")
        .example_py(
            "f = quor.Multimethod.make( lambda : 0, lambda x : x )\n"
            "f( 123 )");

    c.method<&init_signature<Multimethod_Generic, Multimethod_Generic const&, function_pack const&>>(
         Any::$__init__, "( self: @Self, funcs...: I_Callable )")
        .overrides<CppCallable_Generic>()
        .defaults(String());
    override_cloning<Multimethod_Generic, CppCallable_Generic>(c);

    c.method<&Multimethod_Generic::addOverload>(Multimethod_Generic::$addOverload,
                                                "( self, func: I_Callable<@R> ) -> Error?")
        .doc("Adds a new overload to the multimethod.")
        .example_cpp(
            "const Multimethod<Integer> f( \"f\"_string );\n"
            "f.addOverload( closure( []{ return Integer( 0 ); } ) ).unwrap();\n"
            "f.addOverload( closure( []( Integer x ){ return x; } ) ).unwrap();\n"
            "f( 123 );")
        .example_js(
            "const f = quor.Multimethod( quor.Integer )()\n"
            "f.addOverload( () => 0 )\n"
            "f.addOverload( (x) => x )\n"
            "f( 123 )")
        .example_py(
            "f = quor.Multimethod( quor.Integer )()\n"
            "f.addOverload( lambda : 0 )\n"
            "f.addOverload( lambda x : x )\n"
            "f( 123 )");
    c.method<&Multimethod_Impl::make>(Multimethod_Generic::$make, "( funcs...: I_Callable ) -> Multimethod")
        .independent()
        .doc("Factory to create a multimethod from a set of functions.");

    c.property<&Multimethod_Generic::overloads>(Multimethod_Generic::$$overloads)
        .doc("Returns the list of all overloads.");
}

}  // namespace

constinit native_class Multimethod_Generic::definition{kCast, {.name = "Multimethod<R>", .define = define_multimethod}};

}  // namespace quor
