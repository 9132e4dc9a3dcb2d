#pragma once

#include <initializer_list>

#include "quor/core/class/Class.h"

namespace quor {

/// A class with type parameters. Calling it with Types, classes or predicates gives the one class for them.
class Generic_Generic : public internal::generic_handle<Generic_Generic, Class_Generic> {
public:
    using generic_handle::generic_handle;

    template <class... Args>
    Result<Class_Generic> operator()(Args&&... arguments) const {
        return Result<Class_Generic>::from(I_Callable_Generic::operator()(std::forward<Args>(arguments)...));
    }

    /// The same for Types alone, which need no conversion.
    Result<Class_Generic> instantiateImpl(std::initializer_list<Type> arguments) const;

    /// "HashMap<K, V>", "Tuple<...>"
    String nameWithParameters() const;

    /// A new list of the Types that the first parameters take when they are left out.
    List<Type> parameterDefaults() const;
    /// Classes that have been made already stay as they are.
    Result<None> setParameterDefaults(I_Iterable<Type> const& values) const;

    /// Judges the object itself: nothing is unwrapped.
    static bool is_generic(Any const& value) noexcept;

    static constexpr internal::cast_rule kCast{.test = is_generic};
    static internal::native_class definition;
};

/// A generic whose classes have Ts for instances.
template <class T>
class Generic : public internal::typed_handle<Generic<T>, Generic_Generic, T> {
public:
    using Generic::typed_handle::typed_handle;

    /// A T is also an instance of the generic itself.
    operator Class<T>() const { return internal::as_handle<Class<T>>(*this); }

    template <class... Args>
    Result<Class<T>> operator()(Args&&... arguments) const {
        return internal::as_handle<Result<Class<T>>>(Generic_Generic::operator()(std::forward<Args>(arguments)...));
    }
};

}  // namespace quor
