#pragma once

#include <string_view>

namespace quor::internal {

/// U+FFFD in UTF-8. A reader puts it in place of an escape that names no character, such as a lone surrogate: one
/// invalid sequence would make the whole String unreadable.
inline constexpr std::string_view kReplacementCharacter = "\xEF\xBF\xBD";

}  // namespace quor::internal
