#pragma once

#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/callable/I_Callable.h"

namespace quor {

/// A runtime class. Calling it constructs an instance or, for a generic, instantiates it.
///
/// Every list, map and `Field` that a query gives is new, and changing it changes nothing in the class. What is not
/// found is None. An instantiation answers with the members of its generic.
class Class_Generic : public internal::generic_handle<Class_Generic, I_Callable_Generic, I_HasAnnotations, I_HasDoc,
                                                      I_HasName, I_Immutable> {
public:
    using generic_handle::generic_handle;

    /// What the class's native factory gives, else an instance with every slot empty. No `__init__` runs.
    Result<Any> allocateInstance() const noexcept;

    /// The value if it is of this class; else the first value of this class that comes of the value's
    /// `__tryConvertTo__`, the class's `__tryFrom__` or a construction from the value; else `UnsupportedConversion`.
    Result<Any> coerce(Any const& value) const;

    /// The parents in order, then their ancestors; each once.
    List<Class_Generic> ancestors() const;
    List<Class_Generic> parentClasses() const;
    I_Sequence<Class_Generic> childClasses() const;
    /// A class counts as its own ancestor.
    bool isAncestor(Class_Generic const& other) const;
    bool isAbstract() const;
    bool isFinalized() const;

    Option<Field> definedField(meta_field_untyped name) const;
    Option<I_Callable_Generic> definedMethod(meta_method_untyped name) const;
    Option<Property> definedProperty(meta_property_untyped name) const;
    Option<I_Callable_Generic> definedAbstractMethod(meta_method_untyped name) const;
    Option<Property> definedAbstractProperty(meta_property_untyped name) const;

    HashMap<String, Field> definedFields() const;
    HashMap<String, I_Callable_Generic> definedMethods() const;
    HashMap<String, Property> definedProperties() const;
    HashMap<String, I_Callable_Generic> definedAbstractMethods() const;
    HashMap<String, Property> definedAbstractProperties() const;

    // The class whose definition supplied the member that this class has now.
    Option<Class_Generic> definingClassOfField(meta_field_untyped name) const;
    Option<Class_Generic> definingClassOfMethod(meta_method_untyped name) const;
    Option<Class_Generic> definingClassOfProperty(meta_property_untyped name) const;

    // The furthest ancestor that has the member, looking through the parents in order and depth first.
    Option<Class_Generic> originClassOfField(meta_field_untyped name) const;
    Option<Class_Generic> originClassOfMethod(meta_method_untyped name) const;
    Option<Class_Generic> originClassOfProperty(meta_property_untyped name) const;

    /// The generic that this class is an instantiation of.
    Option<Generic_Generic> genericDefinition() const;
    /// The type arguments of an instantiation; empty for any other class.
    List<Type> parameters() const;
    /// Those of this class, or of its first ancestor, that instantiates the generic.
    Result<List<Type>> parametersOf(Generic_Generic const& generic) const noexcept;

    // An instantiation also sees its generic's annotations. It can set its own in their place, but not change them.
    Option<Any> annotationValue(String const& name) const;
    bool hasAnnotation(String const& name) const;
    void removeAnnotation(String const& name) const;
    void setAnnotation(String const& name, Any const& value) const;
    HashMap<String, Any> annotations() const;

    // By identity. The order holds within one run only.
    bool operator==(Class_Generic const& other) const noexcept { return get() == other.get(); }
    bool operator<(Class_Generic const& other) const noexcept {
        return reinterpret_cast<uintptr_t>(get()) < reinterpret_cast<uintptr_t>(other.get());
    }

    static inline constinit meta_method<Any> const $allocateInstance{"allocateInstance"};
    static inline constinit meta_method<Any> const $coerce{"coerce"};
    static inline constinit meta_method<Option<I_Callable_Generic>> const $definedAbstractMethod{
        "definedAbstractMethod"};
    static inline constinit meta_method<Option<I_Callable_Generic>> const $definedMethod{"definedMethod"};
    static inline constinit meta_method<Option<Property>> const $definedAbstractProperty{"definedAbstractProperty"};
    static inline constinit meta_method<Option<Property>> const $definedProperty{"definedProperty"};
    static inline constinit meta_method<Option<Field>> const $definedField{"definedField"};
    static inline constinit meta_method<Option<Class_Generic>> const $definingClassOfField{"definingClassOfField"};
    static inline constinit meta_method<Option<Class_Generic>> const $definingClassOfMethod{"definingClassOfMethod"};
    static inline constinit meta_method<Option<Class_Generic>> const $definingClassOfProperty{
        "definingClassOfProperty"};
    static inline constinit meta_method<Option<Class_Generic>> const $originClassOfField{"originClassOfField"};
    static inline constinit meta_method<Option<Class_Generic>> const $originClassOfMethod{"originClassOfMethod"};
    static inline constinit meta_method<Option<Class_Generic>> const $originClassOfProperty{"originClassOfProperty"};
    static inline constinit meta_method<Boolean> const $isAncestor{"isAncestor"};
    static inline constinit meta_method<List<Type>> const $parametersOf{"parametersOf"};
    static inline constinit meta_property<List<Class_Generic>> const $$ancestors{"ancestors"};
    static inline constinit meta_property<List<Class_Generic>> const $$parentClasses{"parentClasses"};
    static inline constinit meta_property<I_Sequence_Generic> const $$childClasses{"childClasses"};
    static inline constinit meta_property<HashMap<String, I_Callable_Generic>> const $$definedAbstractMethods{
        "definedAbstractMethods"};
    static inline constinit meta_property<HashMap<String, I_Callable_Generic>> const $$definedMethods{"definedMethods"};
    static inline constinit meta_property<HashMap<String, Property>> const $$definedAbstractProperties{
        "definedAbstractProperties"};
    static inline constinit meta_property<HashMap<String, Property>> const $$definedProperties{"definedProperties"};
    static inline constinit meta_property<HashMap<String, Field>> const $$definedFields{"definedFields"};
    static inline constinit meta_property<Option<Generic_Generic>> const $$genericDefinition{"genericDefinition"};
    static inline constinit meta_property<Boolean> const $$isAbstract{"isAbstract"};
    static inline constinit meta_property<Boolean> const $$isFinalized{"isFinalized"};
    static inline constinit meta_property<List<Type>> const $$parameters{"parameters"};

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::class_}};
    static internal::native_class definition;
};

/// A class whose instances are Ts.
template <class T>
class Class : public internal::typed_handle<Class<T>, Class_Generic, T> {
public:
    using Class::typed_handle::typed_handle;
};

}  // namespace quor

#include "quor/core/class/Generic.h"  // For the class of a generic.
