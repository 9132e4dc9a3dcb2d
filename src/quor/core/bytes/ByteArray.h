#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/scalars/ranged_integers.h"
#include "quor/core/bytes/hash_bytes.h"
#include "quor/core/text/NonEmpty.h"

namespace quor {

/// An immutable sequence of bytes, which may or may not be null-terminated, in its own memory or in somebody else's.
///
/// A negative position counts from the end; one that is out of range gives a neutral result, never a failure.
/// Slices share the array's bytes. Pointers and views stay valid while any handle holds the object.
class ByteArray : public internal::handle<ByteArray, I_Sequence<UInt8>, I_Cloneable, I_Immutable> {
public:
    class Base64Options;

    using handle::handle;

    /// The shared empty byte array.
    ByteArray() noexcept;

    /// A copy of the text, with a terminator that the length does not count.
    ByteArray(char const* text);
    ByteArray(unsigned char const* bytes, int64_t length);
    ByteArray(int64_t count, unsigned char byte);

    // These copy nothing: the bytes must stay alive and unchanged for as long as the array and its slices do.
    static ByteArray fromRawDataUnsafe(char const* text);
    static ByteArray fromRawDataUnsafe(unsigned char const* bytes, int64_t length);

    // Both skip white space, and report bad input as an Error. Base64 may use either alphabet and omit its padding.
    static Result<ByteArray> fromBase64(ByteArray const& text) noexcept;
    static Result<ByteArray> fromHex(ByteArray const& text) noexcept;
    template <std::derived_from<String> T>
    static Result<ByteArray> fromBase64(T const& text) {
        return fromBase64(text.toUtf8());
    }
    template <std::derived_from<String> T>
    static Result<ByteArray> fromHex(T const& text) {
        return fromHex(text.toUtf8());
    }

    String toBase64() const;
    String toBase64(Base64Options const& options) const;

    /// Two upper-case digits for each byte.
    String toHex() const;

    unsigned char const* data() const noexcept { return reinterpret_cast<unsigned char const*>(view().data()); }
    std::string_view view() const noexcept;
    int64_t length() const noexcept { return static_cast<int64_t>(view().size()); }
    bool isEmpty() const noexcept { return view().empty(); }

    /// True unless the bytes lie in the array's own memory.
    bool isView() const noexcept;

    /// True when the last byte is 0, or a 0 is known to follow it.
    bool isNullTerminated() const noexcept;
    bool isPrintableAscii() const noexcept;
    bool isValidUtf8() const noexcept;
    bool isValidUtf16() const noexcept;

    // Each gives this very array if that will do.
    ByteArray clone() const noexcept { return *this; }
    ByteArray deepClone() const;
    ByteArray asNullTerminated() const;

    unsigned char at(int64_t index) const noexcept { return atOr(index, 0); }
    unsigned char atOr(int64_t index, unsigned char fallback) const noexcept;

    // Occurrences do not overlap, and a search that fails gives -1. An empty array is contained, and `indexOf` finds
    // it at `from`; for the other operations it occurs nowhere.
    bool contains(unsigned char byte) const noexcept { return indexOf(byte) >= 0; }
    bool contains(ByteArray const& sub) const noexcept { return indexOf(sub) >= 0; }
    int64_t count(unsigned char byte) const noexcept;
    int64_t count(ByteArray const& sub) const noexcept;
    int64_t indexOf(unsigned char byte, int64_t from = 0) const noexcept;
    int64_t indexOf(ByteArray const& sub, int64_t from = 0) const noexcept;
    int64_t lastIndexOf(unsigned char byte, int64_t from = -1) const noexcept;
    int64_t lastIndexOf(ByteArray const& sub, int64_t from = -1) const noexcept;
    bool startsWith(unsigned char byte) const noexcept { return view().starts_with(static_cast<char>(byte)); }
    bool startsWith(ByteArray const& prefix) const noexcept { return view().starts_with(prefix.view()); }
    bool endsWith(unsigned char byte) const noexcept { return view().ends_with(static_cast<char>(byte)); }
    bool endsWith(ByteArray const& suffix) const noexcept { return view().ends_with(suffix.view()); }

    // A start out of range gives the empty array; the stop is clipped.
    ByteArray sliced(int64_t start) const;
    ByteArray sliced(int64_t start, int64_t stop) const;

    List<ByteArray> split(unsigned char separator) const;
    List<ByteArray> split(ByteArray const& separator) const;
    List<NonEmpty<ByteArray>> splitSkipEmpty(unsigned char separator) const;
    List<NonEmpty<ByteArray>> splitSkipEmpty(ByteArray const& separator) const;

    /// Bytes and arrays with this array between them. Throws the Error of a part that cannot be converted.
    ByteArray join(I_Iterable<Union<UInt8, ByteArray>> const& parts) const;

    ByteArray paddedLeft(int64_t width, unsigned char fill = ' ') const;
    ByteArray paddedRight(int64_t width, unsigned char fill = ' ') const;
    ByteArray repeated(int64_t count) const;
    ByteArray replaced(unsigned char before, unsigned char after) const;
    ByteArray replaced(unsigned char before, ByteArray const& after) const;
    ByteArray replaced(ByteArray const& before, unsigned char after) const;
    ByteArray replaced(ByteArray const& before, ByteArray const& after) const;
    ByteArray reversed() const;

    bool operator==(ByteArray const& other) const noexcept { return view() == other.view(); }

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::byte_array}};
    static internal::native_class definition;

    static inline constinit meta_method<ByteArray> const $asNullTerminated{"asNullTerminated"};
    static inline constinit meta_method<Boolean> const $endsWith{"endsWith"};
    static inline constinit meta_method<ByteArray> const $fromBase64{"fromBase64"};
    static inline constinit meta_method<ByteArray> const $fromHex{"fromHex"};
    static inline constinit meta_method<ByteArray> const $join{"join"};
    static inline constinit meta_method<ByteArray> const $paddedLeft{"paddedLeft"};
    static inline constinit meta_method<ByteArray> const $paddedRight{"paddedRight"};
    static inline constinit meta_method<ByteArray> const $repeated{"repeated"};
    static inline constinit meta_method<ByteArray> const $replaced{"replaced"};
    static inline constinit meta_method<ByteArray> const $reversed{"reversed"};
    static inline constinit meta_method<List<ByteArray>> const $split{"split"};
    static inline constinit meta_method<List<NonEmpty<ByteArray>>> const $splitSkipEmpty{"splitSkipEmpty"};
    static inline constinit meta_method<Boolean> const $startsWith{"startsWith"};
    static inline constinit meta_method<String> const $toBase64{"toBase64"};
    static inline constinit meta_method<String> const $toHex{"toHex"};
    static inline constinit meta_property<Boolean> const $$isNullTerminated{"isNullTerminated"};
    static inline constinit meta_property<Boolean> const $$isPrintableAscii{"isPrintableAscii"};
    static inline constinit meta_property<Boolean> const $$isValidUtf8{"isValidUtf8"};
    static inline constinit meta_property<Boolean> const $$isValidUtf16{"isValidUtf16"};
    static inline constinit meta_property<Boolean> const $$isView{"isView"};
};

inline namespace literals {

/// A byte array over the literal itself.
ByteArray operator""_bytea(char const* text, size_t length);

}  // namespace literals
}  // namespace quor

template <>
struct std::hash<quor::ByteArray> {
    size_t operator()(quor::ByteArray const& bytes) const noexcept {
        return quor::internal::hash_bytes(bytes.data(), bytes.view().size());
    }
};
