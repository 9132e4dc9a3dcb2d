#pragma once

#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/core/class/Class.h"

namespace quor {

/// An iterator that hands out what a function returns, up to and including its first Error. From then on it gives
/// `StopIteration`.
class Generator_Generic : public internal::generic_handle<Generator_Generic, I_Iterator_Generic> {
public:
    using generic_handle::generic_handle;

    /// A generator whose element type is the function's declared result type.
    static Generator_Generic make(I_Callable_Generic const& function);
    /// One with the given element type.
    static Generator_Generic createInstance(Type const& element, I_Callable_Generic const& function);

    /// Empty once the generator is exhausted.
    static inline constinit meta_method<Generator_Generic> const $make{"make"};
    static inline constinit meta_field_fixed<I_Callable_Generic, 0> const $_func{"_func"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::Generator};
    static internal::native_class definition;
};

template <class T>
class Generator : public internal::typed_iterator<Generator<T>, Generator_Generic, T> {
public:
    using Generator::typed_iterator::typed_iterator;

    explicit Generator(I_Callable<T> const& function)
        : Generator(internal::unchecked, Generator_Generic::createInstance(T::getType(), function)) {}
};

}  // namespace quor
