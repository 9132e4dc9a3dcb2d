#pragma once

#include <array>
#include <cstddef>
#include <new>
#include <span>
#include <utility>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/native_traits.h"

// Turns a native function into a callable. For each function the compiler makes one thunk and one constant record;
// everything else (counting, defaults, conversion, exceptions) is done once, by `object_value_closure`.

namespace quor::internal {

/// What the runtime knows of a native parameter type.
struct parameter_record {
    /// Objects of these kinds are passed on as they are.
    kind_set plain_kinds;

    /// So are instances of this class. Null when the type has a cast of its own.
    native_class* plain_class;

    cast_function cast;
    type_getter type;

    /// Null when the type has no class of its own and an argument is coerced through its Type.
    Class_Generic const& (*coercion_class)();

    /// For `Ellipsis<T>`: the Type of T.
    type_getter variadic_element;
};

/// The argument conversion of the whole system: the type's cast, of the value and then of its prototype; else
/// coercion. Returns false with the failure in `out`: the value itself if it is an Error, else a `BadArgument`.
bool convert_argument(Any const& value, parameter_record const& parameter, Any& out);

/// How to handle a function object, which lies in the block of its callable.
struct state_record {
    size_t size;
    void (*move)(void* place, void* source);
    void (*copy)(void* place, void* source);
    void (*destroy)(void* state) noexcept;

    /// The function's address, if the object is a pointer to one.
    void const* (*callee)(void const* state) noexcept = nullptr;
};

struct closure_record {
    /// Calls the function with converted, borrowed arguments. `state` is the function object, if it has any data.
    Result<Any> (*thunk)(void* state, argument_span arguments);
    std::span<parameter_record const* const> parameters;
    type_getter result;

    enum class origin : uint8_t { function, member_function, function_object } made_from;

    /// Null unless it is made from a function object.
    state_record const* state = nullptr;
};

/// `state` is the function object, which is moved into the callable; else null.
I_Callable_Generic closure_imp(closure_record const& record, void* state);

/// For a null pointer to a function: throws as an empty `std::function` does.
[[noreturn]] void throw_bad_function_call();

template <class T>
using traits_of = native_traits<std::remove_cvref_t<T>>;

template <class Handle>
consteval parameter_record describe_parameter() {
    parameter_record record{{}, nullptr, &try_cast<Handle>, &Handle::getType, nullptr, nullptr};
    if constexpr (std::is_same_v<Handle, Any>) record.plain_kinds = kind_set::all();
    if constexpr (requires { Handle::kCast; }) record.plain_kinds = Handle::kCast.kinds;
    if constexpr (requires { requires std::is_same_v<decltype(Handle::cast), decltype(Handle::handle::cast)>; }) {
        if (&Handle::cast == &Handle::handle::cast) record.plain_class = &Handle::definition;
    }
    if constexpr (requires { Handle::coercion_class(); }) record.coercion_class = &Handle::coercion_class;
    if constexpr (requires { typename Handle::variadic_element; })
        record.variadic_element = &Handle::variadic_element::getType;
    return record;
}

template <class Handle>
inline constexpr parameter_record kParameterRecord = describe_parameter<Handle>();

template <class... Handles>
inline constexpr std::array<parameter_record const*, sizeof...(Handles)> kParameterRecords{
    &kParameterRecord<Handles>...};

template <class R, class Indices, class... Ps>
struct native_call;

template <class R, size_t... I, class... Ps>
struct native_call<R, std::index_sequence<I...>, Ps...> {
    using result = typename traits_of<R>::handle;
    static_assert(sizeof...(Ps) <= kMaxArguments);

    template <class F>
    static constexpr bool can_call = std::is_invocable_v<F&, Ps...>;

    template <class F>
    [[gnu::always_inline]] static Result<Any> apply(F&& function, [[maybe_unused]] argument_span arguments) {
        if constexpr (std::is_void_v<R>) {
            function(traits_of<Ps>::from(*borrowed<typename traits_of<Ps>::handle>(arguments[I].get()))...);
            return {};
        } else {
            return traits_of<R>::to(
                function(traits_of<Ps>::from(*borrowed<typename traits_of<Ps>::handle>(arguments[I].get()))...));
        }
    }

