#include "quor/core/callable/bound/object_value_bind_args.h"

#include <algorithm>

#include "quor/builtins/objects/identity.h"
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
    auto const [parameters, defaults] = remaining(signature);
    return Signature(signature.resultType(), parameters, defaults);
}

named_parameters object_value_bind_leading::remaining(Signature const& signature) const {
    named_parameters left{signature.parameter_vector(), signature.default_vector()};
    auto& [parameters, defaults] = left;
    parameters.erase(parameters.begin(), parameters.begin() + std::min(parameters.size(), values().size()));
    if (defaults.size() > parameters.size()) defaults.erase(defaults.begin(), defaults.end() - parameters.size());
    return left;
}

bool is_same_self(Any const& a, Any const& b) {
    // A lazy value has methods of its own, such as `invalidate`, whatever it comes to.
    bool const are_lazy = a.is(object_kind::computed) && b.is(object_kind::computed);
    return a.get() == b.get() || (!are_lazy && is_same(a, b));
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

bool object_value_bind_arg::has_same_binding(object_value_bound const& other) const {
    auto const& bound = static_cast<object_value_bind_arg const&>(other);
    if (is_method_ || bound.is_method_) return is_same_self(value_, bound.value_);
    return object_value_bind_leading::has_same_binding(other);
}

instance_ptr<object_value_callable> object_value_bind_arg::clone() const {
    return {unchecked, make_object<object_value_bind_arg>(callable(), value_, is_method_)};
}

instance_ptr<object_value_callable> object_value_bind_args::clone() const {
    return {unchecked, make_object<object_value_bind_args>(callable(), values())};
}

named_parameters named_parameters_of(I_Callable_Generic const& callable) {
    auto const* bound = dynamic_cast<object_value_bind_leading const*>(callable.object_if<object_value_callable>());
    if (bound) return bound->remaining_parameters();
    Signature const signature = callable.signature();
    return {signature.parameter_vector(), signature.default_vector()};
}

I_Callable_Generic bind_leading_arguments(I_Callable_Generic const& callable, argument_span values) {
    if (values.size() == 1) return {unchecked, make_object<object_value_bind_arg>(callable, values.front())};
    return {unchecked, make_object<object_value_bind_args>(callable, values)};
}

}  // namespace quor::internal
