#pragma once

#include "quor/core/callable/I_Callable.h"

namespace quor {

/// A callable that always gives one value.
class ConstantCallable_Generic : public internal::handle<ConstantCallable_Generic, I_Callable_Generic> {
public:
    using handle::handle;

    static internal::native_class definition;
};

template <class T>
class ConstantCallable : public internal::typed_handle<ConstantCallable<T>, ConstantCallable_Generic, T> {
public:
    using ConstantCallable::typed_handle::typed_handle;
};

}  // namespace quor
