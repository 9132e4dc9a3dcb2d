#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/Module.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"

namespace quor {
namespace {

using internal::class_builder;
using internal::class_object;
using internal::member_kind;
using internal::member_name;
using internal::sought_name;

I_Callable_Generic const* initializer_of(Class_Generic const& cls) {
    return class_object(cls).method_slot(Any::$__init__);
}

struct Class_Impl {
    static Any call(Class_Generic const& self, Ellipsis<Any> const& arguments) { return self.call(arguments.items()); }

    static Any callWith(Class_Generic const& self, Union<I_Sequence<Any>, I_Map<String, Any>> const& container) {
        if (auto const positional = I_Sequence<Any>::cast(container)) return self.callWith(positional);
        return self.callWithNamed(I_Map<String, Any>::cast(container));
    }

    /// One of the lookups by member name, for a name given as text.
    template <auto Lookup>
    static auto lookup(Class_Generic const& self, String const& name) {
        return look_up(self, Lookup, name);
    }

    template <class R, member_kind Kind>
    static R look_up(Class_Generic const& self, R (Class_Generic::*lookup)(member_name<Kind>) const,
                     String const& name) {
        return (self.*lookup)(sought_name<Kind>(name));
    }

    static String doc(Class_Generic const& self) { return class_object(self).doc(); }
    static String name(Class_Generic const& self) { return class_object(self).name(); }
    static Type resultType(Class_Generic const& self) { return Type(self); }

    static bool hasVariadicParameters(Class_Generic const& self) {
        I_Callable_Generic const* const init = initializer_of(self);
        return init && init->hasVariadicParameters();
    }

    /// A count of the initialiser's parameters, without the one that takes the new instance.
    template <auto Count>
    static int32_t count(Class_Generic const& self) {
        I_Callable_Generic const* const init = initializer_of(self);
        int32_t const count = init ? (init->*Count)() : 0;
        return count > 0 && !init->isIndependent() ? count - 1 : count;
    }

