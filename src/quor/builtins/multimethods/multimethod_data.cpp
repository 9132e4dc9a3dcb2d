#include "quor/builtins/multimethods/multimethod_data.h"

#include <algorithm>

#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"

namespace quor::internal {

multimethod_data::multimethod_data(argument_span functions) : function_count_(functions.size()) {
    size_t shortest = SIZE_MAX;
    for (Any const& function : functions) shortest = std::min(shortest, add(as_handle<I_Callable_Generic>(function)));
    if (!functions.empty()) optional_count_ = parameter_count() - shortest;
}

size_t multimethod_data::add(I_Callable_Generic const& function) {
    has_variadic_ |= function.hasVariadicParameters();

    Signature const signature = function.signature();
    std::vector<Parameter> const parameters = signature.parameter_vector();
    positions_.resize(std::max(positions_.size(), parameters.size()));
    groups_.resize(positions_.size() + 1);

    std::vector<I_Callable_Generic> predicates;
    for (size_t i = 0; i < parameters.size(); ++i) {
        Type const type = parameters[i].type();
        positions_[i].types.push_back(type);
        predicates.push_back(as_handle<I_Callable_Generic>(type.isTypeVariable() ? Any() : Any(type.predicate())));

        String const given_name = parameters[i].name();
        String const name = given_name.isEmpty() ? "arg{}"_string.arg(i + 1) : given_name;
        std::vector<String>& names = positions_[i].names;
        if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
    }

    auto const required = static_cast<size_t>(std::max<int64_t>(0, signature.requiredParameterCount()));
    for (size_t count = required; count <= parameters.size(); ++count)
        groups_[count].push_back({function, {predicates.begin(), predicates.begin() + count}});
    return parameters.size();
}

Type multimethod_data::parameter_type(size_t position) const {
    std::vector<Any> types = positions_[position].types;
    if (types.size() < function_count_) types.push_back(None::getType());
    return types.size() == 1 ? as_handle<Type>(types.front()) : type_union_of_unsafe(types);
}

String multimethod_data::parameter_name(size_t position) const {
    String joined;
    for (String const& name : positions_[position].names)
        joined = joined.isEmpty() ? name : "{}_{}"_string.arg(joined, name);
    return joined;
}

bool multimethod_data::multimethod_func::accepts(argument_span arguments) const {
    for (size_t i = 0; i < predicates.size(); ++i)
        if (predicates[i] && !predicates[i].call(arguments.subspan(i, 1)).isTrue()) return false;
    return true;
}

I_Callable_Generic const* multimethod_data::lone_candidate(size_t argument_count) const noexcept {
    bool const is_lone = argument_count < groups_.size() && groups_[argument_count].size() == 1;
    return is_lone ? &groups_[argument_count].front().func : nullptr;
}

std::optional<Any> multimethod_data::dispatch(argument_span arguments) const {
    if (arguments.size() >= groups_.size()) return std::nullopt;
    std::vector<multimethod_func> const& candidates = groups_[arguments.size()];

    for (multimethod_func const& candidate : candidates)
        if (candidate.accepts(arguments)) return candidate.func.call(arguments);

    // No overload has the arguments' own types, but one may be able to convert them.
    for (multimethod_func const& candidate : candidates)
        if (Any result = candidate.func.call(arguments); !BadArgument::cast(result)) return result;
    return std::nullopt;
}

}  // namespace quor::internal
