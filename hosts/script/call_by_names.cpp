#include "hosts/script/call_by_names.h"

#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"

namespace kestrimor::script {
namespace {

bool has_parameters(I_Callable_Generic const& callable, size_t position_count, HashMap<String, Any> const& named) {
    std::vector<Parameter> const parameters = callable.signature().parameter_vector();
    if (parameters.size() < position_count) return false;
    auto const free = std::span(parameters).subspan(position_count);
    return std::ranges::all_of(named.copyPairs(), [&](auto const& entry) {
        return std::ranges::any_of(free, [&](Parameter const& it) { return it.name() == String::cast(entry.first); });
    });
}

std::vector<Any> overloads_of(I_Callable_Generic const& callable) {
    auto const multimethod = Multimethod_Generic::cast(callable);
    return multimethod ? multimethod.overloads().copyItems() : std::vector<Any>{callable};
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

String refusal_of_names(I_Callable_Generic const& callable) {
    return "{} has no other parameters of these names"_string.arg(callable);
}

}  // namespace kestrimor::script
