#include "quor/core/callable/bound/object_value_bound.h"

#include <algorithm>
#include <typeinfo>

#include "quor/core/class/definition/class_info.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor::internal {

std::vector<Type> object_value_bound::generate_signature(std::vector<String>* names) const {
    Signature const signature = remaining_signature();
    std::vector<Type> types{signature.resultType()};
    for (Parameter const& parameter : signature.parameter_vector()) {
        types.push_back(parameter.type());
        if (names) names->push_back(parameter.name());
    }
    return types;
}

int32_t object_value_bound::parameter_count() const {
    int32_t const count = ask(&I_Callable_Generic::parameterCount);
    return count < 0 ? -1 : count - static_cast<int32_t>(std::min<size_t>(count, bound_count()));
}

size_t object_value_bound::optional_parameter_count(size_t) const try {
    return remaining_signature().default_vector().size();
} catch (Error const&) {
    return 0;  // The declared signature does not resolve, which a call will report.
}

bool object_value_bound::has_variadic_parameters() const { return ask(&I_Callable_Generic::hasVariadicParameters); }

Type object_value_bound::result_type() const { return ask(&I_Callable_Generic::resultType); }

bool object_value_bound::is_same(object_value_callable const& other) const {
    if (this == &other) return true;
    if (typeid(other) != typeid(*this)) return false;

    auto const& bound = static_cast<object_value_bound const&>(other);
    return compare_objects_value(callable_, bound.callable_) == 0 && has_same_binding(bound);
}

Result<Any> object_value_bound::invoke(argument_span arguments) {
    return arguments.size() < kMaxArguments ? forward(arguments) : error_arguments_count(arguments.size());
}

String object_value_bound_arguments::name() const {
    String own = object_value_callable::name();
    return own.isEmpty() ? ask(name_of) : own;
}

Option<String> object_value_bound_arguments::doc() const {
    if (Option<String> own = object_value_callable::doc()) return own;
    String inherited = ask(doc_of);
    return inherited.isEmpty() ? Option<String>() : inherited;
}

Any object_value_bound_arguments::declaring_context() const {
    Any own = object_value_callable::declaring_context();
    return own ? own : ask(&I_Callable_Generic::declaringContext);
}

}  // namespace quor::internal
