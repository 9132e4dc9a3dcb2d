/*
 * Defines weak references for the runtime: their construction, their types and the module
 * functions that make, test and unwrap them. A reference without a target is one shared object,
 * while each reference to a target comes from object_value_weak_ref::create. Since ordinary casts
 * and unwrap go through a reference to its target, the code here evaluates computed values but
 * stops at the reference itself.
 */
#include "quor/builtins/scalars/WeakRef.h"

#include "quor/builtins/scalars/value_class.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/core/type/type_makers.h"

namespace quor {
namespace {

using namespace internal;

// Tests the value as it stands; a computed value that yields a reference must be evaluated first,
// as is_reference does.
bool is_weak_ref(Any const& value) { return value.is(object_kind::weak_ref); }

WeakRef_Generic weak_ref(Any const& target) { return WeakRef_Generic::createInstance(target); }

struct WeakRef_Impl {
    // A target that is gone comes back as an empty handle, which is None to the caller.
    static Option<Untyped> resolve(WeakRef_Generic const& self) { return Untyped(self.resolve()); }

    static void validator(Class_Generic const& cls) {
        type_vector const& arguments = class_object(cls).type_arguments();
        // Without type arguments there is no target type to check, so the class gets just a
        // default value.
        if (arguments.empty()) return set_default_value(cls, WeakRef_Generic::createInstance());

        // The type is copied into the closure, so the closure does not depend on the argument
        // vector of the class. The target is tried against the type first; then None gives the
        // empty reference, and anything else is an invalid-argument Error.
        install_constructors(
            cls, WeakRef_Generic::createInstance(), closure([type = arguments.front()](Any const& target) -> Any {
                I_Callable_Generic const accepts = I_Callable_Generic::cast(Type::$_predicate.raw(type));
                // A type without a callable predicate accepts no target, which leaves None as the
                // only valid argument.
                if (accepts && accepts(target).isTrue()) return weak_ref(target);
                return is_none(target) ? Any(WeakRef_Generic::createInstance()) : Error::invalidArgument(target);
            }));
    }

    // Asks only whether the value is a reference, whatever its target; refers_to checks the target
    // as well.
    static bool is_reference(Any const& value) { return is_weak_ref(evaluate_result(value)); }
    static Type make_type(Class_Generic const& cls) { return make_class_type(cls, closure<&is_reference>()); }

    static bool refers_to(Any const& value, std::span<Type const> arguments) {
        // The handle type is assumed here before it is known, so is_weak_ref must come first in
        // the test below. A reference whose target is gone offers the type an empty handle,
        // whereas castInstance accepts such a reference outright.
        auto const reference = as_handle<WeakRef_Generic>(evaluate_result(value));
        return is_weak_ref(reference) && arguments.front().matches(reference.resolve());
    }
};

void define_weak_ref(class_builder& c) {
    c.finalized()
        .default_parameters<Any>()
        .validator<&WeakRef_Impl::validator>()
        .type_factory<&instantiation_type<&WeakRef_Impl::refers_to>>()
        .doc(
            "Weak reference to an object.\nA weak reference to an object is a reference that does not prevent the "
            "object from being reclaimed by the garbage collector.")
        .example_cpp("const WeakRef wr { globals() };\nconst auto hm = wr.resolve();")
        .example_js("const w = quor.weak_ref( quor.globals )\nquor.is_weak_ref( w )")
        .example_py("w = quor.weak_ref( quor.globals )\nreturn quor.is_weak_ref( w )");

    c.method<&init_signature<WeakRef_Generic, Any const&>>(Any::$__init__, "( obj: @T ) -> @Self")
        .independent()
        .example_cpp("const WeakRef wr { globals() };")
        .example_js_py("quor.weak_ref( quor.globals )");
    c.method<&WeakRef_Impl::resolve>("resolve", "( self: @Self ) -> @T?")
        .doc("Attempts to resolve the weak reference and \nreturns the target object if it is still alive.")
        .example_cpp("const WeakRef wr { globals() }; const auto o = wr.resolve();")
        .example_js("const w = quor.weak_ref( quor.globals )\no = quor.unwrap( w )")
        .example_py("w = quor.weak_ref( quor.globals )\nreturn quor.unwrap( w )");
}

void define_functions(module_builder& m) {
    m.function<&weak_ref>("weak_ref", "obj")
        .doc("Creates new weak reference to the object.")
        .example_js_py("quor.weak_ref( quor.globals )");
    m.function<&is_weak_ref>("is_weak_ref", "obj")
        .doc("Returns TRUE if the object is weak reference.")
        .example_js_py("quor.is_weak_ref( quor.weak_ref( quor.globals ) )");
    // Registers the runtime's general unwrap, so scripts can pass computed values and storage
    // references as well as weak references.
    m.function<&unwrap>("unwrap", "obj")
        .doc("Unwraps builtin proxies (weak references, computed values and references to objects in storages).")
        .example_js_py("o = quor.unwrap( quor.weak_ref( quor.globals ) )");
}

module_registration const registration("quor", define_functions);

}  // namespace

constinit native_class WeakRef_Generic::definition{
    kCast, {.name = "WeakRef<T>", .define = define_weak_ref, .make_type = WeakRef_Impl::make_type}};

WeakRef_Generic WeakRef_Generic::createInstance() noexcept {
    return as_handle<WeakRef_Generic>(Any::adopt(g_value_weak_ref_empty));
}

WeakRef_Generic WeakRef_Generic::createInstance(Any const& target) {
    return as_handle<WeakRef_Generic>(object_value_weak_ref::create(target));
}

WeakRef_Generic WeakRef_Generic::cast(Any const& value) {
    // Unwrapping is switched off because it would replace the reference by its target, and the
    // cast would then search the wrong object. Each prototype is evaluated before it is tested,
    // and the walk stops at the first weak reference.
    prototype_walk walk(evaluate_result(value), prototype_walk::unwrapping::none);
    while (walk && !is_weak_ref(*walk)) walk.go_to(evaluate_result(walk->get()->prototype()));
    return as_handle<WeakRef_Generic>(*walk);
}

bool WeakRef_Generic::castInstance(WeakRef_Generic const& reference, Type const& target) {
    // The target is held in a strong handle, so it cannot go away between the test and the match.
    Any const alive = reference.resolve();
    return !alive || target.matches(alive);
}

}  // namespace quor
