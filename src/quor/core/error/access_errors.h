#pragma once

#include <stdexcept>

#include "quor/core/handle/fwd.h"

namespace quor::internal {

/// Thrown when an option that holds None is unwrapped. The text ends in the call stack.
class bad_option_access : public std::logic_error {
public:
    explicit bad_option_access(Type const& type);
    bad_option_access(Type const& type, Any const& value);
};

/// The Error of a constructor that cannot make a `wanted` of its argument. Its text begins like that of
/// `bad_option_access`, and names the class and the argument in place of the call stack.
Error error_unusable_argument(Type const& wanted, String const& class_name, Any const& argument);

/// For native callers that find a result holding something other than what they ask for.
class bad_result_access : public std::logic_error {
public:
    explicit bad_result_access(char const* type_name);
};

}  // namespace quor::internal
