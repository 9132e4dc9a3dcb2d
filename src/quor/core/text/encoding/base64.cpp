/*
 * Translates between bytes and Base64 digits, three bytes to four digits. The encoder picks one
 * alphabet and writes to a buffer whose size `base64_length` gives. The decoder looks up every
 * character in one table built at compile time from both alphabets, emits bytes as digits arrive,
 * and judges the length and the padding at the end.
 */
#include "quor/core/text/encoding/base64.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace quor::internal {
namespace {

constexpr std::string_view kStandardAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::string_view kUrlSafeAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

// These start at 64, just past the largest digit value, so one byte can hold either a digit or a
// class.
enum : uint8_t { kBlank = 64, kPadding, kInvalid };

/// For each character: its six bits, or one of the three values above.
constexpr auto kMeanings = [] {
    std::array<uint8_t, 256> table;
    table.fill(kInvalid);
    for (uint8_t digit = 0; digit < 64; ++digit)
        for (char const character : {kStandardAlphabet[digit], kUrlSafeAlphabet[digit]})
            table[static_cast<uint8_t>(character)] = digit;
    for (char const character : std::string_view(" \t\n\f\r")) table[static_cast<uint8_t>(character)] = kBlank;
    table['='] = kPadding;
    return table;
}();

}  // namespace

size_t base64_length(size_t byte_count, base64_variant variant) noexcept {
    size_t const rest = byte_count % 3;
    // Without padding, one leftover byte takes two digits and two take three: 4 bytes give 6
    // characters, or 8 with padding.
    return byte_count / 3 * 4 + (rest == 0 ? 0 : variant.padded ? 4 : rest + 1);
}

void encode_base64(std::string_view bytes, base64_variant variant, char* out) noexcept {
    std::string_view const alphabet = variant.url_safe ? kUrlSafeAlphabet : kStandardAlphabet;
    while (!bytes.empty()) {
        size_t const taken = std::min<size_t>(bytes.size(), 3);
        uint32_t group = 0;
        for (size_t i = 0; i < taken; ++i) group |= uint32_t{static_cast<uint8_t>(bytes[i])} << (16 - 8 * i);
        // `taken` bytes need `taken + 1` digits, and the bits that no byte filled are zero. The
        // single byte 0x4D gives the digits 19 and 16, hence "TQ==" with padding.
        for (size_t i = 0; i <= taken; ++i) *out++ = alphabet[group >> (18 - 6 * i) & 0x3F];
        if (variant.padded) out = std::fill_n(out, 3 - taken, '=');
        bytes.remove_prefix(taken);
    }
}

std::optional<std::string> decode_base64(std::string_view text) {
    std::string bytes;
    // Enough for unpadded text too, where up to three digits after the last full group add at most
    // two bytes.
    bytes.reserve(text.size() / 4 * 3 + 2);
    size_t digits = 0;
    size_t pads = 0;
    uint32_t bits = 0;
    for (char const character : text) {
        uint8_t const meaning = kMeanings[static_cast<uint8_t>(character)];
        if (meaning == kBlank) continue;
        if (meaning == kPadding) {
            ++pads;
            continue;
        }
        // Once a pad has been seen, only blanks and further pads may follow.
        if (meaning == kInvalid || pads > 0) return std::nullopt;
        // Older bits fall off the top of the 32-bit value; no byte needs more than the last
        // twelve.
        bits = bits << 6 | meaning;
        // Every digit of a group of four but the first completes a byte.
        if (size_t const place = digits++ % 4; place > 0) bytes += static_cast<char>(bits >> (6 - 2 * place));
    }
    size_t const missing_digits = (4 - digits % 4) % 4;
    // Three missing digits mean a lone last digit, whose six bits cannot make a byte. Pads must
    // fill the group exactly, so "TQ=" fails while "TQ" and "TQ==" pass.
    if (missing_digits == 3 || (pads > 0 && pads != missing_digits)) return std::nullopt;
    return bytes;
}

}  // namespace quor::internal
