#include "quor/core/callable/function_wrapper.h"

#include "quor/core/type/Type.h"

namespace quor::internal {
namespace {

class object_value_callable_wrapper final : public object_value_callable {
public:
    object_value_callable_wrapper(Any wrapped, object_value_callable const& model)
        : wrapped_(unchecked, std::move(wrapped)) {
        copy_from_unsafe(model);
    }

    std::vector<Type> generate_signature(std::vector<String>* names) const override {
        return wrapped_->generate_signature(names);
    }
    int32_t parameter_count() const override { return wrapped_->parameter_count(); }
    size_t optional_parameter_count(size_t defaults_count) const override {
        return wrapped_->optional_parameter_count(defaults_count);
    }
    bool has_variadic_parameters() const override { return wrapped_->has_variadic_parameters(); }
    Type result_type() const override { return wrapped_->result_type(); }
    bool is_same(object_value_callable const& other) const override { return wrapped_->is_same(other); }

    instance_ptr<object_value_callable> clone() const override {
        return {unchecked, make_object<object_value_callable_wrapper>(wrapped_, *this)};
    }

private:
    Result<Any> invoke(argument_span arguments) override { return wrapped_->call(arguments); }

    instance_ptr<object_value_callable> const wrapped_;
};

}  // namespace

instance_ptr<object_value_callable> create_function_wrapper(object_value_callable const* wrapped) {
    return {unchecked, make_object<object_value_callable_wrapper>(Any::share(wrapped), *wrapped)};
}

}  // namespace quor::internal
