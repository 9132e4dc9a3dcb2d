/*
 * Finds, counts and compares text, with positions given in UTF-16 code units. `search_in` picks
 * the form to search, bytes for ASCII text and code units for the rest, and runs a generic search
 * function on it, so that each search is written once for both. Prefix and suffix tests make a
 * similar choice through `matches_by_bytes`. Wildcard matching uses UTF-16 throughout, and natural
 * comparison UTF-8.
 */
#include "quor/core/text/String.h"
#include "quor/core/text/algorithm/comparison.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/plain_string.h"

namespace quor {

using namespace internal;

namespace {

/// Runs `search(units, needle)` on the bytes of ASCII text, which is thus never converted, and else on code units.
template <class Search>
int64_t search_in(String const& haystack, String const& needle, Search search) {
    plain_string const text(haystack);
    plain_string const sought(needle);
    // In ASCII text a byte offset equals a code unit offset, so both branches return the same kind
    // of position. A needle with other characters has bytes from 0x80 up, which ASCII text does
    // not contain, so it cannot match by accident.
    return text->is_ascii() ? search(text->u8(), sought->u8()) : search(text->u16(), sought->u16());
}

template <class Search>
int64_t search_in(String const& haystack, char16_t unit, Search search) {
    plain_string const text(haystack);
    if (!text->is_ascii()) return search(text->u16(), std::u16string_view(&unit, 1));
    // The cast keeps just the low byte: U+0141 would turn into 0x41, the letter A, and match
    // wrongly. For units from 0x80 up the needle is therefore given length 0.
    char const byte = static_cast<char>(unit);
    return search(text->u8(), std::string_view(&byte, unit < 0x80 ? 1 : 0));
}

constexpr auto occurrences = [](auto units, auto needle) {
    return static_cast<int64_t>(sequence::count(units, needle));
};

// The returned function holds `from` by value, as it runs after this call has ended.
auto first_from(int64_t from) {
    return [from](auto units, auto needle) {
        // The position is resolved against the length of the form being searched. A negative
        // result means there is nowhere to start, and must be caught before the cast, which would
        // make it a huge index.
        int64_t const start = normalise(from, units.size());
        return start < 0 ? sequence::kNotFound : sequence::find(units, needle, static_cast<size_t>(start));
    };
}

// Here `from` is passed on as given, and `find_last` resolves it.
auto last_from(int64_t from) {
    return [from](auto units, auto needle) { return sequence::find_last(units, needle, from); };
}

/// Whether to match the affix by its bytes. Those of text stored as UTF-16 do not tell a lone surrogate from U+FFFD.
bool matches_by_bytes(plain_string const& text, plain_string const& affix) {
    // Take text that is a lone U+D800 stored as UTF-16: its bytes read as U+FFFD, so a U+FFFD
    // affix would match by bytes but not by code units. An ASCII affix cannot be confused in this
    // way. The last test sends an affix without any UTF-16 units to the bytes, as there are no
    // units to compare.
    return affix->is_stored_as_u8() && (text->is_stored_as_u8() || affix->is_ascii() || affix->u16().empty());
}

}  // namespace

char16_t String::atOr(int64_t index, char16_t fallback) const {
    plain_string const text(*this);
    if (!text->is_ascii()) return sequence::at_or(text->u16(), index, fallback);
    // No ASCII byte has this value, so getting it back means the index was outside the text. The
    // caller's fallback cannot be passed in directly, because a char16_t such as U+20AC does not
    // fit a char.
    constexpr char kNoAscii = '\xFF';
    char const byte = sequence::at_or(text->u8(), index, kNoAscii);
    return byte == kNoAscii ? fallback : static_cast<char16_t>(byte);
}

int64_t String::count(char16_t unit) const { return search_in(*this, unit, occurrences); }
int64_t String::count(String const& text) const { return search_in(*this, text, occurrences); }
int64_t String::indexOf(char16_t unit, int64_t from) const { return search_in(*this, unit, first_from(from)); }
int64_t String::indexOf(String const& text, int64_t from) const { return search_in(*this, text, first_from(from)); }
int64_t String::lastIndexOf(char16_t unit, int64_t from) const { return search_in(*this, unit, last_from(from)); }
int64_t String::lastIndexOf(String const& text, int64_t from) const { return search_in(*this, text, last_from(from)); }

bool String::startsWith(char16_t unit) const { return plain_string(*this)->starts_with({&unit, 1}); }
// A null pointer counts as an empty prefix, which any text starts with; the test also keeps it
// from being read as a string.
bool String::startsWith(char const* text) const { return !text || plain_string(*this)->starts_with(text); }
bool String::startsWith(char16_t const* text) const { return !text || plain_string(*this)->starts_with(text); }

bool String::startsWith(String const& text) const {
    plain_string const self(*this);
    plain_string const prefix(text);
    return matches_by_bytes(self, prefix) ? self->starts_with(prefix->u8()) : self->starts_with(prefix->u16());
}

bool String::endsWith(char16_t unit) const { return plain_string(*this)->ends_with({&unit, 1}); }
// As with prefixes, null is an empty suffix and gives true.
bool String::endsWith(char const* text) const { return !text || plain_string(*this)->ends_with(text); }
bool String::endsWith(char16_t const* text) const { return !text || plain_string(*this)->ends_with(text); }

bool String::endsWith(String const& text) const {
    plain_string const self(*this);
    plain_string const suffix(text);
    return matches_by_bytes(self, suffix) ? self->ends_with(suffix->u8()) : self->ends_with(suffix->u16());
}

bool String::matchesWildcard(String const& pattern) const {
    return matches_wildcard(plain_string(*this)->u16(), plain_string(pattern)->u16());
}

int64_t String::compareNatural(String const& other) const {
    return compare_naturally(plain_string(*this)->u8(), plain_string(other)->u8());
}

}  // namespace quor
