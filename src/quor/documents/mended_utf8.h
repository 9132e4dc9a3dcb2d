#pragma once

#include <string>
#include <string_view>

namespace quor::internal {

/// U+FFFD in UTF-8. A reader puts it in place of what is no character, such as the escape of a lone surrogate: one
/// invalid sequence would make the whole String unreadable.
inline constexpr std::string_view kReplacementCharacter = "\xEF\xBF\xBD";

/// The text with U+FFFD in place of each invalid sequence.
std::string mended_utf8(std::string_view text);

}  // namespace quor::internal
