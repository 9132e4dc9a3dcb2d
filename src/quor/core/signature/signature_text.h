#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "quor/core/text/String.h"

namespace quor::internal {

/// The number of parameters between the parentheses of a signature text, without reading their types; -1 for a text
/// that has no parentheses.
int32_t count_parameters_in_text(std::u16string_view text);

/// The defaults that a signature text gives, likewise.
std::vector<Any> defaults_in_text(String const& text);

}  // namespace quor::internal
