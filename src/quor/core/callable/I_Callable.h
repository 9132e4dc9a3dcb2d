#pragma once

#include <cstdint>

#include "quor/builtins/protocols/I_HasAnnotations.h"

namespace quor {

/// Anything that can be called: a callable object, a class, or an instance of a class derived from `I_Callable`.
/// No call throws; a failure is the call's Error result. A lazy result is handed on unevaluated.
class I_Callable_Generic : public internal::generic_handle<I_Callable_Generic, Any, I_HasAnnotations> {
public:
    using generic_handle::generic_handle;

    template <internal::native_function F>
    I_Callable_Generic(F function) : generic_handle(internal::unchecked, std::move(function)) {}

    template <class... Args>
    Result<Any> operator()(Args&&... arguments) const {
        static_assert(sizeof...(Args) <= internal::kMaxArguments);
        return call(internal::borrowed_arguments(static_cast<Any const&>(arguments)...));
    }

    /// Calls it as a member of `self`, which is passed first unless the callable is independent.
    template <class... Args>
    Result<Any> callOn(Any const& self, Args&&... arguments) const {
        return call_on(self, internal::borrowed_arguments(static_cast<Any const&>(arguments)...));
    }

    Result<Any> call(internal::argument_span arguments) const noexcept;
    Result<Any> call_on(Any const& self, internal::argument_span arguments) const noexcept;

    /// Calls it with the items as positional arguments. An item that cannot be read is passed as its Error.
    Result<Any> callWith(I_Sequence<Any> const& arguments) const;
    Result<Any> callWith(internal::argument_span arguments) const;

    /// Calls it with each parameter taken from the map by its name, or else from its default.
    Result<Any> callWithNamed(I_Map<String, Any> const& arguments) const;

    /// "[module.name] Too many arguments."
    Error errorTooManyArguments() const;

    // Binding gives an independent callable that wraps this one. The values are not checked until it is called.

    /// A callable that passes these arguments before its own. A constant is returned as it is.
    template <class... Args>
    I_Callable_Generic bindArguments(Args&&... arguments) const {
        if constexpr (sizeof...(Args) == 1) {
            return bindSingleArgumentImpl(std::forward<Args>(arguments)...);
        } else {
            return bindMultipleArgumentsImpl(internal::borrowed_arguments(static_cast<Any const&>(arguments)...));
        }
    }
    I_Callable_Generic bindSingleArgumentImpl(Any argument) const;
    I_Callable_Generic bindMultipleArgumentsImpl(internal::argument_span arguments) const;

    /// The same for the items of a sequence; the callable itself when there are none.
    Result<I_Callable_Generic> bindArgumentsFrom(I_Sequence<Any> const& arguments) const;

    /// A callable that passes the values for the parameters of those names, and its own arguments for the others.
    Result<I_Callable_Generic> bindNamedArgumentsFrom(I_Map<String, Any> const& arguments) const;

    /// A callable that passes `instance` first; an independent one is returned as it is.
    I_Callable_Generic bindInstance(Any const& instance) const;

    /// A callable, not an independent one, that turns a result of another type into an Error. Throws as `signature`.
    I_Callable_Generic bindResultType(Type const& type) const;

    /// -1 for any number.
    int32_t parameterCount() const;
    int32_t requiredParameterCount() const;
    bool hasVariadicParameters() const;
    Type resultType() const;

    /// Throws an Error when a declared signature does not fit the native types.
    Signature signature() const;

    /// An independent member of a class is called without `self`.
    bool isIndependent() const;
    void setIndependent(bool independent) const;

    Union<Class_Generic, Module, None> declaringContext() const;
    void setDeclaringContext(Union<Class_Generic, Module, None> const& context) const;

    Importance importance() const;
    void setImportance(Importance const& importance) const;

    /// The importance as a number, which needs no class.
    int32_t importanceLevel() const;
    void setImportanceLevel(int32_t level) const;

    /// Whether the callable's declared result conforms to `result`.
    static bool castInstance(I_Callable_Generic const& callable, Type const& result);

    /// The class `I_Callable<Any>`.
    static Class_Generic classAny();

    // These accept every callable, whatever its result. The Type of the class `I_Callable<None>` itself does not.
    static Type const& getTypeAny();
    static Type const& getTypeNone();
    static Type const& getTypeUntyped();

