#pragma once

#include <unordered_map>

#include "quor/core/callable/bound/object_value_bound.h"

namespace quor::internal {

/// Binds values to parameters by name. A call's own arguments go to the other parameters, in order; one that gets none
/// takes its default if a bound parameter follows it. Surplus arguments are passed behind the last parameter. A value
/// whose name no parameter has is not passed, but counts among the bound ones.
class object_value_bind_named_args final : public object_value_bound_arguments {
public:
    using named_values = std::unordered_map<String, Any>;

    object_value_bind_named_args(I_Callable_Generic callable, named_values values) noexcept
        : object_value_bound_arguments(std::move(callable)), values_(std::move(values)) {}

    instance_ptr<object_value_callable> clone() const override;

private:
    Signature remaining_signature() const override;
    size_t bound_count() const override { return values_.size(); }
    bool has_same_binding(object_value_bound const& other) const override;
    Any forward(argument_span arguments) const override;

    /// Null when the parameter is not bound.
    Any const* value_for(Parameter const& parameter) const;

    named_values const values_;
};

}  // namespace quor::internal
