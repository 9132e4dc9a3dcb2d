#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The two upper-case digits of each byte, zero-terminated: "00" to "FF".
inline constexpr auto sHex = [] {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::array<char[3], 256> table{};
    for (size_t byte = 0; byte < table.size(); ++byte) {
        table[byte][0] = kDigits[byte / 16];
        table[byte][1] = kDigits[byte % 16];
    }
    return table;
}();

/// The value of a digit in either letter case; nothing for any other character.
constexpr std::optional<int> HexDigitValue(int character) {
    if (character >= '0' && character <= '9') return character - '0';
    if (character >= 'A' && character <= 'F') return character - 'A' + 10;
    if (character >= 'a' && character <= 'f') return character - 'a' + 10;
    return std::nullopt;
}

/// A dump of 16 bytes a line, each line ended by a line feed. `withChars` adds a column of the printable characters.
/// An `indent` other than 0 starts each line with one tab more than it says.
String DataToHexString(unsigned char const* data, uint32_t length, bool withChars, uint32_t indent);

/// The bytes as pairs of digits with a space between them: "0A FF".
String DataToHexString_Simple(unsigned char const* data, uint32_t length);

/// The bytes that the hexadecimal digits of `text` spell, in either letter case. Other characters and an odd last
/// digit are ignored. `length` is that of the text on entry and that of the result on return.
/// The caller frees the result with `delete[]`; it is null for a null text.
[[nodiscard]] unsigned char* DataFromHexString(UChar const* text, uint32_t& length);
[[nodiscard]] unsigned char* DataFromHexString(char const* text, uint32_t& length);

}  // namespace qmx