    /// A new Type, standing for `cls`, of the callables whose declared result conforms to `result`.
    static Type getTypeInstance(Type const& result, Class_Generic const& cls);

    static inline constinit meta_method<Any> const $call{"call"};
    static inline constinit meta_method<I_Callable_Generic> const $bindArguments{"bindArguments"};
    static inline constinit meta_method<I_Callable_Generic> const $bindArgumentsFrom{"bindArgumentsFrom"};
    static inline constinit meta_method<I_Callable_Generic> const $bindInstance{"bindInstance"};
    static inline constinit meta_method<I_Callable_Generic> const $bindNamedArgumentsFrom{"bindNamedArgumentsFrom"};
    static inline constinit meta_method<I_Callable_Generic> const $bindResultType{"bindResultType"};
    static inline constinit meta_method<Any> const $callWith{"callWith"};
    static inline constinit meta_method<Any> const $callWithNamed{"callWithNamed"};
    static inline constinit meta_property<Any> const $$declaringContext{"declaringContext"};
    static inline constinit meta_property<Any> const $$hasVariadicParameters{"hasVariadicParameters"};
    static inline constinit meta_property<Any> const $$importance{"importance"};
    static inline constinit meta_property<Any> const $$isIndependent{"isIndependent"};
    static inline constinit meta_property<Any> const $$parameterCount{"parameterCount"};
    static inline constinit meta_property<Any> const $$requiredParameterCount{"requiredParameterCount"};
    static inline constinit meta_property<Any> const $$resultType{"resultType"};
    static inline constinit meta_property<Any> const $$signature{"signature"};
    static inline constinit meta_field<Any> const $_importance{"_importance"};
    static inline constinit meta_field<Boolean> const $_independent{"_independent"};

    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::callable, internal::object_kind::class_},
        .bit = internal::builtin_class::I_Callable};
    static internal::native_class definition;
};

/// A callable whose result is an R. For None, as for `Any` and `Untyped`, every callable will do.
template <class R>
class I_Callable : public internal::typed_handle<I_Callable<R>, I_Callable_Generic, R> {
public:
    using I_Callable::typed_handle::typed_handle;

    /// The result type is not checked here; each call's result is.
    I_Callable(I_Callable_Generic callable) noexcept
        : I_Callable::typed_handle(internal::unchecked, std::move(callable)) {}
    template <internal::function_giving<R> F>
    I_Callable(F function) : I_Callable(I_Callable_Generic(std::move(function))) {}
    template <internal::native_function F>
    explicit I_Callable(F function) = delete;  // Its result cannot be an R.

    template <class... Args>
    Result<R> operator()(Args&&... arguments) const {
        Result<Any> result = I_Callable_Generic::operator()(std::forward<Args>(arguments)...);
        // What the function gives is not asked for, but a lazy value may yet be an Error.
        if constexpr (std::is_same_v<R, None>)
            if (!result.isError() && !result.is(internal::object_kind::computed)) return R();
        return Result<R>::from(std::move(result));
    }

    static I_Callable cast(Any const& value) {
        if constexpr (internal::listed_in<R, internal::type_list<Any, None, Untyped>>) {
            return I_Callable_Generic::cast(value);
        } else {
            return I_Callable::typed_handle::cast(value);
        }
    }

    static Type const& getType() {
        if constexpr (std::is_same_v<R, Any>) {
            return I_Callable_Generic::getTypeAny();
        } else if constexpr (std::is_same_v<R, None>) {
            return I_Callable_Generic::getTypeNone();
        } else if constexpr (std::is_same_v<R, Untyped>) {
            return I_Callable_Generic::getTypeUntyped();
        } else {
            return I_Callable::typed_handle::getType();
        }
    }
};

template <internal::native_function F>
I_Callable(F) -> I_Callable<typename internal::object_closure<F>::call::result>;

/// "[module.name] ", with which a message about the callable begins.
String invokable_name_prefix(I_Callable_Generic const& callable);

namespace internal {

/// "module.Class::name ( parameters ) -> Result", as it stands between the brackets of a `BadArgument` message.
String describe_callable(I_Callable_Generic const& callable);

}  // namespace internal
}  // namespace quor

#include "quor/core/callable/closure.h"  // For the conversion of functions.
