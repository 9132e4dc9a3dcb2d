/*
 * Turns raw units, standard strings and byte arrays into `String` and back. Most inputs are first
 * reduced to a `unit_span`, in which a null pointer becomes an empty span. The `from` functions
 * then pass the span to `copied`, which does not check it here, while the `tryFrom` functions pass
 * it to `validated`, which returns an Error for malformed units and otherwise ends in `copied`
 * too. The raw-data functions build literal or view objects instead. Output starts from the UTF-8
 * or UTF-16 form that `plain_string` supplies.
 */
#include <cstring>

#include "quor/core/bytes/ByteArray.h"
#include "quor/core/error/Error.h"
#include "quor/core/text/String.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/text_makers.h"

namespace quor {

using namespace internal;

namespace {

// Wide units are handed on as char32_t without conversion, so the two types must have the same
// size. With a 16-bit wchar_t, surrogate halves would be read as whole code points.
static_assert(sizeof(wchar_t) == sizeof(char32_t), "wide text is UTF-32");

// Maps wchar_t to char32_t so that wide text shares the UTF-32 overloads below; other unit types
// stay as they are.
template <class Char>
using unit_of = std::conditional_t<std::is_same_v<Char, wchar_t>, char32_t, Char>;

template <class Char>
unit_span<unit_of<Char>> counted(Char const* text, int64_t length) {
    // The length counts units, not characters. A null pointer or a negative length gives an empty
    // span, so -1 means no text and not "up to the zero". Otherwise the caller must provide that
    // many readable units.
    return {text, text && length > 0 ? static_cast<size_t>(length) : 0};
}

template <class Char>
unit_span<unit_of<Char>> terminated(Char const* text) {
    // `length` requires a real pointer, hence the test before it.
    return {text, text ? std::char_traits<Char>::length(text) : 0};
}

template <class Char>
unit_span<unit_of<Char>> whole(std::basic_string<Char> const& text) {
    return {text.data(), text.size()};
}

/// The complete units in the bytes, less one final NUL.
template <class Unit>
unit_span<Unit> units_in(ByteArray const& bytes) {
    // The division drops an incomplete unit at the end: 7 bytes read as char16_t give 3 units, and
    // the last byte is ignored.
    unit_span<Unit> const units(bytes.data(), bytes.view().size() / sizeof(Unit));
    // The size test comes first because `size() - 1` would wrap around for an empty span. Just one
    // NUL goes: of two final zeros, the first stays in the text.
    bool const ends_with_nul = units.size() > 0 && units[units.size() - 1] == 0;
    return {units.bytes(), units.size() - ends_with_nul};
}

// `make` gets the size in units and a callback that fills the storage it is given; the copy itself
// counts bytes, hence the factor `sizeof(Unit)`. With memcpy the source units need no alignment,
// which matters for spans laid over a byte array.
template <class Unit, class Make>
String copy_with(unit_span<Unit> text, Make make) {
    return as_string(make(text.size(), [&](Unit* out) { std::memcpy(out, text.bytes(), text.size() * sizeof(Unit)); }));
}

String copied(unit_span<char> text) { return copy_with(text, make_utf8_string); }
String copied(unit_span<char16_t> text) { return copy_with(text, make_utf16_string); }

// `Stored` is the encoding of the result. It is UTF-16 unless the caller names another, as the
// unchecked wide-string functions do with `char`.
template <class Stored = char16_t>
String copied(unit_span<char32_t> text) {
    return text.size() == 0 ? String() : String(converted<Stored>(text));
}

// The unit size picks the message, so wide text is reported as UTF-32.
template <class Unit>
Error invalid_text() {
    return Error(sizeof(Unit) == 1   ? "Invalid UTF-8 data."
                 : sizeof(Unit) == 2 ? "Invalid UTF-16 data."
                                     : "Invalid UTF-32 data.");
}

bool is_valid(unit_span<char> text) { return validate_utf8(text); }
bool is_valid(unit_span<char16_t> text) { return validate_utf16(text); }
bool is_valid(unit_span<char32_t> text) { return validate_utf32(text); }

// The check runs before anything is copied. UTF-32 and wide text that passes is stored as UTF-16,
// the default of `copied`.
template <class Unit>
Result<String> validated(unit_span<Unit> text) {
    if (!is_valid(text)) return invalid_text<Unit>();
    return copied(text);
}

template <class Unit>
Result<String> validated(ByteArray const& bytes) {
    // This has to come before `units_in`, which would silently drop the odd bytes: 7 bytes are an
    // error here, but 3 units for `fromUtf16`. A final NUL is taken off before the units are
    // validated.
    if (bytes.view().size() % sizeof(Unit) != 0) return invalid_text<Unit>();
    return validated(units_in<Unit>(bytes));
}

// The units go out in the machine's own byte order with no byte order mark added. The length is in
// bytes, so 3 units of UTF-16 make 6.
template <class Unit>
ByteArray bytes_of(std::basic_string_view<Unit> units) {
    return {reinterpret_cast<unsigned char const*>(units.data()), static_cast<int64_t>(units.size() * sizeof(Unit))};
}

}  // namespace

String String::fromUtf8(char const* text) { return copied(terminated(text)); }
String String::fromUtf8(char const* text, int64_t length) { return copied(counted(text, length)); }
String String::fromUtf8(std::string const& text) { return copied(whole(text)); }
String String::fromUtf8(ByteArray const& bytes) { return copied(units_in<char>(bytes)); }

String String::fromUtf16(char16_t const* text) { return copied(terminated(text)); }
String String::fromUtf16(char16_t const* text, int64_t length) { return copied(counted(text, length)); }
String String::fromUtf16(std::u16string const& text) { return text; }
String String::fromUtf16(ByteArray const& bytes) { return copied(units_in<char16_t>(bytes)); }

String String::fromUtf32(char32_t const* text) { return copied(terminated(text)); }
String String::fromUtf32(char32_t const* text, int64_t length) { return copied(counted(text, length)); }
String String::fromUtf32(std::u32string const& text) { return copied(whole(text)); }
String String::fromUtf32(ByteArray const& bytes) { return copied(units_in<char32_t>(bytes)); }

// Naming `char` selects the template overload and stores wide text as UTF-8.
String String::fromWideString(wchar_t const* text) { return copied<char>(terminated(text)); }
String String::fromWideString(wchar_t const* text, int64_t length) { return copied<char>(counted(text, length)); }
String String::fromStdWString(std::wstring const& text) { return copied<char>(whole(text)); }

Result<String> String::tryFromUtf8(char const* text) { return validated(terminated(text)); }
Result<String> String::tryFromUtf8(char const* text, int64_t length) { return validated(counted(text, length)); }
Result<String> String::tryFromUtf8(std::string const& text) {
    // Empty input has nothing to validate and goes straight to the `String` constructor.
    return text.empty() ? String(text) : validated(whole(text));
}
Result<String> String::tryFromUtf8(ByteArray const& bytes) { return validated<char>(bytes); }

Result<String> String::tryFromUtf16(char16_t const* text) { return validated(terminated(text)); }
Result<String> String::tryFromUtf16(char16_t const* text, int64_t length) { return validated(counted(text, length)); }
Result<String> String::tryFromUtf16(std::u16string const& text) { return validated(whole(text)); }
Result<String> String::tryFromUtf16(ByteArray const& bytes) { return validated<char16_t>(bytes); }

Result<String> String::tryFromUtf32(char32_t const* text) { return validated(terminated(text)); }
Result<String> String::tryFromUtf32(char32_t const* text, int64_t length) { return validated(counted(text, length)); }
Result<String> String::tryFromUtf32(std::u32string const& text) { return validated(whole(text)); }
Result<String> String::tryFromUtf32(ByteArray const& bytes) { return validated<char32_t>(bytes); }

Result<String> String::tryFromWideString(wchar_t const* text) { return validated(terminated(text)); }
Result<String> String::tryFromWideString(wchar_t const* text, int64_t length) {
    return validated(counted(text, length));
}

// The length is found by scanning to the first zero, and a null pointer counts as length 0. The
// result is the same kind of object as a `_string` literal.
String String::fromRawDataUnsafe(char const* text) { return operator""_string(text, terminated(text).size()); }
String String::fromRawDataUnsafe(char16_t const* text) { return operator""_string(text, terminated(text).size()); }

// A view of the caller's memory is handed over, with no copy made here. `counted` serves just to
// turn a null pointer or a negative length into 0.
String String::fromRawDataUnsafe(char const* text, int64_t length) {
    return as_string(make_object<object_value_string_u8_view>(std::string_view(text, counted(text, length).size())));
}

// The length is unsigned here, so a null pointer is the one case to catch.
String String::fromRawDataUnsafe(char16_t const* text, size_t length) {
    return as_string(make_object<object_value_string_u16_view>(std::u16string_view(text, text ? length : 0)));
}

String literals::operator""_string(char const* text, size_t length) {
    return as_string(object_value_string_u8::create_literal(text, length));
}

String literals::operator""_string(char16_t const* text, size_t length) {
    return as_string(object_value_string_u16::create_literal(text, length));
}

ByteArray String::toUtf8() const { return as_handle<ByteArray>(plain_string(*this)->u8_as_bytearray()); }
ByteArray String::toUtf16() const { return bytes_of(plain_string(*this)->u16()); }
// Goes through the UTF-32 conversion below; the temporary string lives until the byte array has
// been constructed.
ByteArray String::toUtf32() const { return bytes_of<char32_t>(operator std::u32string()); }

// The temporary `plain_string` lasts to the end of the full expression, so the view taken from it
// is still valid while the standard string copies it.
std::string String::toStdString() const { return std::string(plain_string(*this)->u8()); }
String::operator std::u16string() const { return std::u16string(plain_string(*this)->u16()); }
String::operator std::u32string() const { return converted<char32_t>(unit_span(plain_string(*this)->u8())); }

// The iterator pair converts unit by unit, as char32_t and wchar_t are distinct types even when
// equal in size.
String::operator std::wstring() const {
    std::u32string const code_points = *this;
    return {code_points.begin(), code_points.end()};
}

}  // namespace quor
