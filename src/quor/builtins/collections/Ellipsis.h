#pragma once

#include "quor/builtins/collections/Tuple.h"

namespace quor {

/// The trailing arguments of a call, as the last parameter of a variadic function receives them.
class Ellipsis_Generic : public internal::generic_handle<Ellipsis_Generic, Tuple_Generic> {
public:
    using generic_handle::generic_handle;

    // An empty handle has no items.
    bool empty() const noexcept { return length() == 0; }
    int64_t length() const noexcept { return static_cast<int64_t>(items().size()); }

    /// The items in place, for the function that the pack was made for.
    internal::argument_span items() const noexcept;

    /// Only a plain tuple is looked through to its prototype.
    static Ellipsis_Generic cast(Any const& value);

    /// Whether the pack was made for exactly this element type.
    static bool castInstance(Ellipsis_Generic const& pack, Type const& element);
    /// A new Type, standing for `cls`, of the packs whose items all match `element`.
    static Type getTypeInstance(Type const& element, Class_Generic const& cls);

    static bool is_ellipsis(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{.test = is_ellipsis};
    static internal::native_class definition;
};

/// As the last parameter of a bound function, it makes the function variadic.
template <class T>
class Ellipsis : public internal::typed_sequence<Ellipsis<T>, Ellipsis_Generic, T> {
public:
    using Ellipsis::typed_sequence::typed_sequence;
    using variadic_element = T;
};

namespace internal {

/// A new pack of the items, each coerced to `element`; or the Error of the first that cannot be.
Any pack_ellipsis(Type const& element, argument_span items);

}  // namespace internal

}  // namespace quor
