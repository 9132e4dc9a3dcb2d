#pragma once

#include "quor/builtins/scalars/Boolean.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

namespace quor {

/// One parameter of a function. It can be changed, and a Signature that holds it sees the change.
class Parameter : public internal::handle<Parameter, I_HasDoc, I_HasName, I_RuntimeOnly> {
public:
    using handle::handle;
    Parameter(String name, Type type);

    String doc() const;
    void setDoc(String doc) const;

    String name() const;
    void rename(String name) const;

    /// Any for a parameter that was never initialised.
    Type type() const;
    Parameter setType(Type type) const;

    bool isOptional() const;
    Parameter setOptional(bool optional) const;

    /// Whether the parameter takes the remaining arguments: its type is a class derived from `Ellipsis`.
    bool isEllipsis() const;

    static inline constinit meta_field_fixed<String, 0> const $_doc{"_doc"};
    static inline constinit meta_field_fixed<String, 1> const $_name{"_name"};
    static inline constinit meta_field_fixed<Boolean, 2> const $_optional{"_optional"};
    static inline constinit meta_field_fixed<Type, 3> const $_type{"_type"};

    static internal::native_class definition;
};

namespace internal {

/// T for the Type of the class `Ellipsis<T>`; None for any other.
Option<Type> variadic_element_type(Type const& type);

}  // namespace internal
}  // namespace quor
