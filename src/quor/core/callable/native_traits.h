#pragma once

#include <concepts>
#include <type_traits>

#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/ranged_integers.h"

namespace quor::internal {

/// How a parameter or result type of a bound function looks to the runtime. Specialise it to bind further types.
///  - `handle`: the handle whose Type and cast stand for it;
///  - `from(handle const&)`: the native argument;
///  - `to(value)`: the runtime result.
template <class T>
struct native_traits {
    /// Is looked at only when a function is bound, and not while an overload is chosen.
    struct refusal {
        static_assert(std::is_void_v<T>,
                      "A bound function takes and returns handles, numbers and types that specialise native_traits.");
    };

    using handle = None;
    static T& from(handle const& value, refusal = {});
    static Any to(T const& result, refusal = {});
};

template <>
struct native_traits<void> {
    using handle = None;
};

template <std::derived_from<Any> T>
struct native_traits<T> {
    using handle = T;
    static T const& from(T const& value) noexcept { return value; }
    static Any to(Any value) noexcept { return value; }
};

template <class T, class Handle>
struct scalar_traits {
    using handle = Handle;
    static T from(Handle const& value) { return static_cast<T>(value.value()); }
    static Any to(T value) { return value; }
};

template <>
struct native_traits<bool> : scalar_traits<bool, Boolean> {};

template <std::floating_point T>
struct native_traits<T> : scalar_traits<T, Float> {};

/// An integer or enumeration goes through the ranged class of its width.
template <native_integer T>
struct native_traits<T> : scalar_traits<T, ranged_handle_for<T>> {};

}  // namespace quor::internal
