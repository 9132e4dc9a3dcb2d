#pragma once

#include <span>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace internal {

/// A new Type of the callables that accept such arguments and give such a result: "CallableWith<R(A,B)>".
Type create_callable_with_type(Type const& result, std::span<Type const> parameters);
Type create_callable_with_type(Type const& result, I_Iterable<Type> const& parameters);

}  // namespace internal

template <class Function>
class CallableWith;

/// A callable whose signature fits the function type.
template <class R, class... Args>
class CallableWith<R(Args...)> : public I_Callable<R> {
public:
    using I_Callable<R>::I_Callable;

    static CallableWith cast(Any const& value) {
        I_Callable_Generic callable = I_Callable_Generic::cast(value);
        return {internal::unchecked, callable && getType().matches(callable) ? Any(std::move(callable)) : Any()};
    }

    static Type const& getType() {
        static constinit internal::once<Type> cell;
        std::vector<Type> types;  // First, because defining one of them may ask for this very Type.
        if (!cell.ready()) types = {R::getType(), Args::getType()...};
        return cell.get("CallableWith",
                        [&] { return internal::create_callable_with_type(types[0], std::span(types).subspan(1)); });
    }

    /// An argument is coerced through the Type, not through the class of callables.
    static void coercion_class(int) = delete;
};

}  // namespace quor
