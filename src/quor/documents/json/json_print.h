#pragma once

#include <cstdint>

#include "quor/core/text/String.h"

namespace quor::internal {

/// Beside the `JsonFormat` bits: no number loses decimals. For a text that is stored in place of the value.
inline constexpr uint32_t kAllJsonDigits = 1 << 16;

/// The text of a JSON value, in the form that the `JsonFormat` bits ask for.
///
/// A number has at most six decimals and no exponent, unless `kAllJsonDigits` is given. A document stands for its
/// container; NaN, the infinities and whatever is no JSON value are written as null. Throws for a cycle and for too
/// deep a nesting. A string is cut after `limit` code units, and a container that reaches beyond them is not finished.
String json_print_value(Any const& value, uint32_t options, size_t limit = INT64_MAX);

}  // namespace quor::internal
