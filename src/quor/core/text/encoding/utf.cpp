/*
 * Validates, measures, converts and mends text in the three Unicode encodings. Decoding and
 * encoding go through a single code point, so each encoding needs one `decode` and one `encode`
 * rather than a routine for every pair. Validation and conversion share `walk`, which passes
 * blocks of ASCII through whole and decodes the rest. Measuring adds up a share for each unit
 * without decoding, and its result is the room that conversion needs. The mending functions call
 * `decode` directly and put U+FFFD where it takes no units.
 */
#include "quor/core/text/encoding/utf.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <type_traits>

namespace quor::internal {
namespace {

constexpr char32_t kFirstSupplementary = 0x10000;
constexpr char32_t kLastCodePoint = 0x10FFFF;

template <class Unit>
constexpr bool is_ascii(Unit unit) {
    // `char` may be signed, and a byte from 0x80 on would then be negative and pass as ASCII.
    return static_cast<std::make_unsigned_t<Unit>>(unit) < 0x80;
}

constexpr bool is_surrogate(char32_t value) { return value >= 0xD800 && value <= 0xDFFF; }

/// A code point and the number of units that it took; none are taken from invalid text.
struct decoded {
    char32_t code_point = 0;
    size_t units = 0;
};

// `at` must be inside the text. The lead byte decides the length, and every later byte is read
// only after `left` shows that it exists.
inline decoded decode(unit_span<char> text, size_t at) {
    char32_t const lead = static_cast<uint8_t>(text[at]);
    if (lead < 0x80) return {lead, 1};

    // The six payload bits of a continuation byte; 0x40 or more for any other byte.
    auto const payload = [&](size_t offset) -> char32_t { return static_cast<uint8_t>(text[at + offset]) ^ 0x80; };
    size_t const left = text.size() - at;
    if (lead < 0xE0) {
        // Leads from 0x80 to 0xBF are continuation bytes, and 0xC0 and 0xC1 could only spell ASCII
        // in a longer form than needed.
        if (lead < 0xC2 || left < 2 || payload(1) >= 0x40) return {};
        return {(lead & 0x1F) << 6 | payload(1), 2};
    }
    if (lead < 0xF0) {
        // One comparison checks both bytes, because a bit from 0x40 up in either payload survives
        // the OR.
        if (left < 3 || (payload(1) | payload(2)) >= 0x40) return {};
        char32_t const value = (lead & 0x0F) << 12 | payload(1) << 6 | payload(2);
        // Below 0x800 a shorter form exists, and UTF-8 does not allow surrogates. E2 82 AC passes
        // as 0x2000 + 0x80 + 0x2C = U+20AC.
        if (value < 0x800 || is_surrogate(value)) return {};
        return {value, 3};
    }
    if (left < 4 || (payload(1) | payload(2) | payload(3)) >= 0x40) return {};
    // The mask keeps bit 3 of the lead, so that leads from 0xF8 on give at least 0x200000 and fail
    // the range check below.
    char32_t const value = (lead & 0x0F) << 18 | payload(1) << 12 | payload(2) << 6 | payload(3);
    if (value < kFirstSupplementary || value > kLastCodePoint) return {};
    return {value, 4};
}

inline decoded decode(unit_span<char16_t> text, size_t at) {
    char32_t const first = text[at];
    if (!is_surrogate(first)) return {first, 1};
    // Invalid are a low surrogate that comes first, a high one at the end of the text and a high
    // one without a low one after it.
    if (!is_high_surrogate(first) || at + 1 == text.size() || !is_low_surrogate(text[at + 1])) return {};
    // Each half carries ten bits: D83D DE00 gives 0x10000 + (0x3D << 10 | 0x200) = U+1F600.
    return {kFirstSupplementary + ((first & 0x3FF) << 10 | (text[at + 1] & 0x3FF)), 2};
}

inline decoded decode(unit_span<char32_t> text, size_t at) {
    char32_t const value = text[at];
    if (is_surrogate(value) || value > kLastCodePoint) return {};
    return {value, 1};
}

template <class Unit>
constexpr size_t encoded_length(char32_t code_point) {
    size_t const supplementary = code_point >= kFirstSupplementary;
    // Each threshold passed adds a byte: U+20AC is beyond 0x80 and 0x800 and takes three.
    if constexpr (std::is_same_v<Unit, char>) return 1 + (code_point >= 0x80) + (code_point >= 0x800) + supplementary;
    return std::is_same_v<Unit, char16_t> ? 1 + supplementary : 1;
}

// Expects a valid code point and room for `encoded_length` units, as it checks neither. Returns
// the position after the last unit written, and so do the other two overloads.
inline char* encode(char32_t code_point, char* out) {
    auto const put = [&](char32_t byte) { *out++ = static_cast<char>(byte); };
    auto const put_continuation = [&](int shift) { put(0x80 | (code_point >> shift & 0x3F)); };
    if (code_point < 0x80) {
        put(code_point);
    } else if (code_point < 0x800) {
        put(0xC0 | code_point >> 6);
        put_continuation(0);
    } else if (code_point < kFirstSupplementary) {
        put(0xE0 | code_point >> 12);
        put_continuation(6);
        put_continuation(0);
    } else {
        put(0xF0 | code_point >> 18);
        put_continuation(12);
        put_continuation(6);
        put_continuation(0);
    }
    return out;
}

inline char16_t* encode(char32_t code_point, char16_t* out) {
    if (code_point >= kFirstSupplementary) {
        *out++ = static_cast<char16_t>(0xD800 | (code_point - kFirstSupplementary) >> 10);
        // The offset 0x10000 does not touch the low ten bits, so they need no subtraction. U+1F600
        // becomes D83D DE00.
        code_point = 0xDC00 | (code_point & 0x3FF);
    }
    *out++ = static_cast<char16_t>(code_point);
    return out;
}

inline char32_t* encode(char32_t code_point, char32_t* out) {
    *out++ = code_point;
    return out;
}

/// The share of one unit in the converted length, judged without its neighbours.
template <class To>
constexpr size_t length_share(char byte) {
    // The lead byte answers for its whole sequence. In UTF-16 a lead from 0xF0 on counts two units
    // and any other counts one; in UTF-32 both count one.
    if (is_utf8_continuation(byte)) return 0;
    return encoded_length<To>(static_cast<uint8_t>(byte) >= 0xF0 ? kFirstSupplementary : 0);
}

template <class To>
constexpr size_t length_share(char16_t unit) {
    // The high surrogate has already counted for the pair, which is four bytes in UTF-8.
    if (is_low_surrogate(unit)) return 0;
    return encoded_length<To>(is_high_surrogate(unit) ? kFirstSupplementary : unit);
}

template <class To>
constexpr size_t length_share(char32_t code_point) {
    return encoded_length<To>(code_point);
}

/// ASCII text is taken in blocks of this many units, which the compiler handles in one step.
constexpr size_t kBlockLength = 8;

template <class Unit>
using block = std::array<std::make_unsigned_t<Unit>, kBlockLength>;

/// Reads the block at `at`, and tells whether it is complete and all ASCII.
template <class Unit>
inline bool read_ascii_block(unit_span<Unit> text, size_t at, block<Unit>& units) {
    // Every unit's lane in a word has the bits set that ASCII leaves clear, so the test does not
    // depend on byte order.
    constexpr uint64_t kNonAsciiBits = sizeof(Unit) == 1   ? 0x8080808080808080
                                       : sizeof(Unit) == 2 ? 0xFF80FF80FF80FF80
                                                           : 0xFFFFFF80FFFFFF80;
    if (text.size() - at < kBlockLength) return false;
    // Eight units fill exactly `sizeof(Unit)` words of eight bytes. Copying with `memcpy` also
    // avoids any demand on the alignment of the text.
    std::array<uint64_t, sizeof(Unit)> words;
    std::memcpy(&words, text.bytes() + at * sizeof(Unit), sizeof words);
    uint64_t bits = 0;
    for (uint64_t const word : words) bits |= word;
    if (bits & kNonAsciiBits) return false;
    // `units` is filled only on success; callers must not read it after a false result.
    std::memcpy(&units, &words, sizeof units);
    return true;
}

/// Hands the text to the two visitors in order; false as soon as it turns out to be invalid.
template <class Unit, class OnBlock, class OnCodePoint>
inline bool walk(unit_span<Unit> text, OnBlock on_ascii_block, OnCodePoint on_code_point) {
    for (size_t at = 0; at < text.size();) {
        if (block<Unit> units; read_ascii_block(text, at, units)) {
            on_ascii_block(units);
            at += kBlockLength;
            continue;
        }
        // Goes on one by one until ASCII follows something else. Before that, a whole block of ASCII is unlikely.
        for (char32_t last = 0; at < text.size();) {
            auto const [code_point, units] = decode(text, at);
            // Visitors have already seen everything before the fault, so output written up to here
            // is not undone.
            if (units == 0) return false;
            on_code_point(code_point);
            at += units;
            if (is_ascii(code_point) && !is_ascii(last)) break;
            last = code_point;
        }
    }
    return true;
}

template <class Unit>
bool validate(unit_span<Unit> text) {
    auto const ignore = [](auto const&) {};
    return walk(text, ignore, ignore);
}

}  // namespace

bool is_ascii(std::string_view text) noexcept {
    size_t at = 0;
    // Stops at a short remainder or at a block with a non-ASCII byte. The check below settles
    // both, and in the second case finds that byte within eight steps.
    for (block<char> units; read_ascii_block(unit_span(text), at, units);) at += kBlockLength;
    return std::ranges::all_of(text.substr(at), [](char byte) { return (byte & 0x80) == 0; });
}

bool validate_utf8(unit_span<char> text) noexcept { return validate(text); }
bool validate_utf16(unit_span<char16_t> text) noexcept { return validate(text); }
bool validate_utf32(unit_span<char32_t> text) noexcept { return validate(text); }

// Exact for valid text. Invalid text gets a number as well, since nothing is decoded here;
// `convert_utf` is what detects the fault.
template <class To, class From>
size_t converted_length(unit_span<From> text) noexcept {
    size_t length = 0;
    for (size_t at = 0; at < text.size();) {
        if (block<From> units; read_ascii_block(text, at, units)) {
            length += kBlockLength;
            at += kBlockLength;
            continue;
        }
        // A block may end in the middle of a character, because each unit's share is independent
        // of its neighbours.
        for (size_t const stop = std::min(at + kBlockLength, text.size()); at < stop; ++at)
            length += length_share<To>(text[at]);
    }
    return length;
}

// `out` needs room for `converted_length<To>(text)` units. That is enough for invalid text too, as
// the valid part before the fault never exceeds its shares. A result of 0 means invalid or empty
// text, which the caller has to tell apart.
template <class To, class From>
size_t convert_utf(unit_span<From> text, To* const out) noexcept {
    To* next = out;
    auto const put_block = [&](block<From> const& units) { next = std::copy(units.begin(), units.end(), next); };
    auto const put_code_point = [&](char32_t code_point) { next = encode(code_point, next); };
    return walk(text, put_block, put_code_point) ? static_cast<size_t>(next - out) : 0;
}

std::string mended_utf8(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        // A length of 0 marks a fault at the front. For 61 E2 82 62 the result is 'a', one U+FFFD
        // for E2 82, and 'b'.
        size_t length = decode(text, 0).units;
        result += length > 0 ? text.substr(0, length) : "\uFFFD";
        // One replacement character stands for the first byte and for the continuation bytes after it.
        if (length == 0) length = std::find_if_not(text.begin() + 1, text.end(), is_utf8_continuation) - text.begin();
        text.remove_prefix(length);
    }
    return result;
}

