#pragma once

#include "quor/core/callable/CppCallable.h"

namespace quor {

/// An independent callable that gives one value, whatever its arguments.
class ConstantCallable_Generic : public internal::generic_handle<ConstantCallable_Generic, CppCallable_Generic> {
public:
    using generic_handle::generic_handle;

    static ConstantCallable_Generic make(Any value);
    /// As `make`, but returns the object and not a handle.
    static internal::instance_ptr<internal::object_value_callable> createValueInstance(Any value);

    Any value() const noexcept;

    // New Types: of `ConstantCallable<Any>`, and of the constants with that result for the class `cls`.
    static Type getTypeAny();
    static Type getTypeInstance(Type const& result, Class_Generic const& cls);

    static bool is_constant(Any const& value) noexcept;

    static inline constinit meta_method<ConstantCallable_Generic> const $make{"make"};
    static inline constinit meta_property<Any> const $$value{"value"};

    static constexpr internal::cast_rule kCast{.test = is_constant};
    static internal::native_class definition;
};

/// A constant callable whose value is an R.
template <class R>
class ConstantCallable : public internal::typed_handle<ConstantCallable<R>, ConstantCallable_Generic, R> {
public:
    using ConstantCallable::typed_handle::typed_handle;

    explicit ConstantCallable(R value)
        : ConstantCallable::typed_handle(internal::unchecked, ConstantCallable_Generic::make(std::move(value))) {}

    template <class... Args>
    Result<R> operator()(Args&&... arguments) const {
        return Result<R>::from(I_Callable_Generic::operator()(std::forward<Args>(arguments)...));
    }
};

}  // namespace quor
