#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace quor::internal {

/// Writes two upper-case digits for each byte.
void encode_hex(std::string_view bytes, char* out) noexcept;

struct hex_decoding {
    std::string bytes;                      ///< Complete only without either of the faults below.
    std::optional<char> invalid_character;  ///< The first that is neither a digit nor white space.
    bool unterminated = false;              ///< The number of digits is odd.
};

/// Takes digits of either case and skips ASCII white space, even inside a byte.
hex_decoding decode_hex(std::string_view text);

}  // namespace quor::internal
