#pragma once

#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/scalars/value_class.h"
#include "quor/core/class/builders/class_builder.h"

// How the enumeration interfaces reach the class-level members of a class derived from them, which a script may
// have defined in any way.

namespace quor::internal {

/// The class's method of that name, if its declared result conforms to `result`.
Option<I_Callable_Generic> class_method(Class_Generic const& cls, meta_method_untyped name, Type const& result);

/// What the getter of the class's property gives. Throws `bad_option_access` when there is no such property.
Any class_property_value(Class_Generic const& cls, meta_property_untyped name);

/// The T that a lookup method finds for `key`; None when it finds none, fails or is missing.
template <class T>
Option<T> try_lookup(Class_Generic const& cls, meta_method<Option<T>> const& name, Any const& key) {
    Option<I_Callable_Generic> const method = class_method(cls, name, Option<T>::getType());
    return method ? method.unwrap()(key).template as<T>() : Option<T>();
}

/// The T that a find-or-create method gives for `key`. Throws its Error, or `bad_option_access` when it is missing.
template <class T>
T find_or_create(Class_Generic const& cls, meta_method<T> const& name, Any const& key) {
    return as_handle<Option<I_Callable<T>>>(class_method(cls, name, T::getType())).unwrap()(key).unwrap();
}

/// The sequence that a class-level property holds. Throws `bad_option_access` when it holds anything else.
template <class T>
I_Sequence<T> class_list_of(Class_Generic const& cls, meta_property<I_Sequence<T>> const& name) {
    return class_property_value(cls, name).template as<I_Sequence<T>>().unwrap();
}

/// The getter of a class-level list that each derived class has to replace.
template <class T>
Result<I_Sequence<T>> list_nothing() {
    return Error::notImplemented();
}

/// Declares the properties `labels` and `values` of an interface for enumerations of T.
template <class T>
void declare_constant_lists(class_builder& c) {
    c.property<&list_nothing<String>>(T::$$labels).doc("Display labels of the enum values.");
    c.property<&list_nothing<T>>(T::$$values).doc("Values of the enum.");
}

/// An enumeration value is immutable, so it is its own clone.
template <class T, class Parent>
void declare_cloning(class_builder& c) {
    for (char const* name : {"clone", "deepClone"}) c.method<&return_self<T>>(name).template overrides<Parent>();
}

}  // namespace quor::internal
