#include "hosts/engine/text/Unicode.h"

#include <utf8proc.h>

#include <algorithm>

namespace kestrimor::engine {
namespace {

constexpr char32_t kFirstSupplementary = 0x10000;

using CaseMapping = utf8proc_int32_t (*)(utf8proc_int32_t);

UString MapCase(UStringView text, CaseMapping mapping) {
    UString mapped;
    mapped.reserve(text.size());
    while (!text.empty()) {
        UChar units[2];
        mapped.append(units, PutCharacter(mapping(TakeCharacter(text)), units));
    }
    return mapped;
}

/// Through the capital, so that letters with two small forms, such as the Greek sigma, meet.
utf8proc_int32_t Fold(char32_t character) { return utf8proc_tolower(utf8proc_toupper(character)); }

constexpr UChar LowerAscii(UChar unit) { return unit >= 'A' && unit <= 'Z' ? unit + ('a' - 'A') : unit; }

/// How many units at the start of both texts are the same, or the same ASCII letter. It cuts no character in two.
std::size_t PlainPrefix(UStringView a, UStringView b) {
    std::size_t const most = std::min(a.size(), b.size());
    std::size_t length = 0;
    while (length < most && LowerAscii(a[length]) == LowerAscii(b[length])) ++length;
    return length > 0 && IsHighSurrogate(a[length - 1]) ? length - 1 : length;
}

template <class TextView>
TextView ViewOf(typename TextView::const_pointer text, int length) {
    if (!text) return {};
    return length < 0 ? TextView(text) : TextView(text, length);
}

}  // namespace

UStringView View(UChar const* text, int length) { return ViewOf<UStringView>(text, length); }
std::string_view View(char const* text, int length) { return ViewOf<std::string_view>(text, length); }

char32_t TakeCharacter(UStringView& text) {
    char32_t const first = text.front();
    text.remove_prefix(1);
    if (!IsHighSurrogate(first) || text.empty() || !IsLowSurrogate(text.front())) return first;
    char32_t const second = text.front();
    text.remove_prefix(1);
    return kFirstSupplementary + ((first & 0x3FF) << 10 | (second & 0x3FF));
}

std::size_t PutCharacter(char32_t character, UChar* units) {
    if (character < kFirstSupplementary) {
        units[0] = static_cast<UChar>(character);
        return 1;
    }
    char32_t const bits = character - kFirstSupplementary;
    units[0] = static_cast<UChar>(0xD800 | bits >> 10);
    units[1] = static_cast<UChar>(0xDC00 | (bits & 0x3FF));
    return 2;
}

UString ToUpper(UStringView text) { return MapCase(text, utf8proc_toupper); }
UString ToLower(UStringView text) { return MapCase(text, utf8proc_tolower); }

int CompareIgnoringCase(UStringView a, UStringView b) {
    while (true) {
        std::size_t const plain = PlainPrefix(a, b);
        a.remove_prefix(plain);
        b.remove_prefix(plain);
        if (a.empty() || b.empty()) return int{!a.empty()} - int{!b.empty()};
        auto const left = Fold(TakeCharacter(a));
        auto const right = Fold(TakeCharacter(b));
        if (left != right) return left < right ? -1 : 1;
    }
}

bool IsWhiteSpace(UChar unit) {
    auto const category = utf8proc_category(unit);
    return (unit >= '\t' && unit <= '\r') || category == UTF8PROC_CATEGORY_ZS || category == UTF8PROC_CATEGORY_ZL ||
           category == UTF8PROC_CATEGORY_ZP;
}

}  // namespace kestrimor::engine
