#include "hosts/script/call_by_names.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/bound/object_value_bind_args.h"
#include "quor/core/error/Error.h"

namespace kestrimor::script {
namespace {

auto find_value(Pairs const& named, Parameter const& parameter) {
    String const name = parameter.name();
    return std::ranges::find_if(named, [&](auto const& entry) { return String::cast(entry.first) == name; });
}

struct Candidate {
    Any call() const { return overload.callWith(arguments); }

    I_Callable_Generic overload;
    internal::value_vector arguments;  // For its first parameters.
};

bool takes_as_many(Signature const& signature, size_t count) {
    return std::cmp_less_equal(signature.requiredParameterCount(), count) &&
           std::cmp_less_equal(count, signature.parameterCount());
}

bool takes_types(Signature const& signature, std::span<Any const> arguments) {
    return std::equal(
        arguments.begin(), arguments.end(), signature.parameter_type_vector().begin(),
        [](Any const& argument, Type const& type) { return type.isTypeVariable() || type.matches(argument); });
}

/// Chooses as a call by position does: the first that takes the arguments as they are, or else converts them.
Any call_fitting(I_Callable_Generic const& callable, std::vector<Candidate> const& candidates) {
    if (candidates.size() == 1) return candidates.front().call();
    std::vector<Candidate const*> converting;
    for (Candidate const& candidate : candidates) {
        Signature const signature = candidate.overload.signature();
        if (!takes_as_many(signature, candidate.arguments.size())) continue;
        if (takes_types(signature, candidate.arguments)) return candidate.call();
        converting.push_back(&candidate);
    }
    if (converting.empty()) return BadArgument("{} has no overload for these arguments"_string.arg(callable));
    Any result;
    for (Candidate const* const candidate : converting)
        if (result = candidate->call(); !BadArgument::cast(result)) break;
    return result;
}

/// Nothing if none of the callable's overloads has parameters of these names.
std::optional<Any> call_one_of(internal::value_vector const& overloads, I_Callable_Generic const& callable,
                               std::span<Any const> positional, Pairs const& named) {
    std::vector<Candidate> candidates;
    std::optional<Any> refusal;
    for (Any const& function : overloads) {
        auto const overload = internal::as_handle<I_Callable_Generic>(function);
        auto const called = internal::named_parameters_of(overload);
        size_t const count = called.parameters.size();
        // What a misspelt name gives would take the default, which may stand for all there is.
        size_t const first = count > 0 && called.parameters.front().name() == "self";
        if (first < std::min(count, positional.size()) && positional[first].is(internal::object_kind::undefined) &&
            internal::default_for(first, count, called.defaults) && overload.resultType() == None::getType())
            return BadArgument("{}The first argument is undefined."_string.arg(invokable_name_prefix(overload)));
        size_t found = 0;
        auto const arranged = internal::arrange_arguments(called, [&](size_t i) -> Any const* {
            if (i < positional.size()) {
                bool const is_left_out = positional[i].is(internal::object_kind::undefined);
                Any const* const value = is_left_out ? internal::default_for(i, count, called.defaults) : nullptr;
                return value ? value : &positional[i];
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

}  // namespace

std::optional<Any> call_by_names(I_Callable_Generic const& callable, std::span<Any const> positional,
                                 Pairs const& named) {
    if (auto const multimethod = Multimethod_Generic::cast(callable)) {
        auto const overloads = multimethod.object<internal::object_value_multimethod>().functions();
        if (auto result = call_one_of(overloads, callable, positional, named)) return result;
    }
    // The signature of a multimethod, which its class shows, joins the names of its overloads.
    return call_one_of({callable}, callable, positional, named);
}

String refusal_of_names(I_Callable_Generic const& callable) {
    return "{} has no other parameters of these names"_string.arg(callable);
}

}  // namespace kestrimor::script
