#pragma once

#include "quor/core/callable/object_value_callable.h"

namespace quor::internal {

/// An independent callable that gives one value, whatever its arguments.
class object_value_callable_constant final : public object_value_callable {
public:
    explicit object_value_callable_constant(Any value) noexcept : value_(std::move(value)) { set_independent(true); }

    Any const& value() const noexcept { return value_; }

    std::vector<Type> generate_signature(std::vector<String>* names) const override;
    int32_t parameter_count() const override;
    bool has_variadic_parameters() const override;
    Type result_type() const override;
    bool is_same(object_value_callable const& other) const override;
    instance_ptr<object_value_callable> clone() const override;
    bool is_value() const noexcept override { return true; }

private:
    Result<Any> invoke(argument_span) override { return value_; }
    bool check_generated_signature() const noexcept override { return false; }

    Any const value_;
};

I_Callable_Generic make_constant_callable(Any value);

}  // namespace quor::internal
