#pragma once

#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/core/callable/I_Callable.h"

namespace quor {

/// A runtime class. Calling it constructs an instance or, for a generic, instantiates it.
class Class_Generic
    : public internal::handle<Class_Generic, I_Callable_Generic, I_HasAnnotations, I_HasDoc, I_HasName, I_Immutable> {
public:
    using handle::handle;

    /// The value if it is of this class, else the value converted to it, else `UnsupportedConversion`.
    Any coerce(Any const& value) const;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::class_}};
    static internal::native_class definition;
};

template <class T>
class Class : public internal::typed_handle<Class<T>, Class_Generic, T> {
public:
    using Class::typed_handle::typed_handle;
};

}  // namespace quor
