/*
 * Turns the parts recorded by string_builder and byte_array_builder into one string or byte array.
 * The append methods store each piece with its length, and build passes the parts and their total
 * to the assemble overload for their type. That allocates the result once and lets a part_writer
 * fill it, except where a single string part can be returned without copying.
 */
#include "quor/core/text/sequence_builder.h"

#include "quor/core/bytes/byte_array_builder.h"
#include "quor/core/error/Error.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/text/text_makers.h"

namespace quor {
namespace internal {
namespace {

/// Writes the units of a part and moves on.
template <class Unit>
struct part_writer {
    Unit* out;

    void operator()(Unit unit) { *out++ = unit; }
    void operator()(std::basic_string_view<Unit> units) { out += units.copy(out, units.size()); }
    // Relies on string_builder::append, which stores plain strings, for the object to be an
    // object_value_string.
    void operator()(String const& text) { out = text.object<object_value_string>().copy_u16(out); }
    void operator()(ByteArray const& bytes) { (*this)(bytes.view()); }
};

template <class Part, class Make>
Any concatenate(small_vector<Part, 4> const& parts, size_t total, Make make) {
    // The buffer is sized by total and the writer checks no bounds, so total must equal the sum of
    // the lengths of the parts.
    return make(total, [&]<class Unit>(Unit* out) {
        // One writer serves all parts, as its out pointer carries the position from one to the
        // next.
        part_writer<Unit> writer{out};
        for (Part const& part : parts) std::visit(writer, part);
    });
}

String assemble(small_vector<string_builder::part, 4> const& parts, size_t total) {
    // A lone string is returned as it is and lone borrowed units are wrapped in place; a lone
    // character still goes through concatenate.
    if (parts.size() == 1) {
        if (auto const* text = std::get_if<String>(&parts.front())) return *text;
        if (auto const* literal = std::get_if<std::u16string_view>(&parts.front()))
            return String::fromRawDataUnsafe(literal->data(), literal->size());
    }
    return as_string(concatenate(parts, total, make_utf16_string));
}

ByteArray assemble(small_vector<byte_array_builder::part, 4> const& parts, size_t total) {
    return as_handle<ByteArray>(concatenate(parts, total, make_byte_array));
}

}  // namespace

template <class Handle, class Unit>
Handle sequence_builder<Handle, Unit>::build() const {
    if (total_ == 0) return {};
    // The parts are replaced after assemble succeeds, so an exception leaves them intact. The
    // total stays valid, because the result has the same length.
    Handle result = assemble(parts_, total_);
    parts_.clear();
    parts_.emplace_back(result);
    return result;
}

// The body of build is in this file, so both versions must be instantiated here for other files to
// link.
template class sequence_builder<String, char16_t>;
template class sequence_builder<ByteArray, char>;

}  // namespace internal

string_builder& string_builder::append(String text) {
    // The part is the plain string with its own length: a script could change `toString` or `__len__` before the build.
    if (!text.is(internal::object_kind::string)) text = internal::plain_string(text).handle();
    size_t const length = text.object<internal::object_value_string>().u16_length();
    add(std::move(text), length);
    return *this;
}

string_builder& string_builder::append(char16_t unit) {
    add(unit, 1);
    return *this;
}

string_builder& string_builder::append(char16_t const* text, size_t length) {
    return append(String::fromUtf16(text, static_cast<int64_t>(length)));
}

// An exception leaving a noexcept function would end the program, so a failed build is returned as
// an Error value.
string_builder::operator Any() && noexcept try { return build(); } catch (...) {
    return Error::fromCurrentException();
}

byte_array_builder& byte_array_builder::append(ByteArray bytes) {
    // The size is read first because the next line moves bytes away.
    size_t const length = bytes.view().size();
    add(std::move(bytes), length);
    return *this;
}

byte_array_builder& byte_array_builder::append(unsigned char byte) {
    add(static_cast<char>(byte), 1);
    return *this;
}

byte_array_builder& byte_array_builder::append(char const* bytes, size_t length) {
    return append(ByteArray(reinterpret_cast<unsigned char const*>(bytes), static_cast<int64_t>(length)));
}

}  // namespace quor
