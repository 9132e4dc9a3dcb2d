#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/lazy/Policy.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

struct Lazy_Impl {
    static Computed_Generic make(I_Callable_Generic const& function, Ellipsis<Any> const& arguments) {
        return Computed_Generic::createInstance(Computed_Generic::Policy::LAZY, function, arguments.items());
    }

    static void validator(Class_Generic const& cls) {
        object_value_class& instantiation = class_object(cls);
        if (instantiation.type_arguments().empty()) return;
        instantiation.set_factory(
            closure([result = instantiation.type_arguments().front()](I_Callable_Generic const& function,
                                                                      Ellipsis<Any> const& arguments) -> Any {
                if (!function.resultType().conformsTo(result)) return Error("Type mismatch!");
                return make(function, arguments);
            }));
    }
};

bool is_computed(Any const& value) { return is_lazy_result(Computed_Generic::cast(value)); }

/// Gives a declaration its three examples, each of which goes on from one lazy value `l`.
template <class Builder>
void show(Builder& declaration, char const* cpp, char const* js, char const* py) {
    declaration.example_cpp("const Lazy l( []{{ return 123; } );{}"_string.arg(cpp))
        .example_js("const l = quor.Lazy( () => 123 );\n{}"_string.arg(js))
        .example_py("l = quor.Lazy( lambda: 123 )\nreturn {}"_string.arg(py));
}

void define_computed(class_builder& c) {
    using Self = Computed_Generic;
    c.extends<I_RuntimeOnly>().finalized().validator<&Lazy_Impl::validator>().type_factory<&computed_class_type>();
    c.enums(details::Policy::getClass());
    show(c.doc("Class to create lazy evaluated values."), "", "l + 1;", "l + 1");

    c.method<&init_signature<Computed_Generic, I_Callable_Generic const&, Ellipsis<Any> const&>>(
         Any::$__init__, "( func: I_Callable<@R>, args...: Any )")
        .independent()
        .doc("Constructs new lazy value from a function and optional arguments.");
    show(c.method<&Self::evaluate>(Self::$evaluate).doc("Returns result but don't unwrap all nested proxies."),
         "\nl.evaluate();", "l.evaluate();", "l.evaluate()");
    show(c.method<&Self::evaluateAsync>(Self::$evaluateAsync, "self, callback")
             .defaults(None())
             .doc("Evaluates the lazy value in a separate thread."),
         "\nl.evaluateAsync();", "l.evaluateAsync( x => quor.print( x ) );",
         "l.evaluateAsync( lambda x: quor.print( x ) )");
    show(c.method<&Self::invalidate>(Self::$invalidate)
             .doc("Invalidates the lazy value, so it will be re-evaluated on next access."),
         "\nl.invalidate();", "l.invalidate();", "l.invalidate()");
    show(c.method<&Lazy_Impl::make>(Self::$make, "( func: I_Callable, args...: Any ) -> Lazy")
             .independent()
             .doc("Creates new lazy value."),
         "", "l + 1;", "l + 1");
    show(c.method<&Self::mapImpl>(Self::$map, "self, func").doc("Creates lazy value mapper."),
         "\nl.map( []( Integer n ){ return String::fromInteger( n ); } );", "l.map( x => -x );",
         "l.map( lambda x: -x )");
    c.method<&Self::waitFor>(Self::$waitFor, "self, ms")
        .doc(
            "Waits for the result to become available. Blocks until specified timeout_duration has elapsed or the "
            "result becomes available, whichever comes first. Doesn't start the evaluation. 0 or less means no time "
            "limit.");

    show(c.property<&Self::isEvaluated>(Self::$$evaluated).doc("TRUE if lazy value was evaluated already."),
         "\nl.isEvaluated();", "l.evaluated;", "l.evaluated");
    c.property<&Self::policy>(Self::$$policy).doc("Controls when and how often the underlying function is invoked.");
    show(c.property<&Self::isRequested>(Self::$$requested)
             .doc("TRUE if the lazy value has been requested ('value' method was called)."),
         "\nl.isRequested();", "l.requested;", "l.requested");
    c.property<&Self::sourceArguments>(Self::$$sourceArguments).doc("Source arguments for non-evaluated lazy value.");
    c.property<&Self::sourceFunction>(Self::$$sourceFunction).doc("Source function for non-evaluated lazy value.");
}

void define_functions(module_builder& m) {
    m.function<&is_computed>("is_computed", "obj").doc("Returns TRUE if the object is unevaluated computed value.");
}

module_registration const registration("quor", define_functions);

}  // namespace

constinit native_class Computed_Generic::definition{
    kCast, {.name = "Computed<R>", .define = define_computed, .make_type = computed_class_type}};

}  // namespace quor
