#pragma once

#include <forward_list>

#include "quor/core/class/builders/field_builder.h"
#include "quor/core/class/builders/method_builder.h"
#include "quor/core/class/builders/property_builder.h"
#include "quor/core/class/definition/DefClassEntries.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

class class_info;

/// An `__init__` that only shows how the class may be called: the class's factory answers such calls. `Class` gives
/// each class a function of its own, because callables over the same function count as equal.
template <class Class, class... Parameters>
void init_signature(Parameters...) {}

/// Writes the definition list of a class, one declaration for each member, and has it checked and made:
///
///     c.doc("A half-open range of integers.").parent_module("quor").extends<I_Immutable>();
///     c.fields(Interval::$_low, Interval::$_high);
///     c.method<&Interval_Impl::contains>("contains", "self, n").doc("TRUE if n lies inside.");
///
/// Two methods of one name become overloads. A member's builder stays valid as long as the class builder.
class class_builder : public described<class_builder> {
public:
    /// A new class; "Name<T>" makes it a generic.
    explicit class_builder(String name);

    /// An extension of an existing class.
    explicit class_builder(Class_Generic const& extended);

    class_builder(class_builder const&) = delete;
    ~class_builder();

    String name() const;

    /// Leaves out the definition's checks and the validators.
    class_builder& unchecked();

    class_builder& abstract();
    class_builder& finalized();
    class_builder& parent_module(text module);

    template <class... Parents>
    class_builder& extends() {
        return (extends(Parents::getClass()), ...);
    }
    class_builder& extends(Class_Generic const& parent);

    /// Each instantiation of this generic derives from the parent generic's instantiation for the same arguments, or
    /// for the list of Types that `arguments` makes of them. The parent is named in `extends` too.
    template <class Parent>
    class_builder& instantiates() {
        return instantiates(Parent::getClass(), {});
    }
    class_builder& instantiates(Class_Generic const& parent, Option<I_Callable_Generic> const& arguments);

    template <class... Ts>
    class_builder& default_parameters() {
        return (default_parameter(Ts::getType()), ...);
    }
    class_builder& default_parameter(Type const& type);

    /// Nests an enumeration class; `expose` also makes its constants members of this class.
    class_builder& enums(Class_Generic const& enumeration);
    class_builder& enums_expose(Class_Generic const& enumeration);

    /// A validator is called with this class and with every class derived or instantiated from it.
    template <auto Function>
    class_builder& validator() {
        return validator(closure<Function>());
    }
    template <auto Function>
    class_builder& post_init() {
        return post_init(closure<Function>());
    }
    template <auto Function>
    class_builder& type_factory() {
        return type_factory(closure<Function>());
    }
    class_builder& validator(I_Callable_Generic const& function);
    class_builder& post_init(I_Callable_Generic const& function);
    class_builder& type_factory(I_Callable_Generic const& function);
    class_builder& watcher(I_Callable_Generic const& function);

    /// Fields by their keys, or untyped by their names.
    template <class... Fields>
    class_builder& fields(Fields const&... keys) {
        return (field(keys), ...), *this;
    }
    field_builder& field(field_reference const& key);
    field_builder& field(char const* name);

    /// `signature` is a literal; without one the method has its parent's, or one made from its native types.
    template <auto Function>
    method_builder& method(method_name const& name, char const* signature = nullptr) {
        return method(name, function_closure<Function>::kRecord, signature);
    }
    method_builder& method(method_name const& name, I_Callable_Generic function, char const* signature = nullptr);

    /// A method whose function the returned builder gives, such as a field accessor.
    method_builder& method(method_name const& name);

    template <class Result = Any>
    method_builder& abstract_method(method_name const& name, char const* signature = nullptr) {
        return abstract_method(name, &Result::getType, signature);
    }

    template <auto Getter>
    property_builder& property(property_name const& name) {
        return property(name, function_closure<Getter>::kRecord, nullptr);
    }
    template <auto Getter, auto Setter>
    property_builder& property(property_name const& name) {
        return property(name, function_closure<Getter>::kRecord, &function_closure<Setter>::kRecord);
    }

    /// A property whose accessors the returned builder gives.
    property_builder& property(property_name const& name);

    template <class T = Any>
    property_builder& abstract_property(property_name const& name) {
        return abstract_property(name, &T::getType);
    }

    /// Removes members inherited from `Parent`.
    template <class Parent>
    class_builder& methods_delete(std::initializer_list<method_name> names) {
        return methods_delete(Parent::getClass(), names);
    }
    template <class Parent>
    class_builder& properties_delete(std::initializer_list<property_name> names) {
        return properties_delete(Parent::getClass(), names);
    }
    class_builder& methods_delete(Class_Generic const& parent, std::initializer_list<method_name> names);
    class_builder& properties_delete(Class_Generic const& parent, std::initializer_list<property_name> names);

    /// Appends a ready-made entry: its kind, then its arguments.
    class_builder& raw_entry(std::initializer_list<Any> entry);

    /// Defines the class or applies the extension. The builder is used up.
    Result<Class_Generic> build();
    Class_Generic unwrap();

    /// Defines the class in the shell of a native class. Throws the definition's Error.
    Class_Generic fill(object_value_class& shell);

private:
    method_builder& method(method_name const& name, closure_record const& function, char const* signature);
    method_builder& abstract_method(method_name const& name, type_getter result, char const* signature);
    property_builder& property(property_name const& name, closure_record const& getter, closure_record const* setter);
    property_builder& abstract_property(property_name const& name, type_getter type);

    Any define(object_value_class* shell);
    Option<Error> declare_description(class_info& definition) const;
    Option<Error> declare_members(class_info& definition);

    Any const leading_item_;
    bool unchecked_ = false;
    std::vector<value_vector> entries_;
    std::vector<std::pair<Class_Generic, Option<I_Callable_Generic>>> generic_parents_;

    // Newest first.
    std::forward_list<field_builder> fields_;
    std::forward_list<method_builder> methods_;
    std::forward_list<method_builder> abstract_methods_;
    std::forward_list<property_builder> properties_;
    std::forward_list<property_builder> abstract_properties_;
};

}  // namespace quor::internal
