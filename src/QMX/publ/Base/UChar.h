#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace qmx {

/// A UTF-16 code unit.
using UChar = unsigned short;

/// Lets the standard string classes hold `UChar`, for which they bring no traits.
struct UCharTraits : std::char_traits<char16_t> {
    using char_type = UChar;

    static constexpr void assign(UChar& to, UChar from) noexcept { to = from; }
    static constexpr bool eq(UChar a, UChar b) noexcept { return a == b; }
    static constexpr bool lt(UChar a, UChar b) noexcept { return a < b; }

    static constexpr std::size_t length(UChar const* text) {
        std::size_t n = 0;
        while (text[n] != 0) ++n;
        return n;
    }

    static constexpr int compare(UChar const* a, UChar const* b, std::size_t n) {
        for (std::size_t i = 0; i < n; ++i) {
            if (a[i] != b[i]) return a[i] < b[i] ? -1 : 1;
        }
        return 0;
    }

    static constexpr UChar const* find(UChar const* text, std::size_t n, UChar unit) {
        for (std::size_t i = 0; i < n; ++i) {
            if (text[i] == unit) return text + i;
        }
        return nullptr;
    }

    static UChar* assign(UChar* to, std::size_t n, UChar unit) {
        for (std::size_t i = 0; i < n; ++i) to[i] = unit;
        return to;
    }

    static UChar* move(UChar* to, UChar const* from, std::size_t n) {
        std::char_traits<char>::move(reinterpret_cast<char*>(to), reinterpret_cast<char const*>(from),
                                     n * sizeof(UChar));
        return to;
    }

    static UChar* copy(UChar* to, UChar const* from, std::size_t n) { return move(to, from, n); }
};

/// Borrowed UTF-16 text.
using UStringView = std::basic_string_view<UChar, UCharTraits>;
/// A UTF-16 work buffer. Unlike `String`, it needs no engine.
using UString = std::basic_string<UChar, UCharTraits>;

namespace details {

/// A string literal widened at compile time.
template <std::size_t Size>
struct UCharLiteral {
    template <class Char>
    consteval UCharLiteral(Char const (&text)[Size]) {
        for (std::size_t i = 0; i < Size; ++i) {
            std::uint32_t const unit = static_cast<std::make_unsigned_t<Char>>(text[i]);
            if (unit > (sizeof(Char) == 1 ? 0x7F : 0xFFFF)) throw "this text needs a u before its quotes";
            units[i] = static_cast<UChar>(unit);
        }
    }

    UChar units[Size]{};
};

}  // namespace details

inline namespace literals {

/// A zero-terminated `UChar` literal: `"plain"_u` for ASCII, `u"größer"_u` for any text.
template <details::UCharLiteral Text>
constexpr UChar const* operator""_u() {
    return Text.units;
}

}  // namespace literals
}  // namespace qmx