    static Signature signature(Class_Generic const& self) {
        I_Callable_Generic const* const init = initializer_of(self);
        if (!init) return Signature(Type(self), std::span<Parameter const>());

        Signature const declared = init->signature();
        std::vector<Parameter> parameters = declared.parameter_vector();
        if (!parameters.empty() && !init->isIndependent()) parameters.erase(parameters.begin());
        return Signature(Type(self), parameters, declared.default_vector());
    }
};

template <auto Lookup>
void declare_lookup(class_builder& c, internal::method_key const& name, internal::description::text doc) {
    c.method<&Class_Impl::lookup<Lookup>>(name, "self, name").doc(std::move(doc));
}

void declare_methods(class_builder& c) {
    c.abstract_method(Any::$__init__, "self");
    c.method<&Class_Impl::call>("call", "( self: @Self, args...: Any ) -> @R")
        .overrides<I_Callable_Generic>()
        .doc("Creates the class' instance.")
        .example_cpp("Date::getClass()( 2000, 1, 31 );")
        .example_js_py("quor.Date( 2000, 1, 31 )");
    c.method<&Class_Impl::callWith>(I_Callable_Generic::$callWith)
        .overrides<I_Callable_Generic>()
        .doc("Creates the class' instance using named/anonymous arguments from a container.")
        .example_js_py("quor.Date.callWith( [ 2000, 1, 31 ] )");
    internal::override_annotation_methods<Class_Generic, I_Callable_Generic>(c);

    c.method<&Class_Generic::allocateInstance>(Class_Generic::$allocateInstance)
        .doc("Allocates instance without any initialization.")
        .example_js_py("quor.Date.allocateInstance()");
    c.method<&Class_Generic::coerce>(Class_Generic::$coerce, "self, obj")
        .doc("Coerces an object to the class type.")
        .example_cpp("Float::getClass().coerce( 1 );")
        .example_js_py("quor.Float.coerce( 1 )");
    declare_lookup<&Class_Generic::definedAbstractMethod>(c, Class_Generic::$definedAbstractMethod,
                                                          "Searches for an abstract method defined in the class.");
    declare_lookup<&Class_Generic::definedAbstractProperty>(c, Class_Generic::$definedAbstractProperty,
                                                            "Searches for an abstract property defined in the class.");
    declare_lookup<&Class_Generic::definedField>(c, Class_Generic::$definedField,
                                                 "Searches for a field defined in the class.");
    declare_lookup<&Class_Generic::definedMethod>(c, Class_Generic::$definedMethod,
                                                  "Searches for a method defined in the class.");
    declare_lookup<&Class_Generic::definedProperty>(c, Class_Generic::$definedProperty,
                                                    "Searches for a static property defined in the class.");
    declare_lookup<&Class_Generic::definingClassOfField>(c, Class_Generic::$definingClassOfField,
                                                         "Searches for a place of implementation of a field.");
    declare_lookup<&Class_Generic::definingClassOfMethod>(c, Class_Generic::$definingClassOfMethod,
                                                          "Searches for a place of implementation of a method.");
    declare_lookup<&Class_Generic::definingClassOfProperty>(c, Class_Generic::$definingClassOfProperty,
                                                            "Searches for a place of implementation of a property.");
    c.method<&Class_Generic::isAncestor>(Class_Generic::$isAncestor, "self, other")
        .doc("Returns TRUE if an other class is ancestor of the class.")
        .example_js_py("quor.BadArgument.isAncestor( quor.Error )");
    declare_lookup<&Class_Generic::originClassOfField>(c, Class_Generic::$originClassOfField,
                                                       "Searches for an in initial place of declaration of a field.");
    declare_lookup<&Class_Generic::originClassOfMethod>(c, Class_Generic::$originClassOfMethod,
                                                        "Searches for an in initial place of declaration of a method.");
    declare_lookup<&Class_Generic::originClassOfProperty>(
        c, Class_Generic::$originClassOfProperty, "Searches for an in initial place of declaration of a property.");
    c.method<&Class_Generic::parametersOf>(Class_Generic::$parametersOf, "self, ancestor")
        .doc("Returns parameters used to instantiate the ancestor.")
        .example_js_py("quor.List( quor.String ).parametersOf( quor.I_Iterable )");
}

void declare_callable_properties(class_builder& c) {
    c.property<&Class_Generic::annotations>("annotations").overrides<I_Callable_Generic>().doc("Class annotations.");
    c.property<&I_Callable_Generic::declaringContext, &I_Callable_Generic::setDeclaringContext>("declaringContext")
        .overrides<I_Callable_Generic>()
        .doc("Context where the class is declared.")
        .example_js_py("quor.String.declaringContext");
    c.property<&Class_Impl::hasVariadicParameters>("hasVariadicParameters")
        .overrides<I_Callable_Generic>()
        .doc("Returns 'true' if the class' initializer has variadic parameters.");
    c.property("isIndependent")
        .constant(true)
        .overrides<I_Callable_Generic>()
        .doc("Always true (classes are independent).");
    c.property<&Class_Impl::count<&I_Callable_Generic::parameterCount>>("parameterCount")
        .overrides<I_Callable_Generic>()
        .doc("Number of initializer parameters.")
        .example_js_py("quor.Property.parameterCount");
    c.property<&Class_Impl::count<&I_Callable_Generic::requiredParameterCount>>("requiredParameterCount")
        .overrides<I_Callable_Generic>()
        .doc("Count of required parameters in the class' initializer.")
        .example_js_py("quor.Property.requiredParameterCount");
    c.property<&Class_Impl::resultType>("resultType")
        .overrides<I_Callable_Generic>()
        .doc("Type constructed from this class.");
    c.property<&Class_Impl::signature>("signature").overrides<I_Callable_Generic>();
}

void declare_reflection_properties(class_builder& c) {
    c.property<&Class_Generic::ancestors>(Class_Generic::$$ancestors)
        .doc("List with all parent classes.")
        .example_js_py("quor.String.ancestors");
    c.property<&Class_Generic::childClasses>(Class_Generic::$$childClasses)
        .doc("List with direct child classes.")
        .example_js_py("quor.Error.childClasses");
    c.property<&Class_Generic::definedAbstractMethods>(Class_Generic::$$definedAbstractMethods)
        .doc("List with all abstract methods defined in the class.");
    c.property<&Class_Generic::definedAbstractProperties>(Class_Generic::$$definedAbstractProperties)
        .doc("List with all abstract properties defined in the class.");
    c.property<&Class_Generic::definedFields>(Class_Generic::$$definedFields)
        .doc("List of all fields defined in the class.");
    c.property<&Class_Generic::definedMethods>(Class_Generic::$$definedMethods)
        .doc("List with all non-abstract methods defined in the class.")
        .example_js_py("quor.String.definedMethods");
    c.property<&Class_Generic::definedProperties>(Class_Generic::$$definedProperties)
        .doc("List with all properties defined in the class.");
    c.property<&Class_Generic::genericDefinition>(Class_Generic::$$genericDefinition)
        .doc("Generic type definition (template), if any.")
        .example_js_py("quor.List( quor.String ).genericDefinition");
    c.property<&Class_Generic::isAbstract>(Class_Generic::$$isAbstract).doc("TRUE if the class is abstract.");
    c.property<&Class_Generic::isFinalized>(Class_Generic::$$isFinalized).doc("TRUE if the class is finalized.");
    c.property<&Class_Generic::parameters>(Class_Generic::$$parameters)
        .doc("List with a parent generic's instantiation parameters (if any).")
        .example_js_py("quor.List( quor.String ).parameters");
    c.property<&Class_Generic::parentClasses>(Class_Generic::$$parentClasses)
        .doc("List with only direct parent classes.")
        .example_js_py("quor.String.parentClasses");
}

void define_metaclass(class_builder& c) {
    c.abstract()
        .extends<I_HasDoc, I_HasName, I_Callable_Generic, I_Immutable>()
        .instantiates<I_Callable_Generic>()
        .doc("Instances of the 'Class' represent classes and interfaces in a running application.")
        .example_cpp("const auto c = class_of( 1 );")
        .example_js_py("quor.class_of( 1 ).name");
    declare_methods(c);
    c.property<&Class_Impl::doc>("doc").overrides<I_HasDoc>().doc("Class description.");
    c.property<&Class_Impl::name>("name").overrides<I_HasName>().doc("Class name.");
    declare_callable_properties(c);
    declare_reflection_properties(c);
}

}  // namespace

constinit internal::native_class Class_Generic::definition{kCast, {.name = "Class<R>", .define = define_metaclass}};

}  // namespace quor
