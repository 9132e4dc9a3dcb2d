#pragma once

#include <array>
#include <concepts>
#include <span>
#include <typeinfo>

#include "quor/core/handle/cast.h"
#include "quor/core/support/once.h"

namespace quor {
namespace internal {

template <class T, class List>
inline constexpr bool is_listed = false;

template <class T, class... Ts>
inline constexpr bool is_listed<T, type_list<Ts...>> = (std::is_same_v<T, Ts> || ...);

template <class T, class List>
concept listed_in = is_listed<T, List>;

/// One handle type is wider than the other, or both are integers. An Error may stand for any result. It is a concept so
/// that `To` may be incomplete where an earlier condition holds.
template <class From, class To>
concept related_to =
    std::is_same_v<From, Any> || std::is_base_of_v<Error, From> || std::is_convertible_v<From, To> ||
    std::is_convertible_v<To, From> || (std::is_base_of_v<Integer, From> && std::is_base_of_v<Integer, To>);

/// Whether a result of the handle type `From` may be a `To`.
template <class From, class To>
inline constexpr bool may_give = related_to<From, To>;

template <class T, class To>
inline constexpr bool may_give<Computed<T>, To> = may_give<T, To>;

template <class... Ts, class To>
inline constexpr bool may_give<Union<Ts...>, To> = ((!std::is_same_v<Ts, Error> && may_give<Ts, To>) || ...);

/// A function from which an `I_Callable<R>` can be made.
template <class F, class R>
concept function_giving = native_function<F> && (listed_in<R, type_list<Any, None, Untyped>> ||
                                                 may_give<typename object_closure<F>::call::result, R>);

template <class F, class T>
inline constexpr bool is_function_for = std::is_same_v<T, Any> || std::is_same_v<T, I_Callable_Generic>;

template <class F, class R>
inline constexpr bool is_function_for<F, I_Callable<R>> = function_giving<F, R>;

/// Every value of the handle or native type `From` is a `To`. Only `From` need be complete.
template <class From, class To>
consteval bool is_a() {
    if constexpr (std::is_base_of_v<Any, From>) {
        return std::is_base_of_v<To, From> || is_listed<To, typename From::protocols>;
    } else if constexpr (native_function<From>) {
        return is_function_for<From, To>;
    } else {
        return native_value<From> && (std::is_same_v<To, Any> || std::is_same_v<To, I_Immutable> ||
                                      (std::is_same_v<To, Boolean> && std::is_same_v<From, bool>) ||
                                      (std::is_same_v<To, Integer> && native_integer<From>) ||
                                      (std::is_same_v<To, Float> && std::floating_point<From>) ||
                                      (std::is_same_v<To, String> && native_text<From>));
    }
}

template <class From, class... Ts>
inline constexpr bool fits_union = (is_a<From, Ts>() || ...);

template <class... Us, class... Ts>
inline constexpr bool fits_union<Union<Us...>, Ts...> =
    is_listed<Any, type_list<Ts...>> || (is_listed<Us, type_list<Ts...>> && ...);

template <class First = Any, class...>
struct first_of {
    using type = First;
};

template <class... Ts>
inline constexpr bool is_result_union = false;

template <class T>
inline constexpr bool is_result_union<T, Computed<T>, Error> = true;

/// Stores `value` as a T in `out` if T's cast accepts it. Unlike `cast`, it can tell an accepted None from a refusal.
template <class T>
bool try_cast(Any const& value, Any& out) {
    if constexpr (requires { T::accept(value, out); }) {
        return T::accept(value, out);
    } else {
        out = T::cast(value);
        return std::is_same_v<T, Any> || out;
    }
}

using cast_function = bool (*)(Any const& value, Any& out);

/// True for both forms of None, also behind lazy values and weak references.
bool accept_none(Any const& value, Any& out);

/// Keeps a lazy value, an Error, and what `cast` accepts. Anything else becomes the Error that names `expected`.
Any classify_result(Any value, cast_function cast, std::type_info const& expected);

/// True for a lazy value that has not been evaluated yet.
bool is_lazy_result(Any const& result) noexcept;

/// True for an Error, and for a lazy value already evaluated to one. It never starts an evaluation.
bool is_lazy_error_result(Any const& result) noexcept;

/// Evaluates a lazy value one step: what it gives may be lazy too, or an Error.
Any result_unwrap_lazy(Any const& result);

/// Evaluates until the value is not lazy.
Any evaluate_result(Any result);

Error result_error_cast_source(char const* type_name, Any const& source) noexcept;
Error result_error_no_error() noexcept;
[[noreturn]] void throw_error(Any const& error);
[[noreturn]] void throw_bad_option_access(Type const& type);

Type const& union_type(once<Type>& cell, std::span<type_getter const> parts);
Type const& intersection_type(once<Type>& cell, std::span<type_getter const> parts);

}  // namespace internal

/// A value of one of the listed handle types, in one pointer. The types need not be complete until they are used.
///
/// `Result<T>` holds a T, a lazy value or an Error. `Option<T>` holds a T, or nothing for None, so that it can be
/// tested as a boolean.
template <class... Ts>
class [[nodiscard]] Union : public Any {
    using T = typename internal::first_of<Ts...>::type;
    using alternatives = internal::type_list<Ts...>;
    static constexpr bool kIsResult = internal::is_result_union<Ts...>;
    static constexpr bool kAdmitsNone = internal::is_listed<None, alternatives> || std::is_same_v<T, Any>;

public:
    Union() noexcept
        requires kAdmitsNone
    = default;

