#pragma once

// SQL text, read token by token as SQLite reads it.

#include <string_view>

namespace kestrimor::engine {

/// Whether a keyword, name or number may hold the character.
bool IsWordPart(char c);

/// The length of the blank or comment that `text` starts with; 0 for a token.
std::size_t GapLength(std::string_view text);
/// Whether the text holds nothing but blanks and comments.
bool IsGap(std::string_view text);
/// The length of the token that `text` starts with.
std::size_t TokenLength(std::string_view text);

/// The length of a script's first command with its semicolon; `npos` when the text ends before it.
std::size_t CommandLength(std::string_view script);

}  // namespace kestrimor::engine
