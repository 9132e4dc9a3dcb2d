/*
 * Maps case, recognises white space, trims, and compares without regard to case. The UTF-8
 * functions read through `take_code_point`, which shortens the view it is given, so callers can
 * loop until the view is empty and must decide what an invalid sequence means. UTF-8 and UTF-16
 * share one list of space characters, in `utf16_is_space`. Trimming is one template that relies on
 * overloads to measure the space at either end.
 */
#include "quor/core/text/algorithm/characters.h"

#include "quor/core/text/encoding/utf.h"

#include <utf8proc.h>

#include <array>
#include <optional>

namespace quor::internal {
namespace {

constexpr utf8proc_int32_t kFirstNonAscii = 0x80;

/// Takes the first code point off a text that is not empty; nothing if the text does not begin with one.
std::optional<utf8proc_int32_t> take_code_point(std::string_view& text) {
    utf8proc_int32_t code_point = static_cast<unsigned char>(text.front());
    // ASCII is handled without a library call.
    if (code_point < kFirstNonAscii) {
        text.remove_prefix(1);
        return code_point;
    }
    utf8proc_ssize_t const length = utf8proc_iterate(reinterpret_cast<utf8proc_uint8_t const*>(text.data()),
                                                     static_cast<utf8proc_ssize_t>(text.size()), &code_point);
    // utf8proc reports invalid bytes with a negative length. The view is left as it was, so a
    // caller that loops has to stop by itself.
    if (length <= 0) return std::nullopt;
    text.remove_prefix(static_cast<size_t>(length));
    return code_point;
}

/// `first` and `last` are the ASCII letters that `map` changes.
std::string map_case(std::string_view text, utf8proc_int32_t (*map)(utf8proc_int32_t), char first, char last) {
    // Upper and lower case ASCII letters differ in this one bit: 0x61 for a, 0x41 for A. Flipping
    // it works in both directions, as the range test admits just the letters to be changed.
    constexpr char kCaseBit = 'a' - 'A';
    std::string result;
    if (is_ascii(text)) {
        for (char& byte : result.assign(text))
            if (byte >= first && byte <= last) byte ^= kCaseBit;
        return result;
    }

    result.reserve(text.size());
    while (!text.empty()) {
        auto const code_point = take_code_point(text);
        // An invalid sequence ends the result: what was mapped before it is returned, and the rest
        // is left out.
        if (!code_point) break;
        // A code point takes at most 4 bytes in UTF-8.
        std::array<utf8proc_uint8_t, 4> bytes;
        utf8proc_ssize_t const length = utf8proc_encode_char(map(*code_point), bytes.data());
        result.append(reinterpret_cast<char const*>(bytes.data()), static_cast<size_t>(length));
    }
    return result;
}

// A length of 0 means no space and ends the loops in `trim`; the UTF-16 versions give 0 or 1, as
// their spaces are single units.
size_t leading_space_length(std::string_view text) { return utf8_space_len(text); }
size_t leading_space_length(std::u16string_view text) { return !text.empty() && utf16_is_space(text.front()); }

size_t trailing_space_length(std::string_view text) {
    if (text.empty()) return 0;
    // Steps back over continuation bytes to the start of the last character. For "a" followed by
    // U+3000, 4 bytes in all, it moves from 3 to 1 and finds a space 3 bytes long.
    size_t start = text.size() - 1;
    while (start > 0 && is_utf8_continuation(text[start])) --start;
    size_t const length = utf8_space_len(text.substr(start));
    // The space has to reach the very end. If a stray continuation byte follows a blank, the blank
    // is found but covers 1 of the 2 bytes, so nothing is trimmed.
    return start + length == text.size() ? length : 0;
}

size_t trailing_space_length(std::u16string_view text) { return !text.empty() && utf16_is_space(text.back()); }

template <class View>
sequence::stretch trim(View const text, trim_ends ends) {
    View rest = text;
    if (ends != trim_ends::right)
        while (size_t const length = leading_space_length(rest)) rest.remove_prefix(length);
    // Must be taken between the two loops, while `rest` has lost bytes or units at the front
    // alone. Two blanks, "ab" and one blank give {2, 2}; three blanks trimmed at both ends give
    // {3, 0}.
    size_t const start = text.size() - rest.size();
    if (ends != trim_ends::left)
        while (size_t const length = trailing_space_length(rest)) rest.remove_suffix(length);
    return {start, rest.size()};
}

}  // namespace

// Counts the first byte and the continuation bytes after it without validating them. Even empty
// text gives 1, so callers must rule that out first.
size_t first_character_length(std::string_view text) noexcept {
    size_t length = 1;
    while (length < text.size() && is_utf8_continuation(text[length])) ++length;
    return length;
}

// A surrogate pair counts as 2 units, a lone surrogate as 1.
size_t first_character_length(std::u16string_view text) noexcept {
    return text.size() > 1 && is_high_surrogate(text[0]) && is_low_surrogate(text[1]) ? 2 : 1;
}

bool utf16_is_space(char16_t unit) noexcept {
    if (unit < kFirstNonAscii) return unit == u' ' || (unit >= 0x09 && unit <= 0x0D);
    constexpr std::u16string_view kSingles = u"\x85\xA0\u1680\u2028\u2029\u202F\u205F\u3000";
    return (unit >= 0x2000 && unit <= 0x200A) || kSingles.find(unit) != kSingles.npos;
}

size_t utf8_space_len(std::string_view text) noexcept {
    if (text.empty()) return 0;
    std::string_view rest = text;
    auto const code_point = take_code_point(rest);
    // The range test must precede the cast: U+10020 would be cut to 0x0020 and pass for a blank.
    bool const is_space = code_point && *code_point <= 0xFFFF && utf16_is_space(static_cast<char16_t>(*code_point));
    return is_space ? text.size() - rest.size() : 0;
}

sequence::stretch trimmed_stretch(std::string_view text, trim_ends ends) noexcept { return trim(text, ends); }
sequence::stretch trimmed_stretch(std::u16string_view text, trim_ends ends) noexcept { return trim(text, ends); }

std::string to_upper(std::string_view text) { return map_case(text, utf8proc_toupper, 'a', 'z'); }
std::string to_lower(std::string_view text) { return map_case(text, utf8proc_tolower, 'A', 'Z'); }

int compare_ignoring_case(std::string_view left, std::string_view right) noexcept {
    while (!left.empty() && !right.empty()) {
        auto const from_left = take_code_point(left);
        // An invalid sequence sorts before a valid character on the other side.
        if (!from_left) return -1;
        auto const from_right = take_code_point(right);
        if (!from_right) return 1;
        // The lower-case code points are compared as numbers, so "Ab" comes before "aC" because b
        // is below c.
        if (int const difference = utf8proc_tolower(*from_left) - utf8proc_tolower(*from_right))
            return difference < 0 ? -1 : 1;
    }
    // At least one text has run out, and the one with characters left is the greater: "ab" against
    // "abc" gives 0 - 1 = -1, and equal texts give 0.
    return int{!left.empty()} - int{!right.empty()};
}

}  // namespace quor::internal
