#pragma once

// SQL text, read token by token as SQLite reads it.

#include <string>
#include <string_view>

namespace kestrimor::engine {

/// Whether a keyword, name or number may hold the character.
bool IsWordPart(char c);

/// The length of the token that `text` starts with.
std::size_t TokenLength(std::string_view text);
/// Takes the first token off the text, with the blanks and comments before it. Empty when there is none.
std::string_view TakeToken(std::string_view& text);

/// The length of a script's first command with its semicolon; `npos` when the text ends before it.
std::size_t CommandLength(std::string_view script);
bool HoldsSeveralCommands(std::string_view script);

/// Stands before the name in a command that does nothing where the object exists.
constexpr std::string_view kUnlessExisting = "IF NOT EXISTS ";
/// A command as a dump holds it, for the objects of "main" or "temp". Without that, a temporary table hides a stored
/// one.
std::string InSchema(std::string_view schema, std::string_view command);

}  // namespace kestrimor::engine
