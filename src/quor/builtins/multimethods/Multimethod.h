#pragma once

#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/CppCallable.h"

namespace quor {

/// A function with several overloads, one of which each call picks by the number and the types of its arguments.
class Multimethod_Generic : public internal::generic_handle<Multimethod_Generic, CppCallable_Generic> {
public:
    using generic_handle::generic_handle;

    /// A multimethod with that result type and no overloads.
    static Multimethod_Generic createInstance(Type const& result);

    /// A multimethod of the functions, whose results make its result type. Throws the Error that ends the iteration.
    static Multimethod_Generic make(I_Iterable<I_Callable<Any>> const& functions);

    /// Refuses a function whose result type does not conform to the multimethod's.
    Result<None> addOverload(I_Callable<Any> const& function) const;

    /// The caller vouches for the function's result type.
    void addOverloadChecked(I_Callable_Generic const& function) const { engine().add_function(function); }

    /// A new list.
    List<I_Callable<Any>> overloads() const;

    // New Types: of `Multimethod<Any>`, and of the multimethods with that result for the class `cls`.
    static Type getTypeAny();
    static Type getTypeInstance(Type const& result, Class_Generic const& cls);

    static bool is_multimethod(Any const& value) noexcept;
    static inline constinit meta_method<None> const $addOverload{"addOverload"};
    static inline constinit meta_method<Multimethod_Generic> const $make{"make"};
    static inline constinit meta_property<List_Generic> const $$overloads{"overloads"};

    static constexpr internal::cast_rule kCast{.test = is_multimethod};
    static internal::native_class definition;

private:
    internal::object_value_multimethod& engine() const noexcept { return object<internal::object_value_multimethod>(); }
};

/// A multimethod whose result is an R.
template <class R>
class Multimethod : public internal::typed_handle<Multimethod<R>, Multimethod_Generic, R> {
public:
    using Multimethod::typed_handle::typed_handle;

    Multimethod() : Multimethod::typed_handle(internal::unchecked, Multimethod_Generic::createInstance(R::getType())) {}

    /// The functions' result types are not checked here; each call's result is.
    template <std::derived_from<I_Callable_Generic>... Functions>
    explicit Multimethod(String const& name, Functions const&... functions) : Multimethod() {
        this->template object<internal::object_value_callable>().rename(name);
        (this->addOverloadChecked(functions), ...);
    }

    template <class... Args>
    Result<R> operator()(Args&&... arguments) const {
        return Result<R>::from(I_Callable_Generic::operator()(std::forward<Args>(arguments)...));
    }
};

}  // namespace quor
