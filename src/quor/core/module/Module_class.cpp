#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/Module.h"

namespace quor {
namespace {

struct Module_Impl {
    static Result<None> insertProperty(Module const& self, String const& name, Property const& property) {
        Result<None> const inserted = raw_insert_property(self, name, property);
        auto const* getter = internal::callable_if<internal::object_value_callable_constant>(property.getter());
        if (inserted.isError() || !getter) return inserted;

        if (auto const cls = Class_Generic::cast(getter->value())) return module_add_class(self, name, cls);
        if (auto const function = I_Callable_Generic::cast(getter->value())) return self.addCallable(name, function);
        return None();
    }

    static Option<I_Callable_Generic> findCallable(Module const& self, String const& name) {
        return self.findCallable(name);
    }

    /// Unlike the native one, it does not look at the module's properties.
    static Option<Class_Generic> findClass(Module const& self, String const& name) {
        Any const classes = Module::$_classes.raw(self);
        auto const* map = classes.object_if<internal::object_value_hash_map>();
        return (map ? map->get(name) : Any()).as<Class_Generic>();
    }
};

template <class... Args>
constexpr Result<None> (Module::*kAddCallable)(Args const&...) const = &Module::addCallable;

void define_module(internal::class_builder& c) {
    c.abstract()
        .extends<I_HasDoc, I_HasAnnotations, I_HasName, I_RuntimeOnly>()
        .doc("Parent container for Quor's functions and classes.")
        .example_cpp(R"(find_module( "quor"_string ).unwrap().findCallable( "print"_string ).unwrap();)")
        .example_js_py("quor.findCallable( 'print' )( 'Hello!' )");
    c.fields(Module::$_name, Module::$_doc, Module::$_importance, Module::$_classes, Module::$_funcs,
             Module::$_annotations);

    c.abstract_method(Any::$__init__, "self, name");
    internal::override_annotation_methods<Module>(c);
    c.method<&Module_Impl::insertProperty>(Any::$__insertProperty__);
    c.method<kAddCallable<Intersection<I_HasName, I_Callable_Generic>>>("addCallable", "self, func")
        .doc("Adds a function to the module.");
    c.method<kAddCallable<String, I_Callable_Generic>>("addCallable", "self, name, func")
        .doc("Adds a callable objectn to the module.");
    c.method<&Module::addClass>("addClass", "self, class").doc("Adds a class to the module.");
    c.method<&Module_Impl::findCallable>("findCallable", "self, name")
        .doc("Search for a child callable object by it's name.");
    c.method<&Module_Impl::findClass>("findClass", "self, name").doc("Search for a child class by it's name.");

    c.property<&Module::doc, &Module::setDoc>("doc").overrides<I_HasDoc>().doc("Module's description.");
    c.property<&Module::annotations>("annotations").overrides<I_HasAnnotations>().doc("Module annotations.");
    c.property<&Module::name>("name").overrides<I_HasName>().doc("Name of the module.");
    c.property<&Module::callables>("callables").doc("Map with all child callable objects.");
    c.property<&Module::classes>("classes").doc("Map with all child classes.");
    c.property<&Module::importance, &Module::setImportance>("importance").doc("Importance of the module.");
}

}  // namespace

constinit internal::native_class Module::definition{kCast, {.name = "Module", .define = define_module}};

Importance Module::importance() const {
    Importance const stored = Importance::cast($_importance.raw(*this));
    return stored ? stored : Importance(Importance::DEFAULT);
}

void Module::setImportance(Importance const& importance) const { $_importance.store(*this, importance); }

}  // namespace quor
