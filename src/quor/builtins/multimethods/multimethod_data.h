#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

/// What a multimethod has worked out about its overloads. It never changes, so calls use it without a lock.
///
/// A record describes the latest overloads and leaves the others to an earlier record, but takes over those of a record
/// that describes no more than itself. So a call searches few records, and a multimethod that keeps growing between
/// calls does not fill the memory with them.
class multimethod_data {
public:
    /// `earlier` describes the first of these functions and outlives this record, or is null.
    /// Throws the Error of an overload whose signature cannot be read.
    multimethod_data(argument_span functions, multimethod_data const* earlier);

    size_t function_count() const noexcept { return function_count_; }
    bool has_variadic() const noexcept { return has_variadic_; }

    /// The most parameters that an overload has, and how many of them the shortest overload lacks.
    size_t parameter_count() const noexcept { return longest_; }
    size_t optional_count() const noexcept { return longest_ - std::min(shortest_, longest_); }

    /// The union of the overloads' types at the position, with None if one of them lacks it.
    Type parameter_type(size_t position) const;

    /// The overloads' distinct names at the position, joined by "_".
    String parameter_name(size_t position) const;

    /// The default that all overloads with such a parameter share; nothing if they don't.
    std::optional<Any> parameter_default(size_t position) const;

    /// Whether a call with an instance in front goes to the same overload as a call of the overloads bound to it: each
    /// has a parameter for it, and no type of another parameter depends on its class.
    bool suits_bound_calls() const noexcept { return shortest_ > 0 && !is_generic_; }

    /// The only overload that takes so many arguments; null when none or several do.
    I_Callable_Generic const* lone_candidate(size_t argument_count) const noexcept;

    /// The result of the overload that takes arguments of these types; nothing when none does. The first `bound_count`
    /// arguments come from a binding, and their types are not tested.
    std::optional<Any> dispatch(argument_span arguments, size_t bound_count) const;

private:
    /// An overload, as a candidate for one number of arguments.
    struct multimethod_func {
        bool accepts(argument_span arguments, size_t bound_count) const;

        I_Callable_Generic func;
        std::vector<I_Callable_Generic> predicates;  // One for each argument; an empty one accepts anything.
    };

    struct position {
        std::vector<Any> types;
        std::vector<String> names;
        std::vector<std::optional<Any>> defaults;  // One for each type; nothing where a call must give the argument.
    };

    size_t earlier_count() const noexcept { return earlier_ ? earlier_->function_count_ : 0; }
    void add(I_Callable_Generic const& function);
    position position_at(size_t index) const;

    // The two rounds of a dispatch: by the arguments' own types, and by conversion.
    I_Callable_Generic const* first_accepting(argument_span arguments, size_t bound_count) const;
    std::optional<Any> first_converting(argument_span arguments) const;

    multimethod_data const* earlier_;
    size_t const function_count_;

    // Of all overloads.
    size_t shortest_ = SIZE_MAX;
    size_t longest_ = 0;
    bool has_variadic_ = false;
    bool is_generic_ = false;

    // Of those that `earlier_` does not describe.
    std::vector<position> positions_;
    std::vector<std::vector<multimethod_func>> groups_;  // By number of arguments.
};

}  // namespace quor::internal
