/*
 * Derives new strings from existing ones by cutting, splitting, joining, padding, replacing,
 * trimming and changing case. Offsets are UTF-16 code units: the slicing methods work out a
 * stretch and leave the cutting to `cut`, while padding and replacing build new UTF-16 text. `pad`
 * and `replace` hand back the existing string when they find nothing to do. Case changes work on
 * the UTF-8 form instead, since their helpers read code points from bytes.
 */
#include <algorithm>

#include "quor/core/text/String.h"
#include "quor/core/text/algorithm/characters.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/split_and_join.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/text/text_makers.h"

namespace quor {

using namespace internal;

namespace {

// `part` must lie within the text and be measured in UTF-16 units, even if the text is stored as
// UTF-8.
String cut(plain_string const& text, sequence::stretch part) {
    return as_string(text->sliced(part.start, part.length));
}

String pad(plain_string const& text, sequence::side where, int64_t width, char16_t fill) {
    // The comparison is signed, so a negative width also returns the text unchanged and never
    // reaches the cast to size_t. With 5 units, widths -1 and 3 change nothing, and 8 adds 3 fill
    // units.
    if (width <= static_cast<int64_t>(text->u16_length())) return text.handle();
    return as_string(sequence::padded(text->u16(), where, static_cast<size_t>(width), fill, make_utf16_string));
}

String replace(plain_string const& text, std::u16string_view before, std::u16string_view after) {
    // Swapping one unit for another keeps the length, so the string object does it itself.
    if (before.size() == 1 && after.size() == 1) return as_string(text->replaced(before.front(), after.front()));
    // Looking first avoids building a copy when `before` does not occur.
    if (sequence::find(text->u16(), before) == sequence::kNotFound) return text.handle();
    return as_string(sequence::replaced(text->u16(), before, after, make_utf16_string));
}

// `Piece` is the element type of the list: the plain splits ask for `String`, the skipping ones
// for `NonEmpty<String>`.
template <class Piece>
List<Piece> split_at(plain_string const& text, std::u16string_view separator) {
    return pieces_of<Piece>(text.handle(), text->u16(), separator);
}

}  // namespace

// The largest length serves as an end that no text exceeds.
String String::sliced(int64_t start) const { return sliced(start, sequence::kMaxLength); }

String String::sliced(int64_t start, int64_t end) const {
    plain_string const text(*this);
    return cut(text, sequence::slice(text->u16_length(), start, end));
}

String String::substr(int64_t start, int64_t count) const {
    plain_string const text(*this);
    sequence::stretch const rest = sequence::slice(text->u16_length(), start);
    // A negative count is raised to 0 before the cast; as a size_t, -1 would be huge and select
    // the whole rest. For 5 units and start 2 the rest is 3 long, so count 10 gives 3 units and
    // count -1 gives none.
    return cut(text, {rest.start, std::min(rest.length, static_cast<size_t>(std::max<int64_t>(count, 0)))});
}

String String::section(char16_t separator, int64_t start, int64_t end) const {
    plain_string const text(*this);
    return cut(text, sequence::section(text->u16(), {&separator, 1}, start, end));
}

List<String> String::split(char16_t separator) const { return split_at<String>(plain_string(*this), {&separator, 1}); }
List<String> String::split(String const& separator) const {
    // Both temporaries live until the full expression ends, so the separator's view stays valid
    // during the split.
    return split_at<String>(plain_string(*this), plain_string(separator)->u16());
}
List<NonEmpty<String>> String::splitSkipEmpty(char16_t separator) const {
    return split_at<NonEmpty<String>>(plain_string(*this), {&separator, 1});
}
List<NonEmpty<String>> String::splitSkipEmpty(String const& separator) const {
    return split_at<NonEmpty<String>>(plain_string(*this), plain_string(separator)->u16());
}

String String::join(I_Iterable<Union<Int8, UInt16, String>> const& items) const {
    return join_with<string_builder, char16_t>(plain_string(*this).handle(), items);
}

String String::repeated(int64_t count) const {
    // Zero and negative counts end here, ahead of the cast to an unsigned type.
    if (count < 1) return {};
    plain_string const text(*this);
    return as_string(sequence::repeated(text->u16(), static_cast<size_t>(count), make_utf16_string));
}

String String::paddedLeft(int64_t width, char16_t fill) const {
    return pad(plain_string(*this), sequence::side::left, width, fill);
}

String String::paddedRight(int64_t width, char16_t fill) const {
    return pad(plain_string(*this), sequence::side::right, width, fill);
}

String String::replaced(char16_t before, char16_t after) const {
    return as_string(plain_string(*this)->replaced(before, after));
}

String String::replaced(char16_t before, String const& after) const {
    // The single unit is passed as a view of length 1 over the parameter, which lets the mixed
    // overloads share `replace`. If the other side is one unit long too, the unit-for-unit path is
    // still taken.
    return replace(plain_string(*this), {&before, 1}, plain_string(after)->u16());
}

String String::replaced(String const& before, char16_t after) const {
    return replace(plain_string(*this), plain_string(before)->u16(), {&after, 1});
}

String String::replaced(String const& before, String const& after) const {
    return replace(plain_string(*this), plain_string(before)->u16(), plain_string(after)->u16());
}

String String::reversed() const { return as_string(plain_string(*this)->reversed()); }
String String::ltrimmed() const { return as_string(plain_string(*this)->trimmed(trim_ends::left)); }
String String::rtrimmed() const { return as_string(plain_string(*this)->trimmed(trim_ends::right)); }
String String::trimmed() const { return as_string(plain_string(*this)->trimmed(trim_ends::both)); }
// The mapped bytes come back as a std::string and are converted to a `String` on return.
String String::toLower() const { return to_lower(plain_string(*this)->u8()); }
String String::toUpper() const { return to_upper(plain_string(*this)->u8()); }

String String::capitalized() const {
    plain_string const text(*this);
    if (text->is_empty()) return text.handle();
    std::string_view const bytes = text->u8();
    // `first_character_length` returns at least 1, which for empty bytes would put the `substr`
    // below past the end; hence the 0.
    size_t const first = bytes.empty() ? 0 : first_character_length(bytes);
    // A single character has no rest to lower.
    if (first == bytes.size()) return to_upper(bytes);
    // The split falls on a character boundary, not after one byte: in "éCOLE" the first character
    // takes 2 bytes, so "é" is raised, "COLE" is lowered, and the result is "École".
    return string_builder(to_upper(bytes.substr(0, first)), to_lower(bytes.substr(first))).build();
}

}  // namespace quor
