#pragma once

#include <string_view>

namespace quor::internal {

/// Orders UTF-16 texts by code point, as their UTF-8 bytes would order: -1, 0 or 1.
int compare_by_code_point(std::u16string_view left, std::u16string_view right) noexcept;

/// Orders UTF-8 texts ignoring case: -1, 0 or 1. Texts that differ only in a number at their very end order by its
/// value, so that "file9" comes before "file10".
int compare_naturally(std::string_view left, std::string_view right) noexcept;

/// Whether the whole text matches the pattern, in which '?' stands for one code unit and '*' for any run of them.
bool matches_wildcard(std::u16string_view text, std::u16string_view pattern) noexcept;

}  // namespace quor::internal
