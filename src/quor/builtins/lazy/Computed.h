#pragma once

#include <initializer_list>

#include "quor/builtins/lazy/object_value_computed.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"

namespace quor {

/// A lazy value itself. Every other handle's cast evaluates a lazy value; this one's never does.
///
/// An empty handle, as a cast may give, reads as one that is evaluated and gives None.
class Computed_Generic : public internal::generic_handle<Computed_Generic, I_RuntimeOnly> {
public:
    using Policy = internal::lazy_policy;
    using generic_handle::generic_handle;

    /// A value that is evaluated from the start.
    static Computed_Generic createInstance(Any value);
    static Computed_Generic createInstance(Policy policy, I_Callable_Generic function,
                                           internal::argument_span arguments);
    static Computed_Generic createInstance(Policy policy, I_Callable_Generic function,
                                           std::initializer_list<Any> arguments = {}) {
        return createInstance(policy, std::move(function), internal::argument_span(arguments));
    }

    /// The result, which may itself be lazy.
    Result<Any> evaluate() const { return *this ? engine().evaluate() : Any(); }

    /// Evaluates on the runtime's thread pool, then calls the callback with the result, or with nothing if it has no
    /// parameter.
    void evaluateAsync(Option<I_Callable<None>> const& callback = {}) const;

    /// Makes a CACHED value compute again.
    void invalidate() const {
        if (*this) engine().invalidate();
    }

    /// Waits for an evaluation that runs elsewhere; without limit unless `milliseconds` is positive.
    bool waitFor(int milliseconds) const { return !*this || engine().wait_for(milliseconds); }

    bool isEvaluated() const noexcept { return !*this || engine().is_evaluated(); }
    bool isRequested() const noexcept { return !*this || engine().is_requested(); }
    Policy policy() const noexcept { return *this ? engine().policy() : Policy::LAZY; }

    /// Both are None once the value has let go of its sources.
    Option<List<Any>> sourceArguments() const;
    Option<I_Callable_Generic> sourceFunction() const noexcept {
        return *this ? engine().source_func() : internal::empty_handle<I_Callable_Generic>();
    }

    /// The function's result for this value: at once if it is evaluated, else as a new lazy value.
    Result<Any> mapImpl(I_Callable<Any> const& function) const;
    Result<Any> map(I_Callable<Any> const& function) const { return mapImpl(function); }

    /// The function's result for the arguments: as a new lazy value if any of them is lazy, else at once.
    static Result<Any> multiMapImpl(I_Callable<Any> const& function, std::initializer_list<Any> arguments);

    static Computed_Generic cast(Any const& value);

    /// Whether the declared result of a lazy value conforms to `result`.
    static bool castInstance(Any const& value, Type const& result);
    static bool castInstance(Policy policy, Any const& value, Type const& result);

    /// The Types of the values of one policy. Called with a function, each makes such a value.
    static Type const& getCachedType();
    static Type const& getDeferredType();
    static Type const& getEagerType();
    static Type const& getLazyType();

    // The same for one result type.
    static Type getCachedTypeInstance(Type const& result);
    static Type getDeferredTypeInstance(Type const& result);
    static Type getEagerTypeInstance(Type const& result);
    static Type getLazyTypeInstance(Type const& result);
    static Type getTypeInstance(Type const& result, Class_Generic const& cls);

    static inline constinit meta_method<Any> const $evaluate{"evaluate"};
    static inline constinit meta_method<None> const $evaluateAsync{"evaluateAsync"};
    static inline constinit meta_method<None> const $invalidate{"invalidate"};
    static inline constinit meta_method<Computed_Generic> const $make{"make"};
    static inline constinit meta_method<Any> const $map{"map"};
    static inline constinit meta_method<Boolean> const $waitFor{"waitFor"};
    static inline constinit meta_property<Boolean> const $$evaluated{"evaluated"};
    static inline constinit meta_property<Any> const $$policy{"policy"};
    static inline constinit meta_property<Boolean> const $$requested{"requested"};
    static inline constinit meta_property<Option<List<Any>>> const $$sourceArguments{"sourceArguments"};
    static inline constinit meta_property<Option<I_Callable_Generic>> const $$sourceFunction{"sourceFunction"};

    static constexpr internal::cast_rule kCast{.kinds = internal::object_kind::computed};
    static internal::native_class definition;

private:
    internal::object_value_computed& engine() const noexcept { return object<internal::object_value_computed>(); }
};

/// A lazy value that gives a T.
template <class T>
class Computed : public internal::typed_handle<Computed<T>, Computed_Generic, T> {
public:
    using Computed::typed_handle::typed_handle;

    /// The function's result type is not checked here; the result is.
    explicit Computed(I_Callable_Generic function, Computed_Generic::Policy policy = Computed_Generic::Policy::LAZY)
        : Computed::typed_handle(internal::unchecked, Computed_Generic::createInstance(policy, std::move(function))) {}

    Result<T> evaluate() const { return Result<T>::from(Computed_Generic::evaluate()); }
};

template <internal::native_function F>
Computed(F) -> Computed<typename internal::object_closure<F>::call::result>;

template <class T>
using Lazy = Computed<T>;

namespace internal {

/// The Type of the class `Computed`, or of an instantiation of it.
Type computed_class_type(Class_Generic const& cls);

}  // namespace internal
}  // namespace quor
