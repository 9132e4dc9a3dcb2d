/*
 * Writes bytes as pairs of hexadecimal digits and reads them back. The decoder keeps the high
 * digit until its partner arrives, and reports faults in its result beside the bytes decoded up to
 * then.
 */
#include "quor/core/text/encoding/hex.h"

#include <cstdint>

namespace quor::internal {
namespace {

std::optional<int> digit_value(char character) {
    if (character >= '0' && character <= '9') return character - '0';
    if (character >= 'A' && character <= 'F') return character - 'A' + 10;
    if (character >= 'a' && character <= 'f') return character - 'a' + 10;
    return std::nullopt;
}

}  // namespace

// `out` must have room for twice as many characters as there are bytes.
void encode_hex(std::string_view bytes, char* out) noexcept {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    for (char const byte : bytes) {
        *out++ = kDigits[static_cast<uint8_t>(byte) >> 4];
        *out++ = kDigits[byte & 0x0F];
    }
}

hex_decoding decode_hex(std::string_view text) {
    hex_decoding result;
    result.bytes.reserve(text.size() / 2);
    int high_digit = 0;
    for (char const character : text) {
        if (character == ' ' || (character >= '\t' && character <= '\r')) continue;
        auto const digit = digit_value(character);
        if (!digit) {
            result.invalid_character = character;
            break;
        }
        // During the loop `unterminated` means that a high digit is waiting. "4 1" gives the byte
        // 0x41; "414" gives the same byte and leaves the flag set.
        if (result.unterminated) result.bytes += static_cast<char>(high_digit << 4 | *digit);
        high_digit = *digit;
        result.unterminated = !result.unterminated;
    }
    return result;
}

}  // namespace quor::internal
