#pragma once

#include "quor/builtins/collections/Tuple.h"

namespace quor {

/// The trailing arguments of a call, as the last parameter of a variadic function receives them.
class Ellipsis_Generic : public internal::handle<Ellipsis_Generic, Tuple_Generic> {
public:
    using handle::handle;

    static internal::native_class definition;
};

template <class T>
class Ellipsis : public internal::typed_handle<Ellipsis<T>, Ellipsis_Generic, T> {
public:
    using Ellipsis::typed_handle::typed_handle;
    using variadic_element = T;
};

namespace internal {

/// A new pack of the items, each coerced to `element`; or the Error of the first that cannot be.
Any pack_ellipsis(Type const& element, argument_span items);

}  // namespace internal

}  // namespace quor
