#pragma once

#include <optional>

namespace quor::internal {

/// A character that a JSON string writes as a backslash and one letter.
struct json_escape {
    char character;
    char letter;
};

inline constexpr json_escape kJsonEscapes[] = {{'"', '"'},  {'\\', '\\'}, {'/', '/'},  {'\b', 'b'},
                                               {'\f', 'f'}, {'\n', 'n'},  {'\r', 'r'}, {'\t', 't'}};

/// Whether the code unit cannot stand for itself in a string.
constexpr bool needs_json_escape(char16_t unit) noexcept { return unit < ' ' || unit == '"' || unit == '\\'; }

constexpr std::optional<char> json_escape_letter(char16_t unit) noexcept {
    for (auto const& [character, letter] : kJsonEscapes)
        if (character == unit) return letter;
    return std::nullopt;
}

constexpr std::optional<char> json_unescaped(char escape_letter) noexcept {
    for (auto const& [character, letter] : kJsonEscapes)
        if (letter == escape_letter) return character;
    return std::nullopt;
}

}  // namespace quor::internal
