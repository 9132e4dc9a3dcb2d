#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "quor/core/text/algorithm/sequence.h"

/// What needs to know where characters begin and what they are: white space and letter case.
namespace quor::internal {

/// The number of units in the first character of a text that is not empty: a lead byte with the continuation bytes
/// after it, or a surrogate pair.
size_t first_character_length(std::string_view text) noexcept;
size_t first_character_length(std::u16string_view text) noexcept;

/// Whether the unit has the Unicode property White_Space.
bool utf16_is_space(char16_t unit) noexcept;

/// The byte length of the white-space character with which the text begins, or 0.
size_t utf8_space_len(std::string_view text) noexcept;

enum class trim_ends { left, right, both };

/// What is left of the text without the white space at the given ends.
sequence::stretch trimmed_stretch(std::string_view text, trim_ends ends) noexcept;
sequence::stretch trimmed_stretch(std::u16string_view text, trim_ends ends) noexcept;

/// Map UTF-8 text code point by code point. The result ends where the text stops being valid.
std::string to_upper(std::string_view text);
std::string to_lower(std::string_view text);

/// Orders UTF-8 texts by their lower-case code points: -1, 0 or 1. The side that first fails to decode is the smaller.
int compare_ignoring_case(std::string_view left, std::string_view right) noexcept;

}  // namespace quor::internal
