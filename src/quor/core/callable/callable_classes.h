#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"

// What the generic classes of callables share. Each has one parameter, the result type.

namespace quor::internal {

/// A new Type, standing for `cls`, of the callables that `rule` casts and whose result conforms to `result`.
Type make_callable_type(Class_Generic const& cls, Type const& result, cast_rule rule);

/// The same for a kind of callable object, which no value is through its prototype.
Type make_callable_object_type(Class_Generic const& cls, Type const& result, cast_rule rule);

template <class Handle>
Type callable_type_factory(Class_Generic const& cls) {
    type_vector const& arguments = class_object(cls).type_arguments();
    return arguments.empty() ? Handle::getType() : Handle::getTypeInstance(arguments[0], cls);
}

template <class Handle>
Result<Handle> clone_callable(Handle const& self) {
    return as_handle<Result<Handle>>(I_Cloneable(self).clone());
}

/// Declares `clone` and `deepClone`, which are alike: nothing below a callable object is copied.
template <class Handle, class Parent>
void override_cloning(class_builder& c) {
    for (auto const* name : {&I_Cloneable::$clone, &I_Cloneable::$deepClone})
        c.method<&clone_callable<Handle>>(*name).template overrides<Parent>();
}

}  // namespace quor::internal
