#include "quor/core/callable/bound/object_value_bind_args.h"

#include <algorithm>

#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/reflection.h"

namespace quor::internal {

Signature object_value_bind_leading::specialized_signature() const {
    Signature const signature = ask(&I_Callable_Generic::signature);
    if (values().empty()) return signature;

    Option<Class_Generic> const declarer = declaring_context().as<Class_Generic>();
    if (!callable().isIndependent()) return signature.bindInstance(class_of(values().front()), declarer, false);
    return declarer ? signature.bindInstance(declarer.unwrap(), declarer, false) : signature;
}

Signature object_value_bind_leading::remaining_signature() const {
    Signature const signature = specialized_signature();
    if (values().empty()) return signature;

    std::vector<Parameter> const parameters = signature.parameter_vector();
    std::vector<Any> const defaults = signature.default_vector();
    size_t const remaining = parameters.size() - std::min(parameters.size(), values().size());
    return Signature(signature.resultType(), std::span(parameters).last(remaining),
                     std::span(defaults).last(std::min(defaults.size(), remaining)));
}

bool object_value_bind_leading::has_same_binding(object_value_bound const& other) const {
    return std::ranges::equal(values(), static_cast<object_value_bind_leading const&>(other).values(),
                              [](Any const& a, Any const& b) { return compare_objects_value(a, b) == 0; });
}

Any object_value_bind_leading::forward(argument_span arguments) const {
    argument_span const leading = values();
    if (leading.size() + arguments.size() > kMaxArguments) return callable().errorTooManyArguments();

    borrowed_arguments all;
    all.append(leading);
    all.append(arguments);
    return callable().call(all);
}

instance_ptr<object_value_callable> object_value_bind_arg::clone() const {
    return {unchecked, make_object<object_value_bind_arg>(callable(), value_)};
}

instance_ptr<object_value_callable> object_value_bind_args::clone() const {
    return {unchecked, make_object<object_value_bind_args>(callable(), values())};
}

I_Callable_Generic bind_leading_arguments(I_Callable_Generic const& callable, argument_span values) {
    if (values.size() == 1) return {unchecked, make_object<object_value_bind_arg>(callable, values.front())};
    return {unchecked, make_object<object_value_bind_args>(callable, values)};
}

}  // namespace quor::internal