std::u16string mended_utf16(unit_span<char16_t> text) {
    std::u16string result;
    // The result has exactly as many units as the text, since a lone surrogate and its replacement
    // both take one.
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        size_t const units = decode(text, at).units;
        if (units == 0) result += u'\uFFFD';
        if (units > 0) result += text[at];
        if (units > 1) result += text[at + 1];
        // An invalid unit reports a length of 0 and must still be stepped over, or the loop would
        // not end.
        at += std::max<size_t>(units, 1);
    }
    return result;
}

// The templates are defined in this source file, so other sources can link only to the pairs
// instantiated here. `To` is spelled out because no parameter reveals it.
template size_t converted_length<char>(unit_span<char16_t>) noexcept;
template size_t converted_length<char>(unit_span<char32_t>) noexcept;
template size_t converted_length<char16_t>(unit_span<char>) noexcept;
template size_t converted_length<char16_t>(unit_span<char32_t>) noexcept;
template size_t converted_length<char32_t>(unit_span<char>) noexcept;
template size_t converted_length<char32_t>(unit_span<char16_t>) noexcept;

// Here the output pointer lets the compiler deduce `To`.
template size_t convert_utf(unit_span<char16_t>, char*) noexcept;
template size_t convert_utf(unit_span<char32_t>, char*) noexcept;
template size_t convert_utf(unit_span<char>, char16_t*) noexcept;
template size_t convert_utf(unit_span<char32_t>, char16_t*) noexcept;
template size_t convert_utf(unit_span<char>, char32_t*) noexcept;
template size_t convert_utf(unit_span<char16_t>, char32_t*) noexcept;

}  // namespace quor::internal
