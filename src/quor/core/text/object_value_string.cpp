/*
 * Implements immutable text that is stored in one encoding, UTF-8 or UTF-16, while the other is
 * made when a question needs it. Methods look for an answer in the stored form first: ASCII bytes
 * are compared with code units directly, and other mixtures go through `u8` or `u16`, which
 * convert once and keep the result. The ASCII verdict and the table hash are cached in relaxed
 * atomics, whereas the kept forms are made under a lock.
 */
#include "quor/core/text/object_value_string.h"

#include <algorithm>

#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/support/immortal.h"
#include "quor/core/support/seeded_hash.h"
#include "quor/core/text/algorithm/characters.h"
#include "quor/core/text/algorithm/comparison.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/hash_text.h"
#include "quor/core/text/text_makers.h"

namespace quor::internal {
namespace {

constexpr char16_t kFirstNonAscii = 0x80;

constinit immortal<object_value_string_u16_static> g_empty{std::u16string_view(u"")};

/// Orders ASCII bytes against any code units.
int compare_ascii(std::string_view ascii, std::u16string_view units) {
    // ASCII lies below the surrogates and all other units, so unit order is code point order here.
    // The bytes must be ASCII: where `char` is signed, a byte such as 0xC3 would widen to a
    // negative number.
    auto const order = std::lexicographical_compare_three_way(ascii.begin(), ascii.end(), units.begin(), units.end(),
                                                              [](int left, int right) { return left <=> right; });
    return int{order > 0} - int{order < 0};
}

template <class View>
View front(View text, size_t length) {
    return text.substr(0, length);
}

template <class View>
View back(View text, size_t length) {
    return text.substr(text.size() - std::min(length, text.size()));
}

template <class View, class Make>
string_ptr reverse_characters(View text, Make make) {
    return sequence::reversed(text, [](View rest) { return first_character_length(rest); }, make);
}

template <class View, class Make>
string_ptr replace_unit(View text, typename View::value_type before, typename View::value_type after, Make make) {
    return make(text.size(), [&](auto* out) { std::ranges::replace_copy(text, out, before, after); });
}

}  // namespace

constinit object_value_string* const g_value_string_empty = &g_empty.value;

// The bytes never change, so threads that race here find the same verdict and may each store it;
// relaxed order is enough. UTF-16 text answers false even if all its units are ASCII.
bool object_value_string::is_ascii() const noexcept {
    storage form = storage_.load(std::memory_order_relaxed);
    if (form == storage::utf8) {
        form = internal::is_ascii(u8()) ? storage::ascii : storage::beyond_ascii;
        storage_.store(form, std::memory_order_relaxed);
    }
    return form == storage::ascii;
}

char16_t* object_value_string::copy_u16(char16_t* out) const {
    // ASCII bytes widen one to one straight into `out`, which spares making and keeping a UTF-16
    // form.
    return is_ascii() ? std::ranges::copy(u8(), out).out : out + u16().copy(out, u16().size());
}

int object_value_string::compare(object_value_string const& other) const {
    if (this == &other) return 0;
    // The byte order of UTF-8 is code point order. `string_view::compare` promises only a sign,
    // hence the clamp.
    if (is_stored_as_u8() && other.is_stored_as_u8()) return std::clamp(u8().compare(other.u8()), -1, 1);
    if (is_ascii()) return compare_ascii(u8(), other.u16());
    if (other.is_ascii()) return -compare_ascii(other.u8(), u16());
    // Invalid UTF-8 has an empty UTF-16 form and would equal the empty string below, so it is
    // compared by bytes.
    if (is_bytes_only() || other.is_bytes_only()) return std::clamp(u8().compare(other.u8()), -1, 1);
    // Plain unit order would not do: U+1F600 begins with 0xD83D and would sort before U+FF5E,
    // although its code point is higher.
    return compare_by_code_point(u16(), other.u16());
}

// ASCII text gets one value from either storage because `hash_text` skips zero bytes: 'A' is 0x41
// as a byte and 0x0041 as a unit.
uint64_t object_value_string::hash() const { return is_ascii() ? hash_text(u8()) : hash_text(u16()); }

uint64_t object_value_string::find_table_hash() const {
    // ASCII text stored as UTF-16 takes the second branch, so `seeded_hash` must give ASCII bytes
    // and the same code units one value. Invalid UTF-8 is hashed by its bytes, as its UTF-16 form
    // is empty.
    uint64_t const hash = is_ascii() || is_bytes_only() ? seeded_hash(u8()) : seeded_hash(u16());
    // A hash that happens to be 0 reads as unknown and is worked out again on each call.
    table_hash_.store(hash, std::memory_order_relaxed);
    return hash;
}

bool object_value_string::starts_with(std::string_view prefix) const {
    if (is_stored_as_u8() || !internal::is_ascii(prefix)) return u8().starts_with(prefix);
    return compare_ascii(prefix, front(u16(), prefix.size())) == 0;
}

bool object_value_string::ends_with(std::string_view suffix) const {
    if (is_stored_as_u8() || !internal::is_ascii(suffix)) return u8().ends_with(suffix);
    return compare_ascii(suffix, back(u16(), suffix.size())) == 0;
}

bool object_value_string::starts_with(std::u16string_view prefix) const {
    if (is_stored_as_u8()) {
        // ASCII bytes at the front are also the first code units, so the rest need not be looked
        // at. For "héllo", the prefix u"h" is settled by one byte, while u"hé" meets 0xC3 and has
        // the text converted.
        std::string_view const bytes = front(u8(), prefix.size());
        if (internal::is_ascii(bytes)) return compare_ascii(bytes, prefix) == 0;
    }
    return u16().starts_with(prefix);
}

bool object_value_string::ends_with(std::u16string_view suffix) const {
    if (is_stored_as_u8()) {
        // ASCII bytes do not occur inside a longer UTF-8 sequence, so an ASCII tail is made of
        // whole characters.
        std::string_view const bytes = back(u8(), suffix.size());
        if (internal::is_ascii(bytes)) return compare_ascii(bytes, suffix) == 0;
    }
    return u16().ends_with(suffix);
}

string_ptr object_value_string::beginning(size_t length) const {
    if (is_stored_as_u8()) {
        std::string_view const bytes = u8();
        // Past this test the byte at `length` exists and is the first one left out; while it
        // continues a character, the cut moves back. With "aé", bytes 61 C3 A9, and length 2, A9
        // moves the cut to C3 and "a" remains.
        if (bytes.size() <= length) return self();
        while (length > 0 && (bytes[length] & 0xC0) == 0x80) --length;
        return {unchecked, object_value_string_u8::create(bytes.data(), length)};
    }
    std::u16string_view const units = u16();
    if (units.size() <= length) return self();
    // One step is enough, as a character has at most two units.
    if (length > 0 && (units[length] & 0xFC00) == 0xDC00) --length;
    return {unchecked, object_value_string_u16::create(units.data(), length)};
}

string_ptr object_value_string::independent_copy() const {
    // UTF-8 text counts as a view, so its copy is UTF-16.
    if (!is_view()) return self();
    auto copy = object_value_string_u16::create(u16_length());
    copy_u16(copy->own_units());
    return {unchecked, std::move(copy)};
}

// The caller must keep `start + length` within `u16_length`. A slice of UTF-8 text lies in the
// converted form, so it keeps that form alive and not this object.
string_ptr object_value_string::sliced(size_t start, size_t length) const {
    if (length == 0) return empty_string();
    if (length == u16_length()) return self();
    return {unchecked, make_object<object_value_string_u16_slice>(u16_form(), start, length)};
}

string_ptr object_value_string::replaced(char16_t before, char16_t after) const {
    std::u16string_view const units = u16();
    return units.find(before) == units.npos ? self() : replace_unit(units, before, after, make_utf16_string);
}

object_value_string_u16::pointer object_value_string_u16::create(size_t length) {
    auto text = make_object_with_tail<object_value_string_u16, char16_t>(sequence::checked_length(1, length), length);
    text->own_units()[length] = u'\0';
    return text;
}

object_value_string_u16::pointer object_value_string_u16::create(size_t length, char16_t unit) {
    pointer text = create(length);
    std::fill_n(text->own_units(), length, unit);
    return text;
}

object_value_string_u16::pointer object_value_string_u16::create(char16_t const* units, size_t length) {
    pointer text = create(length);
    std::copy_n(units, length, text->own_units());
    return text;
}

object_value_string_u16::pointer object_value_string_u16::create_literal(char16_t const* units, size_t length) {
    // A null pointer stands for empty text, whatever the length.
    return make_object<object_value_string_u16>(units ? std::u16string_view(units, length) : u"");
}

char16_t const* object_value_string_u16::terminated_units() const {
    if (has_u16_implicit_null_terminator()) return units_.data();
    return terminated_copy_.get(lock(), [&] { return create(units_.data(), units_.size()); }).units_.data();
}

object_value_byte_array const& object_value_string_u16::u8_form() const {
    return utf8_.get(lock(), [&] {
        auto array = object_value_byte_array_with_null::create(converted_length<char>(unit_span(units_)));
        // `convert_utf` returns 0 for empty text as well as for invalid text, so emptiness is
        // tested first. Invalid units are then mended: a lone 0xD800 becomes U+FFFD, the bytes EF
        // BF BD.
        if (units_.empty() || convert_utf(unit_span(units_), array->own_bytes()) > 0) return array;
        std::u16string const mended = mended_utf16(units_);
        return object_value_byte_array_with_null::create(converted<char>(unit_span<char16_t>(mended)));
    });
}

instance_ptr<object_value_byte_array> object_value_string_u16::u8_as_bytearray() const {
    return {unchecked, Any::share(&u8_form())};
}

string_ptr object_value_string_u16::trimmed(trim_ends ends) const {
    sequence::stretch const rest = trimmed_stretch(units_, ends);
    return sliced(rest.start, rest.length);
}

string_ptr object_value_string_u16::reversed() const {
    return units_.size() <= 1 ? self() : reverse_characters(units_, make_utf16_string);
}

object_value_string_u8::pointer object_value_string_u8::create(size_t length) {
    auto text = make_object_with_tail<object_value_string_u8, char>(sequence::checked_length(1, length), length);
    text->own_bytes()[length] = '\0';
    return text;
}

object_value_string_u8::pointer object_value_string_u8::create(char const* bytes, size_t length) {
    pointer text = create(length);
    std::copy_n(bytes, length, text->own_bytes());
    return text;
}

object_value_string_u8::pointer object_value_string_u8::create_literal(char const* bytes, size_t length) {
    return make_object<object_value_string_u8>(bytes ? std::string_view(bytes, length) : "");
}

object_value_byte_array const& object_value_string_u8::terminated_copy() const {
    spin_guard const guard(lock());
    // Once set, the copy is not replaced, so the returned reference stays good after the guard is
    // gone.
    if (!byte_array_) byte_array_ = object_value_byte_array_with_null::create(bytes_);
    return byte_array_.object<object_value_byte_array>();
}

char const* object_value_string_u8::u8_data_null_terminated() const {
    return has_u8_implicit_null_terminator() ? bytes_.data() : terminated_copy().bytes().data();
}

instance_ptr<object_value_byte_array> object_value_string_u8::u8_as_bytearray() const {
    if (!has_u8_implicit_null_terminator()) return {unchecked, Any::share(&terminated_copy())};
    // Declared before the guard and so destroyed after it: the old weak reference is released once
    // the lock is free.
    Any expired;
    spin_guard const guard(lock());
    Any array = resolve_if_weak(byte_array_);
    if (!array) {
        array = make_object<object_value_byte_array_slice>(bytes_, owner());
        expired = std::exchange(byte_array_, object_value_weak_ref::create(array));
    }
    return {unchecked, std::move(array)};
}

object_value_string_u16 const& object_value_string_u8::u16_form() const {
    return utf16_.get(lock(), [&] {
        auto text = object_value_string_u16::create(converted_length<char16_t>(unit_span(bytes_)));
        // For valid text the count equals the room, also when both are 0. Invalid text gets an
        // empty form, which `is_bytes_only` relies on.
        bool const is_valid = convert_utf(unit_span(bytes_), text->own_units()) == text->units().size();
        return is_valid ? text : object_value_string_u16::create(0);
    });
}

// Does not go through `sliced`, which would convert to UTF-16; the stretch counts bytes here.
string_ptr object_value_string_u8::trimmed(trim_ends ends) const {
    sequence::stretch const rest = trimmed_stretch(bytes_, ends);
    if (rest.length == 0) return empty_string();
    if (rest.length == bytes_.size()) return self();
    return {unchecked, make_object<object_value_string_u8_slice>(*this, rest.start, rest.length)};
}

string_ptr object_value_string_u8::reversed() const {
    if (bytes_.empty() || first_character_length(bytes_) == bytes_.size()) return self();
    return reverse_characters(bytes_, make_utf8_string);
}

string_ptr object_value_string_u8::replaced(char16_t before, char16_t after) const {
    // Two ASCII units swap byte for byte without touching longer sequences. Others go by UTF-16,
    // since turning 'a' into 'é' would need two bytes in place of one.
    if (before >= kFirstNonAscii || after >= kFirstNonAscii) return object_value_string::replaced(before, after);
    if (bytes_.find(static_cast<char>(before)) == bytes_.npos) return self();
    return replace_unit(bytes_, static_cast<char>(before), static_cast<char>(after), make_utf8_string);
}

// A zero follows the slice only if it reaches a terminated end: of "hello", start 2 and length 3
// do, as 2 + 3 == 5, while start 0 and length 2 are followed by 'l'.
object_value_string_u16_slice::object_value_string_u16_slice(object_value_string_u16 const& whole, size_t start,
                                                             size_t length)
    : object_value_string_u16(whole.units().substr(start, length)),
      terminated_(start + length == whole.units().size() && whole.has_u16_implicit_null_terminator()),
      owner_(Any::share(&whole.owner())) {}

object_value_string_u8_slice::object_value_string_u8_slice(object_value_string_u8 const& whole, size_t start,
                                                           size_t length)
    : object_value_string_u8(whole.u8().substr(start, length)),
      terminated_(start + length == whole.u8_length() && whole.has_u8_implicit_null_terminator()),
      owner_(Any::share(&whole.owner())) {}

}  // namespace quor::internal
