#include "quor/core/bytes/ByteArray.h"

#include <algorithm>
#include <cstring>

#include "quor/core/bytes/byte_array_builder.h"
#include "quor/core/bytes/object_value_byte_array.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/split_and_join.h"
#include "quor/core/text/text_makers.h"

namespace quor {

using namespace internal;

namespace {

ByteArray as_bytes(Any array) noexcept { return as_handle<ByteArray>(std::move(array)); }

/// An empty handle, as a failed cast gives, reads as the empty array.
object_value_byte_array const& object_of(ByteArray const& bytes) noexcept {
    return bytes ? bytes.object<object_value_byte_array>() : *g_value_bytearray_empty;
}

size_t usable_length(void const* bytes, int64_t length) {
    return bytes && length > 0 ? static_cast<size_t>(length) : 0;
}

std::string_view view_of(unsigned char const& byte) { return {reinterpret_cast<char const*>(&byte), 1}; }

int64_t find_from(std::string_view bytes, std::string_view sub, int64_t from) {
    return sequence::find(bytes, sub, static_cast<size_t>(std::max<int64_t>(normalise(from, bytes.size()), 0)));
}

ByteArray pad(ByteArray const& bytes, sequence::side where, int64_t width, unsigned char fill) {
    if (width <= bytes.length()) return bytes;
    return as_bytes(
        sequence::padded(bytes.view(), where, static_cast<size_t>(width), static_cast<char>(fill), make_byte_array));
}

ByteArray replace(ByteArray const& bytes, std::string_view before, std::string_view after) {
    if (sequence::find(bytes.view(), before) == sequence::kNotFound) return bytes;
    return as_bytes(sequence::replaced(bytes.view(), before, after, make_byte_array));
}

}  // namespace

ByteArray::ByteArray() noexcept : handle(unchecked, adopt(g_value_bytearray_empty)) {}

ByteArray::ByteArray(char const* text)
    : handle(unchecked, text ? object_value_byte_array_with_null::create(text) : adopt(g_value_bytearray_empty)) {}

ByteArray::ByteArray(unsigned char const* bytes, int64_t length)
    : handle(unchecked, object_value_byte_array::create(bytes, usable_length(bytes, length))) {}

ByteArray::ByteArray(int64_t count, unsigned char byte)
    : handle(unchecked,
             sequence::repeated(view_of(byte), static_cast<size_t>(std::max<int64_t>(count, 0)), make_byte_array)) {}

ByteArray ByteArray::fromRawDataUnsafe(char const* text) {
    return operator""_bytea(text, text ? std::strlen(text) : 0);
}

ByteArray ByteArray::fromRawDataUnsafe(unsigned char const* bytes, int64_t length) {
    return as_bytes(make_object<object_value_byte_array>(
        std::string_view(reinterpret_cast<char const*>(bytes), usable_length(bytes, length))));
}

ByteArray literals::operator""_bytea(char const* text, size_t length) {
    return as_bytes(make_object<object_value_byte_array_with_null>(text ? std::string_view(text, length) : ""));
}

std::string_view ByteArray::view() const noexcept { return object_of(*this).bytes(); }
bool ByteArray::isView() const noexcept { return object_of(*this).is_view(); }
bool ByteArray::isNullTerminated() const noexcept {
    return object_of(*this).has_implicit_null_terminator() || view().ends_with('\0');
}

bool ByteArray::isPrintableAscii() const noexcept {
    return std::ranges::all_of(view(), [](char byte) { return byte >= ' ' && byte <= '~'; });
}

bool ByteArray::isValidUtf8() const noexcept { return validate_utf8(view()); }
bool ByteArray::isValidUtf16() const noexcept {
    return length() % 2 == 0 && validate_utf16({data(), view().size() / 2});
}

ByteArray ByteArray::deepClone() const { return isView() ? ByteArray(data(), length()) : *this; }

ByteArray ByteArray::asNullTerminated() const {
    return isNullTerminated() ? *this : as_bytes(object_value_byte_array_with_null::create(view()));
}

unsigned char ByteArray::atOr(int64_t index, unsigned char fallback) const noexcept {
    return static_cast<unsigned char>(sequence::at_or(view(), index, static_cast<char>(fallback)));
}

int64_t ByteArray::count(unsigned char byte) const noexcept {
    return std::ranges::count(view(), static_cast<char>(byte));
}
int64_t ByteArray::count(ByteArray const& sub) const noexcept {
    return static_cast<int64_t>(sequence::count(view(), sub.view()));
}
int64_t ByteArray::indexOf(unsigned char byte, int64_t from) const noexcept {
    return find_from(view(), view_of(byte), from);
}

int64_t ByteArray::indexOf(ByteArray const& sub, int64_t from) const noexcept {
    return sub.isEmpty() ? from : find_from(view(), sub.view(), from);
}

int64_t ByteArray::lastIndexOf(unsigned char byte, int64_t from) const noexcept {
    return sequence::find_last(view(), view_of(byte), from);
}

int64_t ByteArray::lastIndexOf(ByteArray const& sub, int64_t from) const noexcept {
    return sequence::find_last(view(), sub.view(), from);
}

ByteArray ByteArray::sliced(int64_t start) const { return sliced(start, sequence::kMaxLength); }

ByteArray ByteArray::sliced(int64_t start, int64_t stop) const {
    sequence::stretch const part = sequence::slice(view().size(), start, stop);
    if (part.length == 0) return {};
    return as_bytes(
        make_object<object_value_byte_array_slice>(view().substr(part.start, part.length), object_of(*this).owner()));
}

List<ByteArray> ByteArray::split(unsigned char separator) const {
    return pieces_of<ByteArray>(*this, view(), view_of(separator));
}
List<ByteArray> ByteArray::split(ByteArray const& separator) const {
    return pieces_of<ByteArray>(*this, view(), separator.view());
}
List<NonEmpty<ByteArray>> ByteArray::splitSkipEmpty(unsigned char separator) const {
    return pieces_of<NonEmpty<ByteArray>>(*this, view(), view_of(separator));
}
List<NonEmpty<ByteArray>> ByteArray::splitSkipEmpty(ByteArray const& separator) const {
    return pieces_of<NonEmpty<ByteArray>>(*this, view(), separator.view());
}

ByteArray ByteArray::join(I_Iterable<Union<UInt8, ByteArray>> const& parts) const {
    return join_with<byte_array_builder, unsigned char>(*this, parts);
}

ByteArray ByteArray::paddedLeft(int64_t width, unsigned char fill) const {
    return pad(*this, sequence::side::left, width, fill);
}
ByteArray ByteArray::paddedRight(int64_t width, unsigned char fill) const {
    return pad(*this, sequence::side::right, width, fill);
}

ByteArray ByteArray::repeated(int64_t count) const {
    if (count < 1) return {};
    return isEmpty() ? *this : as_bytes(sequence::repeated(view(), static_cast<size_t>(count), make_byte_array));
}

ByteArray ByteArray::replaced(unsigned char before, unsigned char after) const {
    return replace(*this, view_of(before), view_of(after));
}
ByteArray ByteArray::replaced(unsigned char before, ByteArray const& after) const {
    return replace(*this, view_of(before), after.view());
}
ByteArray ByteArray::replaced(ByteArray const& before, unsigned char after) const {
    return replace(*this, before.view(), view_of(after));
}
ByteArray ByteArray::replaced(ByteArray const& before, ByteArray const& after) const {
    return replace(*this, before.view(), after.view());
}

ByteArray ByteArray::reversed() const {
    if (length() <= 1) return *this;
    return as_bytes(make_byte_array(view().size(), [&](char* out) { std::ranges::reverse_copy(view(), out); }));
}

}  // namespace quor
