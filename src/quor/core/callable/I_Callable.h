#pragma once

#include <cstdint>

#include "quor/core/handle/handle.h"

namespace quor {

/// Anything that can be called: a callable object, a class, or an instance of a class derived from `I_Callable`.
/// No call throws; a failure is the call's Error result. A lazy result is handed on unevaluated.
class I_Callable_Generic : public internal::handle<I_Callable_Generic, Any> {
public:
    using handle::handle;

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

    /// A callable that passes `instance` first; an independent one is returned as it is.
    I_Callable_Generic bindInstance(Any const& instance) const;

    /// Calls it with the items as positional arguments, or with each parameter taken from the map by its name.
    Result<Any> callWith(I_Sequence<Any> const& arguments) const;
    Result<Any> callWithNamed(I_Map<String, Any> const& arguments) const;

    /// "[module.name] Too many arguments."
    Error errorTooManyArguments() const;

    /// A callable that passes these arguments before its own.
    I_Callable_Generic bindMultipleArgumentsImpl(internal::argument_span arguments) const;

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

    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::callable, internal::object_kind::class_},
        .bit = internal::builtin_class::I_Callable};
    static internal::native_class definition;
};

/// A callable whose result is an R.
template <class R>
class I_Callable : public internal::typed_handle<I_Callable<R>, I_Callable_Generic, R> {
public:
    using I_Callable::typed_handle::typed_handle;

    /// The result type is not checked here; each call's result is.
    I_Callable(I_Callable_Generic callable) noexcept
        : I_Callable::typed_handle(internal::unchecked, std::move(callable)) {}

    template <class... Args>
    Result<R> operator()(Args&&... arguments) const {
        return Result<R>::from(I_Callable_Generic::operator()(std::forward<Args>(arguments)...));
    }
};

namespace internal {

/// "module.Class::name ( parameters ) -> Result", as it stands between the brackets of a `BadArgument` message.
String describe_callable(I_Callable_Generic const& callable);

}  // namespace internal
}  // namespace quor
