#pragma once

#include "quor/core/callable/object_value_callable.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

/// The `elementsType` getter of a class whose parents fix its element type. Native code reads the Type without a call.
class object_value_elements_type final : public object_value_callable {
public:
    explicit object_value_elements_type(Type element) noexcept : element_(std::move(element)) {}

    Type const& element() const noexcept { return element_; }

    std::vector<Type> generate_signature(std::vector<String>* names) const override;
    int32_t parameter_count() const override { return 1; }
    bool has_variadic_parameters() const override { return true; }
    Type result_type() const override { return Type::getType(); }
    bool is_same(object_value_callable const& other) const override;
    instance_ptr<object_value_callable> clone() const override;

private:
    Result<Any> invoke(argument_span) override { return element_; }
    bool check_generated_signature() const noexcept override { return false; }

    Type const element_;
};

}  // namespace quor::internal
