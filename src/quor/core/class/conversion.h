#pragma once

#include <optional>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// What the value's own `__tryConvertTo__` gives, if that is of the class.
std::optional<Any> try_convert_to(Any const& value, Class_Generic const& cls);

/// What a script may give as the argument of a generic: a class, a Type or a predicate. Empty for anything else.
Type as_type_argument(Any const& value);

}  // namespace quor::internal
