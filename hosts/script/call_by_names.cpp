#include "hosts/script/call_by_names.h"

#include <algorithm>

#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/error/Error.h"

namespace kestrimor::script {
namespace {

bool has_parameters(I_Callable_Generic const& callable, size_t position_count, HashMap<String, Any> const& named) {
    std::vector<Parameter> const parameters = internal::named_parameters_of(callable).parameters;
    if (parameters.size() < position_count) return false;
    auto const free = std::span(parameters).subspan(position_count);
    return std::ranges::all_of(named.copyPairs(), [&](auto const& entry) {
        return std::ranges::any_of(free, [&](Parameter const& it) { return it.name() == String::cast(entry.first); });
    });
}

internal::value_vector overloads_of(I_Callable_Generic const& callable) {
    auto const multimethod = Multimethod_Generic::cast(callable);
    return multimethod ? multimethod.object<internal::object_value_multimethod>().functions()
                       : internal::value_vector{callable};
}

}  // namespace

std::optional<Any> call_by_names(I_Callable_Generic const& callable, std::span<Any const> positional,
                                 HashMap<String, Any> const& named) {
    std::optional<Any> result;
    for (Any const& item : overloads_of(callable)) {
        auto const overload = internal::as_handle<I_Callable_Generic>(item);
        if (!has_parameters(overload, positional.size(), named)) continue;
        result = overload.bindNamedArgumentsFrom(named).unwrap().callWith(positional);
        if (!BadArgument::cast(*result)) break;
    }
    return result;
}

}  // namespace kestrimor::script