    Union(internal::unchecked_t, Any value) noexcept : Any(std::move(value)) {}

    template <class From>
        requires(!std::is_same_v<From, Union> && internal::fits_union<From, Ts...>)
    Union(From value) : Any(std::is_same_v<From, None> ? Any() : Any(std::move(value))) {}

    /// Whether the handle holds an object.
    explicit operator bool() const noexcept
        requires(!kIsResult)
    {
        return Any::operator bool();
    }

    /// Deleted because it could mean success, or what the value means as a truth value. Ask `isError()`.
    explicit operator bool() const
        requires kIsResult
    = delete;

    /// The first alternative that accepts the value; an empty handle for None and for a value that none accepts.
    static Union cast(Any const& value) {
        Any accepted;
        return {internal::unchecked, accept(value, accepted) ? std::move(accepted) : Any()};
    }

    static bool accept(Any const& value, Any& out) {
        if constexpr (kIsResult) {
            out = value;
            return value.is(internal::object_kind::computed) || internal::is_error_result(value) ||
                   accept_as<T>(value, out);
        } else {
            return (accept_as<Ts>(value, out) || ...);
        }
    }

    /// A result has the Type of its value.
    static Type const& getType() {
        if constexpr (kIsResult) {
            return T::getType();
        } else {
            static constexpr std::array<internal::type_getter, sizeof...(Ts)> kParts{&Ts::getType...};
            static constinit internal::once<Type> cell;
            return internal::union_type(cell, kParts);
        }
    }

    /// Classifies what an untyped call gave. A value that is no T becomes an Error.
    static Union from(Any value)
        requires kIsResult
    {
        if constexpr (!std::is_same_v<T, Any>)
            value = internal::classify_result(std::move(value), accept_as<T>, typeid(T));
        return {internal::unchecked, std::move(value)};
    }

    /// The result with lazy values evaluated: a T or an Error.
    Union evaluate() const
        requires kIsResult
    {
        return is(internal::object_kind::computed) ? from(internal::evaluate_result(*this)) : *this;
    }

    /// True when an Error is held. A lazy value is not evaluated.
    bool isError() const noexcept { return internal::is_error_result(*this); }

    /// The Error held; for a result that holds none, an Error that says so.
    template <std::same_as<Error> E = Error>
    E error() const noexcept
        requires kIsResult
    {
        return isError() ? internal::as_handle<E>(*this) : no_error<E>();
    }

    /// The value. A result is evaluated, and throws its Error; an option throws `bad_option_access` for None.
    T unwrap() const& { return Union(*this).unwrap(); }
    T unwrap() && {
        if constexpr (kIsResult) {
            if (is(internal::object_kind::computed)) *this = evaluate();
            if (isError()) internal::throw_error(*this);
        } else {
            static_assert(sizeof...(Ts) == 2 && kAdmitsNone, "Take one of several alternatives with as<T>().");
            if (is(internal::object_kind::none)) internal::throw_bad_option_access(T::getType());
        }
        return internal::as_handle<T>(std::move(*this));
    }

    /// The value, or `fallback` in place of a result's Error or an option's None.
    T unwrapOr(T fallback) const {
        Any value = toOption();
        return value.is(internal::object_kind::none) ? fallback : internal::as_handle<T>(std::move(value));
    }

    /// The same with T's default value, or an empty handle if T has none.
    T unwrapOr() const {
        if constexpr (std::is_default_constructible_v<T>) {
            return unwrapOr(T());
        } else {
            return internal::as_handle<T>(toOption());
        }
    }

    /// The value, evaluated; None in place of an Error.
    Option<T> toOption() const {
        if constexpr (kIsResult) {
            Union value = evaluate();
            return {internal::unchecked,
                    value.isError() || value.is(internal::object_kind::none) ? Any() : Any(std::move(value))};
        } else {
            return *this;
        }
    }

private:
    template <class Alternative>
    static bool accept_as(Any const& value, Any& out) {
        if constexpr (std::is_same_v<Alternative, None>) {
            return internal::accept_none(value, out);
        } else {
            return internal::try_cast<Alternative>(value, out);
        }
    }

    template <class E>
    static E no_error() noexcept {
        E (*const make)() noexcept = &internal::result_error_no_error;
        return make();
    }
};

/// A value that is all of the listed types at once. It offers the operations of the first.
template <class T, class... Others>
class Intersection : public T {
public:
    using protocols = internal::type_list<Others...>;
    static constexpr internal::cast_rule kCast{};

    Intersection(internal::unchecked_t, Any value) noexcept : T(internal::unchecked, std::move(value)) {}

    template <class From>
        requires(internal::is_a<From, T>() && (internal::is_a<From, Others>() && ...))
    Intersection(From value) : T(internal::unchecked, std::move(value)) {}

    static Intersection cast(Any const& value) {
        Any first = T::cast(value);
        return {internal::unchecked, (Others::cast(value).get() && ...) ? std::move(first) : Any()};
    }

    static Type const& getType() {
        static constexpr std::array<internal::type_getter, 1 + sizeof...(Others)> kParts{&T::getType,
                                                                                         &Others::getType...};
        static constinit internal::once<Type> cell;
        return internal::intersection_type(cell, kParts);
    }

    /// An argument is coerced through the Type, not through the first class.
    static void coercion_class(int) = delete;
};

}  // namespace quor
