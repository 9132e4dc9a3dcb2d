#pragma once

#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>

/// Validation of and conversion between UTF-8 (`char`), UTF-16 (`char16_t`) and UTF-32 (`char32_t`), in the
/// processor's byte order. Valid text has no overlong form, cut sequence or lone surrogate, and nothing above U+10FFFF.
namespace quor::internal {

/// Borrowed code units that need not be aligned: they may lie anywhere in a byte array.
template <class Unit>
class unit_span {
public:
    unit_span(void const* first, size_t count) noexcept : bytes_(static_cast<char const*>(first)), count_(count) {}
    unit_span(std::basic_string_view<Unit> text) noexcept : unit_span(text.data(), text.size()) {}

    char const* bytes() const noexcept { return bytes_; }
    size_t size() const noexcept { return count_; }

    Unit operator[](size_t index) const noexcept {
        Unit unit;
        std::memcpy(&unit, bytes_ + index * sizeof(Unit), sizeof(Unit));
        return unit;
    }

private:
    char const* bytes_;
    size_t count_;
};

template <class Unit>
unit_span(std::basic_string_view<Unit>) -> unit_span<Unit>;

constexpr bool is_high_surrogate(char32_t unit) noexcept { return unit >= 0xD800 && unit <= 0xDBFF; }
constexpr bool is_low_surrogate(char32_t unit) noexcept { return unit >= 0xDC00 && unit <= 0xDFFF; }
constexpr bool is_utf8_continuation(char byte) noexcept { return (byte & 0xC0) == 0x80; }

bool is_ascii(std::string_view text) noexcept;

bool validate_utf8(unit_span<char> text) noexcept;
bool validate_utf16(unit_span<char16_t> text) noexcept;
bool validate_utf32(unit_span<char32_t> text) noexcept;

/// The room that `convert_utf` needs: exact for valid text, and never too little for invalid text.
template <class To, class From>
size_t converted_length(unit_span<From> text) noexcept;

/// Converts to another encoding. Returns the number of units written, or 0 if any of the text is invalid.
template <class To, class From>
size_t convert_utf(unit_span<From> text, To* out) noexcept;

// The text with U+FFFD in place of what is invalid in it.
std::string mended_utf8(std::string_view text);
std::u16string mended_utf16(unit_span<char16_t> text);

/// The text in another encoding; empty if any of it is invalid.
template <class To, class From>
std::basic_string<To> converted(unit_span<From> text) {
    std::basic_string<To> result(converted_length<To>(text), To());
    result.resize(convert_utf(text, result.data()));
    return result;
}

}  // namespace quor::internal
