#pragma once

#include "quor/core/callable/bound/object_value_bound.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

/// What a call by names asks of a callable.
struct named_parameters {
    std::vector<Parameter> parameters;
    std::vector<Any> defaults;
};

/// As in the callable's Signature, but for the types: a binding does not replace type variables for this.
named_parameters named_parameters_of(I_Callable_Generic const& callable);

/// The arguments of a call, in the order of the parameters.
struct arranged_arguments {
    value_vector values;     ///< One for each parameter; empty if it has neither an argument nor a default.
    size_t given_count = 0;  ///< The number of values up to the last one that the caller has given.
    size_t known_count = 0;  ///< The number of values before the first parameter that has none.

    bool has_gap() const noexcept { return known_count < given_count; }
    argument_span given() const noexcept { return argument_span(values).first(given_count); }
};

/// `value_for(i)` returns the argument for the parameter at index i, or null if that is to take its default.
template <class ValueFor>
arranged_arguments arrange_arguments(named_parameters const& called, ValueFor const& value_for) {
    arranged_arguments arranged;
    size_t const count = called.parameters.size();
    for (size_t i = 0; i < count; ++i) {
        Any const* const given = value_for(i);
        if (given) arranged.given_count = i + 1;
        Any const* const value = given ? given : default_for(i, count, called.defaults);
        if (value && arranged.known_count == i) ++arranged.known_count;
        arranged.values.push_back(value ? *value : Any());
    }
    return arranged;
}

/// Passes its values in front of a call's own arguments. The first of them stands for `self` in the signature.
class object_value_bind_leading : public object_value_bound_arguments {
public:
    /// Those of the wrapped callable without the ones that the binding fills.
    named_parameters remaining_parameters() const { return remaining(ask(&I_Callable_Generic::signature)); }

protected:
    using object_value_bound_arguments::object_value_bound_arguments;

    bool has_same_binding(object_value_bound const& other) const override;

private:
    virtual argument_span values() const noexcept = 0;

    Signature remaining_signature() const final;
    size_t bound_count() const final { return values().size(); }
    Any forward(argument_span arguments) const final;

    named_parameters remaining(Signature const& signature) const;

    /// The wrapped callable's signature, with its type variables replaced as far as the binding tells them.
    Signature specialized_signature() const;
};

class object_value_bind_arg final : public object_value_bind_leading {
public:
    /// `is_method` tells that the callable is a method of the value.
    object_value_bind_arg(I_Callable_Generic callable, Any value, bool is_method = false) noexcept
        : object_value_bind_leading(std::move(callable)), value_(std::move(value)), is_method_(is_method) {}

    instance_ptr<object_value_callable> clone() const override;
    Any const& value() const noexcept { return value_; }

private:
    argument_span values() const noexcept override { return {&value_, 1}; }
    bool has_same_binding(object_value_bound const& other) const override;

    Any const value_;
    bool const is_method_;
};

class object_value_bind_args final : public object_value_bind_leading {
public:
    object_value_bind_args(I_Callable_Generic callable, argument_span values)
        : object_value_bind_leading(std::move(callable)), values_(values) {}

    instance_ptr<object_value_callable> clone() const override;

private:
    argument_span values() const noexcept override { return values_; }

    small_vector<Any, 6> const values_;
};

/// Whether a method of `a` is that of `b`: it belongs to its object, whatever equals that for now.
bool is_same_self(Any const& a, Any const& b);

/// A new bound callable of the kind that suits the number of values.
I_Callable_Generic bind_leading_arguments(I_Callable_Generic const& callable, argument_span values);

}  // namespace quor::internal
