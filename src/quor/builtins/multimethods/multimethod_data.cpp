#include "quor/builtins/multimethods/multimethod_data.h"

#include <algorithm>

#include "quor/builtins/objects/identity.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/type_part.h"

namespace quor::internal {
namespace {

void add_distinct(std::vector<String>& names, String const& name) {
    if (std::ranges::find(names, name) == names.end()) names.push_back(name);
}

}  // namespace

multimethod_data::multimethod_data(argument_span functions, multimethod_data const* earlier)
    : earlier_(earlier), function_count_(functions.size()) {
    while (earlier_ && earlier_->function_count_ - earlier_->earlier_count() <= function_count_ - earlier_count())
        earlier_ = earlier_->earlier_;
    if (earlier_) {
        shortest_ = earlier_->shortest_;
        longest_ = earlier_->longest_;
        has_variadic_ = earlier_->has_variadic_;
        is_generic_ = earlier_->is_generic_;
    }
    for (Any const& function : functions.subspan(earlier_count())) add(as_handle<I_Callable_Generic>(function));
}

void multimethod_data::add(I_Callable_Generic const& function) {
    has_variadic_ |= function.hasVariadicParameters();

    Signature const signature = function.signature();
    std::vector<Parameter> const parameters = signature.parameter_vector();
    std::vector<Any> const defaults = signature.default_vector();
    shortest_ = std::min(shortest_, parameters.size());
    longest_ = std::max(longest_, parameters.size());
    positions_.resize(std::max(positions_.size(), parameters.size()));
    groups_.resize(positions_.size() + 1);

    std::vector<I_Callable_Generic> predicates;
    for (size_t i = 0; i < parameters.size(); ++i) {
        Type const type = parameters[i].type();
        positions_[i].types.push_back(type);
        is_generic_ |= i > 0 && is_generic(type);
        predicates.push_back(as_handle<I_Callable_Generic>(type.isTypeVariable() ? Any() : Any(type.predicate())));

        String const given_name = parameters[i].name();
        add_distinct(positions_[i].names, given_name.isEmpty() ? "arg{}"_string.arg(i + 1) : given_name);
        Any const* const value = default_for(i, parameters.size(), defaults);
        positions_[i].defaults.push_back(value ? std::optional(*value) : std::nullopt);
    }

    auto const required = static_cast<size_t>(std::max<int64_t>(0, signature.requiredParameterCount()));
    for (size_t count = required; count <= parameters.size(); ++count)
        groups_[count].push_back({function, {predicates.begin(), predicates.begin() + count}});
}

multimethod_data::position multimethod_data::position_at(size_t index) const {
    position all = earlier_ ? earlier_->position_at(index) : position();
    if (index < positions_.size()) {
        position const& own = positions_[index];
        all.types.insert(all.types.end(), own.types.begin(), own.types.end());
        for (String const& name : own.names) add_distinct(all.names, name);
        all.defaults.insert(all.defaults.end(), own.defaults.begin(), own.defaults.end());
    }
    return all;
}

Type multimethod_data::parameter_type(size_t position) const {
    std::vector<Any> types = position_at(position).types;
    if (types.size() < function_count_) types.push_back(None::getType());
    return types.size() == 1 ? as_handle<Type>(types.front()) : type_union_of_unsafe(types);
}

String multimethod_data::parameter_name(size_t position) const {
    String joined;
    for (String const& name : position_at(position).names)
        joined = joined.isEmpty() ? name : "{}_{}"_string.arg(joined, name);
    return joined;
}

std::optional<Any> multimethod_data::parameter_default(size_t position) const {
    auto const defaults = position_at(position).defaults;
    bool const are_same =
        std::ranges::all_of(defaults, [&](auto const& it) { return it && is_same(*it, *defaults.front()); });
    return are_same && !defaults.empty() ? defaults.front() : std::nullopt;
}

bool multimethod_data::multimethod_func::accepts(argument_span arguments, size_t bound_count) const {
    for (size_t i = bound_count; i < predicates.size(); ++i)
        if (predicates[i] && !predicates[i].call(arguments.subspan(i, 1)).isTrue()) return false;
    return true;
}

I_Callable_Generic const* multimethod_data::lone_candidate(size_t argument_count) const noexcept {
    I_Callable_Generic const* lone = nullptr;
    for (auto const* record = this; record; record = record->earlier_) {
        if (argument_count >= record->groups_.size() || record->groups_[argument_count].empty()) continue;
        if (lone || record->groups_[argument_count].size() > 1) return nullptr;
        lone = &record->groups_[argument_count].front().func;
    }
    return lone;
}

I_Callable_Generic const* multimethod_data::first_accepting(argument_span arguments, size_t bound_count) const {
    if (I_Callable_Generic const* found = earlier_ ? earlier_->first_accepting(arguments, bound_count) : nullptr)
        return found;
    if (arguments.size() >= groups_.size()) return nullptr;
    for (multimethod_func const& candidate : groups_[arguments.size()])
        if (candidate.accepts(arguments, bound_count)) return &candidate.func;
    return nullptr;
}

std::optional<Any> multimethod_data::first_converting(argument_span arguments) const {
    if (std::optional<Any> result = earlier_ ? earlier_->first_converting(arguments) : std::nullopt) return result;
    if (arguments.size() >= groups_.size()) return std::nullopt;
    for (multimethod_func const& candidate : groups_[arguments.size()])
        if (Any result = candidate.func.call(arguments); !BadArgument::cast(result)) return result;
    return std::nullopt;
}

std::optional<Any> multimethod_data::dispatch(argument_span arguments, size_t bound_count) const {
    if (I_Callable_Generic const* accepting = first_accepting(arguments, bound_count))
        return accepting->call(arguments);
    return first_converting(arguments);
}

}  // namespace quor::internal
