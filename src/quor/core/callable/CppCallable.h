#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/callable/I_Callable.h"

namespace quor {

/// A callable object, as opposed to a class or a callable instance.
class CppCallable_Generic : public internal::handle<CppCallable_Generic, I_Callable_Generic, I_Cloneable,
                                                    I_HasAnnotations, I_HasDoc, I_HasName, I_RuntimeOnly> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::callable}};
    static internal::native_class definition;
};

template <class R>
class CppCallable : public internal::typed_handle<CppCallable<R>, CppCallable_Generic, R> {
public:
    using CppCallable::typed_handle::typed_handle;
};

}  // namespace quor
