#pragma once

#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/builtins/protocols/collections/I_Iterable.h"

namespace quor {

/// Hands out the items of a collection one at a time. It is its own iterable.
class I_Iterator_Generic : public internal::generic_handle<I_Iterator_Generic, I_Iterable_Generic, I_RuntimeOnly> {
public:
    using generic_handle::generic_handle;

    /// The next item, or `StopIteration` when none is left. Any other Error is a failure of the iteration.
    Result<Any> next() const;

    /// Whether the iterator's element type conforms to `element`.
    static bool castInstance(I_Iterator_Generic const& iterator, Type const& element) noexcept;
    /// The class for that element type. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& element);
    /// A new Type, standing for `cls`, of the iterators whose element type conforms to `element`.
    static Type getTypeInstance(Type const& element, Class_Generic const& cls);

    static inline constinit meta_method<Any> const $next{"next"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::I_Iterator};
    static internal::native_class definition;
};

namespace internal {

/// The base of a typed iterator handle.
template <class Self, class Untyped, class T>
class typed_iterator : public typed_iterable<Self, Untyped, T, T> {
public:
    using typed_iterator::typed_iterable::typed_iterable;

    Result<T> next() const { return Result<T>::from(I_Iterator_Generic::next()); }
};

}  // namespace internal

/// An iterator whose element type conforms to T.
template <class T>
class I_Iterator : public internal::typed_iterator<I_Iterator<T>, I_Iterator_Generic, T> {
public:
    using I_Iterator::typed_iterator::typed_iterator;
};

}  // namespace quor
