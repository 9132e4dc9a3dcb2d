/*
 * Turns bytes into hexadecimal text and back. Both writers collect narrow text through
 * `AppendPairs`, which leaves a space after the last pair; that space is dropped unless the
 * character column follows, and `WidenBytes` then makes the string. Both readers share one
 * template, which differs only in the unit of the text.
 */
#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"

#include <algorithm>
#include <cctype>
#include <memory>
#include <span>
#include <string>

#include "QMX/publ/Util_classes/Encodings/WidenBytes.h"

namespace qmx {
namespace {

using Bytes = std::span<unsigned char const>;

constexpr size_t kBytesPerLine = 16;
constexpr size_t kPairWidth = 3;

/// Each pair is followed by a space.
void AppendPairs(Bytes bytes, std::string& text) {
    for (unsigned char const byte : bytes) text.append(sHex[byte], 2) += ' ';
}

void AppendCharacterColumn(Bytes line, std::string& text) {
    // A short last line is padded so that its column lines up: 10 bytes lack 6 pairs, so 18 spaces
    // come before the tab.
    text.append((kBytesPerLine - line.size()) * kPairWidth, ' ') += '\t';
    for (unsigned char const byte : line) text += std::isprint(byte) ? static_cast<char>(byte) : '.';
}

template <class Char>
unsigned char* ReadPairs(Char const* text, uint32_t& length) {
    if (!text) return nullptr;
    auto bytes = std::make_unique<unsigned char[]>(length / 2);
    uint32_t digits = 0;
    int high = 0;
    for (Char const character : std::span(text, length)) {
        std::optional<int> const digit = HexDigitValue(character);
        if (!digit) continue;
        // The second digit of a pair completes a byte. "0A F" has length 4 and gets room for 2
        // bytes; 0 and A store 0x0A, F stays in `high`, and `length` becomes 1.
        if (digits % 2 == 1) bytes[digits / 2] = high << 4 | *digit;
        high = *digit;
        ++digits;
    }
    length = digits / 2;
    // A text without digits gives a result of length 0 that is not null, so it too has to be
    // freed.
    return bytes.release();
}

}  // namespace

String DataToHexString(unsigned char const* data, uint32_t length, bool withChars, uint32_t indent) {
    size_t const tabs = indent == 0 ? 0 : size_t{indent} + 1;
    std::string text;
    for (Bytes rest(data, data ? length : 0); !rest.empty();) {
        Bytes const line = rest.first(std::min(rest.size(), kBytesPerLine));
        rest = rest.subspan(line.size());

        text.append(tabs, '\t');
        AppendPairs(line, text);
        if (withChars) {
            AppendCharacterColumn(line, text);
        } else {
            text.pop_back();
        }
        text += '\n';
    }
    return internal::WidenBytes(text);
}

String DataToHexString_Simple(unsigned char const* data, uint32_t length) {
    // `pop_back` below needs a character to remove, so empty input leaves here.
    if (!data || length == 0) return String();
    std::string text;
    AppendPairs(Bytes(data, length), text);
    text.pop_back();
    return internal::WidenBytes(text);
}

unsigned char* DataFromHexString(UChar const* text, uint32_t& length) { return ReadPairs(text, length); }

unsigned char* DataFromHexString(char const* text, uint32_t& length) { return ReadPairs(text, length); }

}  // namespace qmx
