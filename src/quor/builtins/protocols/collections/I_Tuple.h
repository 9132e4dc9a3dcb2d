#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <tuple>

#include "quor/builtins/protocols/collections/I_Sequence.h"

namespace quor {

/// A sequence of fixed length with a type for each position.
class I_Tuple_Generic : public internal::generic_handle<I_Tuple_Generic, I_Sequence_Generic> {
public:
    using generic_handle::generic_handle;

    /// Throws when an instance's `__len__` gives no Integer. It is 0 for what is neither a tuple nor an instance.
    int64_t length() const;
    bool isEmpty() const { return length() == 0; }

    /// A new tuple of the values.
    static I_Tuple_Generic createInstance(internal::argument_span values);
    static I_Tuple_Generic createInstance(std::initializer_list<Any> values) {
        return createInstance(internal::argument_span(values));
    }

    /// The tuple that the value unwraps to, if it has one matching item for each Type; else an empty handle.
    static I_Tuple_Generic castInstance(Any const& value, std::initializer_list<Type const*> types) noexcept;
    /// The class for these item types. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(std::span<Type const> types);
    /// A new Type, standing for `cls`, of the tuples that have one matching item for each Type.
    static Type getTypeInstance(std::span<Type const> types, Class_Generic const& cls);

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::tuple},
                                               .bit = internal::builtin_class::I_Tuple};
    static internal::native_class definition;
};

struct I_Tuple_Impl {
    /// A new tuple of an iterable's items, coerced to the type arguments of `cls`. None for a value that is not
    /// iterable or has another count of items.
    static Result<Option<I_Tuple_Generic>> tryFrom(Any const& value, Class_Generic const& cls);
};

namespace internal {

template <class From, class To>
inline constexpr bool converts_item_by_item = false;
template <class... Froms, class... Tos>
    requires(sizeof...(Froms) == sizeof...(Tos))
inline constexpr bool converts_item_by_item<type_list<Froms...>, type_list<Tos...>> =
    (std::disjunction_v<std::is_same<Froms, Tos>, std::is_convertible<Froms, Tos>> && ...);

/// The base of a typed tuple handle. It converts implicitly from a narrower one with as many items.
template <class Self, class Untyped, class... Ts>
class typed_tuple : public typed_handle<Self, Untyped, Ts...> {
public:
    using item_types = type_list<Ts...>;

    typed_tuple(unchecked_t, Any value) noexcept : typed_tuple::typed_handle(unchecked, std::move(value)) {}
    template <std::derived_from<Untyped> From>
        requires(!std::same_as<From, Self> && converts_item_by_item<typename From::item_types, item_types>)
    typed_tuple(From const& value) noexcept : typed_tuple::typed_handle(unchecked, value) {}

    using Untyped::at;
    /// Throws `bad_option_access` when the item is not of its declared type.
    template <size_t N>
    std::tuple_element_t<N, std::tuple<Ts...>> at() const {
        using T = std::tuple_element_t<N, std::tuple<Ts...>>;
        Any item;
        if (!try_cast<T>(I_Sequence_Generic::at(N), item)) throw_bad_option_access(T::getType());
        return as_handle<T>(std::move(item));
    }

    static Self cast(Any const& value) {
        return as_handle<Self>(Untyped::cast(I_Tuple_Generic::castInstance(value, {&Ts::getType()...})));
    }
};

}  // namespace internal

template <class... Ts>
class I_Tuple : public internal::typed_tuple<I_Tuple<Ts...>, I_Tuple_Generic, Ts...> {
public:
    using I_Tuple::typed_tuple::typed_tuple;
};

}  // namespace quor
