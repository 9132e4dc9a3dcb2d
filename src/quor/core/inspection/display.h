#pragma once

#include <span>

#include "quor/core/text/string_builder.h"

namespace quor {

/// The description of any value: strings are quoted and containers name their class.
String display(Any const& value);

namespace internal {

/// Appends the text of a value: with `repr` as `display` gives it, else without quotes and class names.
/// A container inside itself, or too deep, is written as "...". A text that reaches beyond `limit` is not finished, so
/// that a large value costs no more than a small one.
void format_arg(string_builder& out, Any const& value, bool repr, size_t limit = INT64_MAX);

/// The plain texts of the values, with nothing between them.
String format_args(std::span<Any const> values);

}  // namespace internal
}  // namespace quor
