#pragma once

#include "quor/core/class/builders/member_builder.h"

namespace quor::internal {

/// Declares a property. Without a getter it is abstract.
class property_builder : public described<property_builder> {
public:
    explicit property_builder(property_name const& name);

    /// A getter without parameters, and a setter with one, are independent.
    property_builder& getter(I_Callable_Generic getter);
    property_builder& setter(I_Callable_Generic setter);

    /// The accessors read and write a field of `self`; the setter inside a transaction of that name, if one is given.
    property_builder& get(field_reference const& field);
    property_builder& set(field_reference const& field, Option<String> transaction = {});
    property_builder& get_set(field_reference const& field, Option<String> transaction = {});

    /// For a truth value that protects something: its setter refuses what is missing, empty or failed, as that counts
    /// as FALSE and would switch the protection off. What is missing leaves it off. To be called after the getter and
    /// the setter are declared.
    property_builder& protects();

    /// The getter calls a method of `self`, or gives a constant.
    property_builder& get_method(method_name const& method);
    property_builder& constant(Any value);

    /// The type of an abstract property; `Any` by default.
    template <class T>
    property_builder& type() {
        type_ = &T::getType;
        return *this;
    }

    /// In a class: the property replaces that of the parent.
    template <class Parent>
    property_builder& overrides() {
        return overrides(Parent::getClass());
    }
    property_builder& overrides(Class_Generic parent);

    String name() const noexcept { return name_.name(); }
    Property build() const;

private:
    friend class class_builder;

    meta_property_untyped name_;
    Any getter_;
    Any setter_;
    Any overridden_parent_;
    type_getter type_ = &Any::getType;
};

}  // namespace quor::internal
