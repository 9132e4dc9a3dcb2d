#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

/// What a multimethod has worked out about its overloads. It never changes, so calls use it without a lock.
class multimethod_data {
public:
    /// Throws the Error of an overload whose signature cannot be read.
    explicit multimethod_data(argument_span functions);

    size_t function_count() const noexcept { return function_count_; }
    bool has_variadic() const noexcept { return has_variadic_; }

    /// The most parameters that an overload has, and how many of them the shortest overload lacks.
    size_t parameter_count() const noexcept { return positions_.size(); }
    size_t optional_count() const noexcept { return optional_count_; }

    /// The union of the overloads' types at the position, with None if one of them lacks it.
    Type parameter_type(size_t position) const;

    /// The overloads' distinct names at the position, joined by "_".
    String parameter_name(size_t position) const;

    /// The only overload that takes so many arguments; null when none or several do.
    I_Callable_Generic const* lone_candidate(size_t argument_count) const noexcept;

    /// The result of the overload that takes arguments of these types; nothing when none does.
    std::optional<Any> dispatch(argument_span arguments) const;

private:
    /// An overload, as a candidate for one number of arguments.
    struct multimethod_func {
        bool accepts(argument_span arguments) const;

        I_Callable_Generic func;
        std::vector<I_Callable_Generic> predicates;  // One for each argument; an empty one accepts anything.
    };

    struct position {
        std::vector<Any> types;
        std::vector<String> names;
    };

    /// Returns the number of the function's parameters.
    size_t add(I_Callable_Generic const& function);

    size_t const function_count_;
    size_t optional_count_ = 0;
    bool has_variadic_ = false;
    std::vector<position> positions_;
    std::vector<std::vector<multimethod_func>> groups_;  // By number of arguments.
};

}  // namespace quor::internal
