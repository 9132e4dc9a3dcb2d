#pragma once

#include <vector>

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/collections/I_Tuple.h"

namespace quor {

/// The built-in sequence of fixed length.
class Tuple_Generic : public internal::generic_handle<Tuple_Generic, I_Tuple_Generic, I_Cloneable> {
public:
    using generic_handle::generic_handle;

    /// A new tuple of the iterable's items.
    static Result<Tuple_Generic> make(I_Iterable<Any> const& items) noexcept;

    /// The tuple that the value unwraps to, if it has one matching item for each Type; else an empty handle.
    static Tuple_Generic castInstance(Any const& value, std::span<Type const> types);
    static Tuple_Generic castInstance(Any const& value, std::initializer_list<Type> types);

    /// A new Type, standing for `cls`, of the tuples that `castInstance` accepts.
    static Type getTypeInstance(std::vector<Type> types, Class_Generic const& cls);

    static inline constinit meta_method<Tuple_Generic> const $make{"make"};

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::tuple}};
    static internal::native_class definition;
};

template <class... Ts>
class Tuple : public internal::typed_tuple<Tuple<Ts...>, Tuple_Generic, Ts...> {
public:
    using Tuple::typed_tuple::typed_tuple;

    explicit(sizeof...(Ts) == 1) Tuple(Ts const&... values)
        : Tuple(internal::unchecked, I_Tuple_Generic::createInstance({static_cast<Any const&>(values)...})) {}

    /// As `clone`, but throws the Error.
    Tuple copy() const { return internal::as_handle<Tuple>(this->clone().unwrap()); }
};

}  // namespace quor
