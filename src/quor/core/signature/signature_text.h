#pragma once

#include <cstdint>
#include <string_view>

namespace quor::internal {

/// The number of parameters between the parentheses of a signature text, without reading their types; -1 for a text
/// that has no parentheses.
int32_t count_parameters_in_text(std::u16string_view text);

}  // namespace quor::internal
