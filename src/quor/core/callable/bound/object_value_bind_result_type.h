#pragma once

#include "quor/core/callable/bound/object_value_bound.h"

namespace quor::internal {

/// Passes a call on as it is, and turns a result that does not match its type into an Error.
class object_value_bind_result_type final : public object_value_bound {
public:
    /// It takes the documentation, the parameters and the defaults that the callable has now, but not its name.
    static I_Callable_Generic create(I_Callable_Generic const& callable, Type const& type);

    object_value_bind_result_type(I_Callable_Generic callable, Type type) noexcept
        : object_value_bound(std::move(callable)), type_(std::move(type)) {}

    Type result_type() const override { return type_; }
    instance_ptr<object_value_callable> clone() const override;

private:
    Signature remaining_signature() const override;
    size_t bound_count() const override { return 0; }
    bool has_same_binding(object_value_bound const& other) const override { return type_ == other.result_type(); }
    Any forward(argument_span arguments) const override;

    Type const type_;
};

}  // namespace quor::internal
