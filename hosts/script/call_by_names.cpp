#include "hosts/script/call_by_names.h"

#include <algorithm>

#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/error/Error.h"

namespace kestrimor::script {
namespace {

internal::value_vector overloads_of(I_Callable_Generic const& callable) {
    auto const multimethod = Multimethod_Generic::cast(callable);
    return multimethod ? multimethod.object<internal::object_value_multimethod>().functions()
                       : internal::value_vector{callable};
}

auto find_value(Pairs const& named, Parameter const& parameter) {
    String const name = parameter.name();
    return std::ranges::find_if(named, [&](auto const& entry) { return String::cast(entry.first) == name; });
}

/// Nothing if one of the names is not that of a parameter after the positional ones.
std::optional<Any> call_overload(I_Callable_Generic const& overload, std::span<Any const> positional,
                                 Pairs const& named) {
    internal::named_parameters const called = internal::named_parameters_of(overload);
    size_t found = 0;
    auto const arranged = internal::arrange_arguments(called, [&](size_t i) -> Any const* {
        if (i < positional.size()) return &positional[i];
        if (found == named.size()) return nullptr;
        auto const given = find_value(named, called.parameters[i]);
        if (given == named.end()) return nullptr;
        ++found;
        return &given->second;
    });
    if (found < named.size()) return std::nullopt;
    if (!arranged.has_gap()) return overload.callWith(arranged.given());

    // This words the Error.
    auto const names = internal::as_handle<I_Map<String, Any>>(new_map(named));
    return overload.bindNamedArgumentsFrom(names).unwrap().callWith(positional);
}

}  // namespace

std::optional<Any> call_by_names(I_Callable_Generic const& callable, std::span<Any const> positional,
                                 Pairs const& named) {
    std::optional<Any> result;
    for (Any const& overload : overloads_of(callable)) {
        auto called = call_overload(internal::as_handle<I_Callable_Generic>(overload), positional, named);
        if (!called) continue;
        result = std::move(called);
        if (!BadArgument::cast(*result)) break;
    }
    return result;
}

Any call_with_gaps(I_Callable_Generic const& callable, std::span<Any const> arguments) {
    Any result;
    for (Any const& overload : overloads_of(callable)) {
        auto const called = internal::as_handle<I_Callable_Generic>(overload);
        auto const [parameters, defaults] = internal::named_parameters_of(called);
        internal::value_vector completed(arguments);
        for (size_t i = 0; i < std::min(arguments.size(), parameters.size()); ++i) {
            Any const* const value = internal::default_for(i, parameters.size(), defaults);
            if (value && arguments[i].is(internal::object_kind::undefined)) completed[i] = *value;
        }
        result = called.callWith(completed);
        if (!BadArgument::cast(result)) break;
    }
    return result;
}

String refusal_of_names(I_Callable_Generic const& callable) {
    return "{} has no other parameters of these names"_string.arg(callable);
}

}  // namespace kestrimor::script
