#pragma once

#include <unordered_map>

#include "quor/core/callable/bound/object_value_bound.h"

namespace quor::internal {

/// Passes its values for the parameters of those names, and a call's own arguments, in order, for the others.
/// A parameter that is left without an argument before a bound one takes its default; surplus arguments follow the
/// last parameter. A name that no parameter has means nothing, but counts as one that is bound.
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
