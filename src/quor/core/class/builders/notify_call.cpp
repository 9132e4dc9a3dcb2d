#include "quor/builtins/objects/notification.h"
#include "quor/core/class/builders/method_builder.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/object/MessageId.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/Untyped.h"

namespace quor::internal {
namespace {

class object_value_notify_call final : public object_value_callable {
public:
    explicit object_value_notify_call(String name) noexcept { rename(std::move(name)); }

    std::vector<Type> generate_signature(std::vector<String>*) const override {
        return {result_type(), Untyped::getType()};
    }
    int32_t parameter_count() const override { return parameter_count_from_signature(); }
    bool has_variadic_parameters() const override { return true; }
    Type result_type() const override { return None::getType(); }

    bool is_same(object_value_callable const& other) const override {
        return dynamic_cast<object_value_notify_call const*>(&other) && other.name() == name();
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        if (arguments.empty()) return invoke_with_optional(arguments);
        value_vector call(arguments);
        call.front() = name();
        quor::notify(arguments.front(), MessageId::METHOD_CALLED, object_value_list::create(std::move(call)));
        return {};
    }

    bool check_generated_signature() const noexcept override { return false; }
};

}  // namespace

I_Callable_Generic create_notify_call_function(String const& name) {
    return as_handle<I_Callable_Generic>(make_object<object_value_notify_call>(name));
}

}  // namespace quor::internal
