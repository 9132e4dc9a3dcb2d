#pragma once

#include <span>

#include "quor/core/handle/Any.h"

namespace quor {

class string_builder;

/// The description of any value: strings are quoted and containers name their class.
String display(Any const& value);

namespace internal {

/// Appends the text of a value: with `repr` as `display` gives it, else without quotes and class names.
/// A container inside itself, or too deep, is written as "...".
void format_arg(string_builder& out, Any const& value, bool repr);

/// The plain texts of the values, with nothing between them.
String format_args(std::span<Any const> values);

}  // namespace internal
}  // namespace quor
