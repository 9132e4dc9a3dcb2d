#pragma once

#include <functional>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {

/// A callable that wraps another and supplies part of its call. The binding never changes, so it is read without a
/// lock. A bound callable takes at most 11 arguments, even when nothing is bound.
class object_value_bound : public object_value_callable {
public:
    std::vector<Type> generate_signature(std::vector<String>* names) const final;
    int32_t parameter_count() const final;
    size_t optional_parameter_count(size_t defaults_count) const final;
    bool has_variadic_parameters() const final;
    Type result_type() const override;
    bool is_same(object_value_callable const& other) const final;

protected:
    explicit object_value_bound(I_Callable_Generic callable) noexcept : callable_(std::move(callable)) {}

    I_Callable_Generic const& callable() const noexcept { return callable_; }

    /// The answer to a query about the wrapped callable. Scripts can nest bindings without limit; past some depth
    /// the query is put to an empty handle, which has a default for each.
    template <class Query>
    auto ask(Query query) const {
        recursion_guard const guard(recursive_operation::reflection);
        return std::invoke(query, guard.refused() ? empty_handle<I_Callable_Generic>() : callable_);
    }

    /// What is left of the wrapped callable's present signature.
    virtual Signature remaining_signature() const = 0;

    /// How many parameters the binding fills.
    virtual size_t bound_count() const = 0;

    /// `other` is of this very class.
    virtual bool has_same_binding(object_value_bound const& other) const = 0;

    virtual Any forward(argument_span arguments) const = 0;

private:
    Result<Any> invoke(argument_span arguments) final;

    I_Callable_Generic const callable_;
};

/// A bound callable that supplies arguments. It is independent, and has the name, documentation and declaring context
/// of the wrapped callable until it is given its own. A clone has the binding and none of that state.
class object_value_bound_arguments : public object_value_bound {
public:
    String name() const final;
    Option<String> doc() const final;
    Any declaring_context() const final;

    /// A stored signature is never reported.
    Signature signature() const final { return remaining_signature(); }

protected:
    explicit object_value_bound_arguments(I_Callable_Generic callable) noexcept
        : object_value_bound(std::move(callable)) {
        set_independent(true);
    }
};

}  // namespace quor::internal
