#include "quor/core/callable/object_value_callable_constant.h"

#include "quor/builtins/objects/identity.h"
#include "quor/core/class/Class.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

std::vector<Type> object_value_callable_constant::generate_signature(std::vector<String>*) const {
    std::vector<Type> types{result_type()};
    if (Any context = declaring_context(); context.is(object_kind::class_))
        types.emplace_back(as_handle<Class_Generic>(std::move(context)));
    return types;
}

int32_t object_value_callable_constant::parameter_count() const { return parameter_count_from_signature(); }

bool object_value_callable_constant::has_variadic_parameters() const { return true; }

Type object_value_callable_constant::result_type() const { return Type(raw_class_of(value_)); }

bool object_value_callable_constant::is_same(object_value_callable const& other) const {
    auto const* constant = dynamic_cast<object_value_callable_constant const*>(&other);
    return constant && quor::is_same(value_, constant->value_);
}

instance_ptr<object_value_callable> object_value_callable_constant::clone() const {
    auto copy = make_object<object_value_callable_constant>(value_);
    copy->copy_from_unsafe(*this);
    return {unchecked, std::move(copy)};
}

I_Callable_Generic make_constant_callable(Any value) {
    return as_handle<I_Callable_Generic>(make_object<object_value_callable_constant>(std::move(value)));
}

}  // namespace quor::internal
