#include "quor/builtins/lazy/EvaluationScope.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/support/thread_value.h"

namespace quor {
namespace {

using Variables = EvaluationScope::Variables;
using OutVariables = EvaluationScope::OutVariables;

constinit meta_field_fixed<Option<Variables>, 0> const $_locals{"_locals"};
constinit meta_field_fixed<Option<Variables>, 1> const $_globals{"_globals"};
constinit meta_field_fixed<Option<Class_Generic>, 2> const $_global_object_class{"_global_object_class"};
constinit meta_field_fixed<Option<OutVariables>, 3> const $_out_locals{"_out_locals"};
constinit meta_field_fixed<Any, 4> const $_self{"_self"};

constinit thread_local internal::thread_value current_scope;

Any copy_of(Variables const& variables) {
    if (!variables) return {};
    HashMap<String, Any> const copy;
    for (auto const& pair : variables) copy.setUnsafe(pair.at<0>(), pair.at<1>());
    return copy;
}

struct EvaluationScope_Impl {
    static EvaluationScope init(Option<Variables> const& locals, Option<Variables> const& globals,
                                Option<OutVariables> const& out_locals) {
        EvaluationScope scope;
        $_locals.store(scope, locals);
        $_globals.store(scope, globals);
        $_out_locals.store(scope, out_locals);
        return scope;
    }

    static Option<EvaluationScope> tryFrom(Any const& value, Option<Class_Generic> const&) {
        if (Variables const locals = Variables::cast(value)) return EvaluationScope(locals);
        return {};
    }

    // The scope that is replaced goes last: its values may ask for the current scope as they are released.
    static void setCurrentScope(Option<EvaluationScope> scope) { current_scope.exchange(std::move(scope)); }
};

void define_class(internal::class_builder& c) {
    c.doc("Holds optional locals, globals, and output-locals maps for language evaluation calls.")
        .parent_module("quor")
        .extends<I_Cloneable, I_RuntimeOnly>();

    c.method<&EvaluationScope_Impl::init>(Any::$__init__, "locals, globals, out_locals")
        .independent()
        .defaults(None(), None(), None());
    c.method<&EvaluationScope_Impl::tryFrom>(Any::$__tryFrom__).independent();
    c.method<&EvaluationScope::clone>(I_Cloneable::$clone).overrides<I_Cloneable>();
    c.method<&I_Cloneable::deepCloneFields>(I_Cloneable::$deepClone).overrides<I_Cloneable>();

    c.property<&EvaluationScope::currentScope, &EvaluationScope_Impl::setCurrentScope>("currentScope")
        .doc("Thread-local default scope used when no explicit scope is provided.");
    c.property("locals").get_set($_locals).doc("Local variables passed into evaluation.");
    c.property("globals").get_set($_globals).doc("Global variables passed into evaluation.");
    c.property("globalObjectClass")
        .get_set($_global_object_class)
        .doc("Root global object class used by completion engines.");
    c.property("outLocals").get_set($_out_locals).doc("Output map that receives local variables after evaluation.");
    c.property("self").get_set($_self).doc("The object that is being evaluated. Passed to the language as 'self'.");

    c.fields($_locals, $_globals, $_global_object_class, $_out_locals, $_self);
}

}  // namespace

constinit internal::native_class EvaluationScope::definition{kCast,
                                                             {.name = "EvaluationScope", .define = define_class}};

EvaluationScope::EvaluationScope() : handle(internal::unchecked, definition.allocate()) {}

EvaluationScope::EvaluationScope(String const& name, Any const& value) : EvaluationScope({{name, value}}) {}

EvaluationScope::EvaluationScope(std::initializer_list<std::pair<String const, Any>> locals) : EvaluationScope() {
    HashMap<String, Any> const map;
    for (auto const& [name, value] : locals) map.I_Map_Generic::setUnsafe(name, value);
    $_locals.store(*this, map);
}

EvaluationScope::EvaluationScope(Variables const& locals) : EvaluationScope() { setLocals(locals); }

EvaluationScope::EvaluationScope(Variables const& locals, Variables const& globals) : EvaluationScope(locals) {
    setGlobals(globals);
}

EvaluationScope::EvaluationScope(Variables const& locals, Variables const& globals, OutVariables const& outLocals)
    : EvaluationScope(locals, globals) {
    setOutLocals(outLocals);
}

Option<Variables> EvaluationScope::locals() const { return $_locals.load(*this); }
void EvaluationScope::setLocals(Variables const& locals) const { $_locals.store(*this, locals); }
void EvaluationScope::resetLocals() const { $_locals.store(*this, {}); }

Option<Variables> EvaluationScope::globals() const { return $_globals.load(*this); }
void EvaluationScope::setGlobals(Variables const& globals) const { $_globals.store(*this, globals); }
void EvaluationScope::resetGlobals() const { $_globals.store(*this, {}); }

Option<Class_Generic> EvaluationScope::globalObjectClass() const { return $_global_object_class.load(*this); }
void EvaluationScope::resetGlobalObjectClass() const { $_global_object_class.store(*this, {}); }
void EvaluationScope::setGlobalObjectClass(Option<Class_Generic> const& cls) const {
    $_global_object_class.store(*this, cls);
}

Option<OutVariables> EvaluationScope::outLocals() const { return $_out_locals.load(*this); }
void EvaluationScope::setOutLocals(OutVariables const& outLocals) const { $_out_locals.store(*this, outLocals); }

Any EvaluationScope::self() const { return $_self.load(*this); }
void EvaluationScope::setSelf(Any self) const { $_self.store(*this, std::move(self)); }

EvaluationScope EvaluationScope::clone() const {
    EvaluationScope copy;
    $_locals.store(copy, copy_of(Variables::cast(locals())));
    $_globals.store(copy, copy_of(Variables::cast(globals())));
    $_out_locals.store(copy, copy_of(Variables::cast(outLocals())));
    copy.setSelf(self());
    copy.setGlobalObjectClass(globalObjectClass());
    return copy;
}

Option<EvaluationScope> EvaluationScope::currentScope() { return {internal::unchecked, current_scope.get()}; }
void EvaluationScope::setCurrentScope(EvaluationScope const& scope) { EvaluationScope_Impl::setCurrentScope(scope); }
void EvaluationScope::resetCurrentScope() { EvaluationScope_Impl::setCurrentScope({}); }

}  // namespace quor