    static constexpr closure_record record(decltype(closure_record::thunk) thunk, closure_record::origin made_from) {
        return {thunk, kParameterRecords<typename traits_of<Ps>::handle...>, &result::getType, made_from};
    }
};

template <class R, class... Ps>
using native_call_for = native_call<R, std::index_sequence_for<Ps...>, Ps...>;

// Declared only: they take a function's type apart. A member function gets its receiver as the first parameter.
template <class R, class... Ps>
native_call_for<R, Ps...> call_shape(R (*)(Ps...));
template <class R, class C, class... Ps>
native_call_for<R, C&, Ps...> call_shape(R (C::*)(Ps...));
template <class R, class C, class... Ps>
native_call_for<R, C const&, Ps...> call_shape(R (C::*)(Ps...) const);
template <class R, class C, class... Ps>
native_call_for<R, Ps...> call_operator_shape(R (C::*)(Ps...) const);
template <class R, class C, class... Ps>
native_call_for<R, Ps...> call_operator_shape(R (C::*)(Ps...));
template <class R, class... Ps>
native_call_for<R, Ps...> object_shape(R (*)(Ps...));
template <class F>
decltype(call_operator_shape(&F::operator())) object_shape(F const&);

template <auto Function>
struct function_closure {
    using call = decltype(call_shape(Function));
    static constexpr bool kIsMember = std::is_member_function_pointer_v<decltype(Function)>;

    static Result<Any> thunk(void*, argument_span arguments) {
        if constexpr (kIsMember) {
            return call::apply(
                [](auto&& self, auto&&... rest) -> decltype(auto) {
                    if constexpr (std::is_base_of_v<Any, std::remove_cvref_t<decltype(self)>>) {
                        return (self.*Function)(std::forward<decltype(rest)>(rest)...);
                    } else {
                        return ((*self).*Function)(std::forward<decltype(rest)>(rest)...);
                    }
                },
                arguments);
        } else {
            return call::apply(Function, arguments);
        }
    }

    static constexpr closure_record kRecord =
        call::record(thunk, kIsMember ? closure_record::origin::member_function : closure_record::origin::function);
};

/// The closure of a function object or of a function pointer.
template <class F>
struct object_closure {
    using call = decltype(object_shape(std::declval<F const&>()));
    static constexpr bool kIsPointer = std::is_pointer_v<F>;

    static I_Callable_Generic make(F function) {
        static_assert(call::template can_call<F const>,
                      "Several threads may call a function object at once, so a lambda must not be mutable.");
        return closure_imp(kRecord, &function);
    }

    static Result<Any> thunk(void* state, argument_span arguments) {
        F& function = *static_cast<F*>(state);
        if constexpr (kIsPointer)
            if (!function) throw_bad_function_call();
        return call::apply(function, arguments);
    }

    static_assert(alignof(F) <= alignof(std::max_align_t));
    static constexpr state_record kState = [] {
        state_record state{
            sizeof(F),
            [](void* place, void* source) { new (place) F(std::move(*static_cast<F*>(source))); },
            [](void* place, void* source) { new (place) F(*static_cast<F const*>(source)); },
            [](void* function) noexcept { static_cast<F*>(function)->~F(); },
        };
        if constexpr (kIsPointer)
            state.callee = [](void const* pointer) noexcept {
                return reinterpret_cast<void const*>(*static_cast<F const*>(pointer));
            };
        return state;
    }();

    static constexpr closure_record kRecord = [] {
        closure_record record = call::record(
            thunk, kIsPointer ? closure_record::origin::function : closure_record::origin::function_object);
        record.state = &kState;
        return record;
    }();
};

}  // namespace quor::internal

namespace quor {

/// A new callable over a function or a member function. Its types come from the C++ signature.
template <auto Function>
I_Callable_Generic closure() {
    return internal::closure_imp(internal::function_closure<Function>::kRecord, nullptr);
}

/// A new callable that owns a copy of a lambda. Several threads may call it at once.
template <class F>
I_Callable_Generic closure(F function) {
    return internal::object_closure<F>::make(std::move(function));
}

/// Converts a value as the argument of a T parameter is converted.
template <class T>
Result<T> convert_to(Any const& value) {
    Any converted;
    internal::convert_argument(value, internal::kParameterRecord<T>, converted);
    return internal::as_handle<Result<T>>(std::move(converted));
}

}  // namespace quor
