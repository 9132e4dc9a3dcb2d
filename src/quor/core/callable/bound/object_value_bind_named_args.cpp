#include "quor/core/callable/bound/object_value_bind_named_args.h"

#include <algorithm>

#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

Any const* object_value_bind_named_args::value_for(Parameter const& parameter) const {
    auto const entry = values_.find(parameter.name());
    return entry == values_.end() ? nullptr : &entry->second;
}

Signature object_value_bind_named_args::remaining_signature() const {
    Signature const signature = ask(&I_Callable_Generic::signature);
    std::vector<Parameter> const parameters = signature.parameter_vector();
    std::vector<Any> const defaults = signature.default_vector();

    std::vector<Parameter> unbound;
    std::vector<Any> unbound_defaults;
    for (size_t i = 0; i < parameters.size(); ++i) {
        if (value_for(parameters[i])) continue;
        unbound.push_back(parameters[i]);
        if (Any const* value = default_for(i, parameters.size(), defaults)) unbound_defaults.push_back(*value);
    }
    return Signature(signature.resultType(), unbound, unbound_defaults);
}

bool object_value_bind_named_args::has_same_binding(object_value_bound const& other) const {
    named_values const& others = static_cast<object_value_bind_named_args const&>(other).values_;
    return values_.size() == others.size() && std::ranges::all_of(others, [this](auto const& entry) {
               auto const own = values_.find(entry.first);
               return own != values_.end() && compare_objects_value(own->second, entry.second) == 0;
           });
}

Any object_value_bind_named_args::forward(argument_span arguments) const {
    named_parameters const called = named_parameters_of(callable());
    auto unused = arguments.begin();
    auto const arranged = arrange_arguments(called, [&](size_t i) -> Any const* {
        Any const* const bound = value_for(called.parameters[i]);
        return bound || unused == arguments.end() ? bound : &*unused++;
    });
    if (arranged.has_gap()) return error_arguments_count(arguments.size());

    // The wrapped callable fills the parameters after the last given one by itself.
    value_vector all(arranged.given());
    for (; unused != arguments.end(); ++unused) all.push_back(*unused);
    return callable().callWith(argument_span(all));
}

instance_ptr<object_value_callable> object_value_bind_named_args::clone() const {
    return {unchecked, make_object<object_value_bind_named_args>(callable(), values_)};
}

}  // namespace quor::internal
