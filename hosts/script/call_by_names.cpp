#include "hosts/script/call_by_names.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/type/coerce.h"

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

/// An overload with the arguments for its first parameters.
struct Candidate {
    I_Callable_Generic overload;
    internal::value_vector arguments;
};

/// Whether the overload takes the arguments. Those that it takes only once converted stay so.
bool is_fitting(Candidate& candidate, bool may_convert) {
    auto& [overload, arguments] = candidate;
    Signature const signature = overload.signature();
    std::vector<Type> const types = signature.parameter_type_vector();
    if (std::cmp_less(arguments.size(), signature.requiredParameterCount())) return false;
    if (arguments.size() > types.size()) return false;
    for (size_t i = 0; i < arguments.size(); ++i) {
        Type const type = internal::variadic_element_type(types[i]).unwrapOr(types[i]);
        if (type.isTypeVariable() || type.matches(arguments[i])) continue;
        if (!may_convert) return false;
        Any converted = internal::unless_out_of_memory(coerce(arguments[i], type));
        if (internal::is_error_result(converted)) return false;
        arguments[i] = std::move(converted);
    }
    return true;
}

/// Calls one of them and no other, whatever its result is.
Any call_fitting(I_Callable_Generic const& callable, std::vector<Candidate>& candidates) {
    if (candidates.size() == 1) return candidates.front().overload.callWith(candidates.front().arguments);
    for (bool const may_convert : {false, true})
        for (Candidate& candidate : candidates)
            if (is_fitting(candidate, may_convert)) return candidate.overload.callWith(candidate.arguments);
    return BadArgument("{} has no overload for these arguments"_string.arg(callable));
}

}  // namespace

std::optional<Any> call_by_names(I_Callable_Generic const& callable, std::span<Any const> positional,
                                 Pairs const& named) {
    std::vector<Candidate> candidates;
    std::optional<Any> refusal;
    for (Any const& function : overloads_of(callable)) {
        auto const overload = internal::as_handle<I_Callable_Generic>(function);
        auto const called = internal::named_parameters_of(overload);
        size_t const count = called.parameters.size();
        size_t found = 0;
        auto const arranged = internal::arrange_arguments(called, [&](size_t i) -> Any const* {
            if (i < positional.size()) {
                bool const is_left_out = positional[i].is(internal::object_kind::undefined);
                return is_left_out && internal::default_for(i, count, called.defaults) ? nullptr : &positional[i];
            }
            if (found == named.size()) return nullptr;
            auto const given = find_value(named, called.parameters[i]);
            if (given == named.end()) return nullptr;
            ++found;
            return &given->second;
        });
        if (found < named.size()) continue;
        if (arranged.has_gap()) {
            String const missing = called.parameters[arranged.known_count].name();
            refusal =
                BadArgument("{}Unable to get value for: {}."_string.arg(invokable_name_prefix(overload), missing));
            continue;
        }
        internal::value_vector arguments(arranged.given());
        for (size_t i = count; i < positional.size(); ++i) arguments.push_back(positional[i]);
        candidates.push_back({overload, std::move(arguments)});
    }
    return candidates.empty() && !named.empty() ? refusal : call_fitting(callable, candidates);
}

String refusal_of_names(I_Callable_Generic const& callable) {
    return "{} has no other parameters of these names"_string.arg(callable);
}

}  // namespace kestrimor::script
