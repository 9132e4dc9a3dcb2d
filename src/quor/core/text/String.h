#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/scalars/ranged_integers.h"
#include "quor/core/text/NonEmpty.h"

namespace quor {

/// Immutable text: a sequence of UTF-16 code units, in which all positions and lengths are counted.
///
/// A negative position counts from the end; one that is out of range gives a neutral result, never a failure. Text
/// that is invalid in its own encoding is stored unchanged, and converts to nothing. Slices share the string's text;
/// one of the whole text is the string itself. Pointers and views stay valid while any handle holds the object.
///
/// The handle may also hold an instance of a class derived from String, which stands for what its `toString` gives at
/// the time. Such an instance keeps only its latest texts alive: call `toString` once, and use what it gave.
class String : public internal::handle<String, I_Sequence<UInt16>, I_Cloneable, I_Immutable> {
public:
    using handle::handle;

    /// The shared empty string.
    String() noexcept;

    /// A copy of UTF-8, UTF-16, UTF-32 or wide text. A null pointer is the empty text.
    template <internal::native_text T>
    String(T const& text) : handle(internal::unchecked, Any(text)) {}
    explicit String(char const* text, int64_t length) : String(fromUtf8(text, length)) {}
    explicit String(char16_t const* text, int64_t length) : String(fromUtf16(text, length)) {}
    explicit String(char32_t const* text, int64_t length) : String(fromUtf32(text, length)) {}
    explicit String(wchar_t const* text, int64_t length) : String(fromWideString(text, length)) {}
    String(size_t count, char16_t unit);

    // These copy without validating; invalid UTF-32 gives an empty text. One final NUL of a byte array is dropped.
    static String fromUtf8(char const* text);
    static String fromUtf8(char const* text, int64_t length);
    static String fromUtf8(std::string const& text);
    static String fromUtf8(ByteArray const& bytes);
    static String fromUtf16(char16_t const* text);
    static String fromUtf16(char16_t const* text, int64_t length);
    static String fromUtf16(std::u16string const& text);
    static String fromUtf16(ByteArray const& bytes);
    static String fromUtf32(char32_t const* text);
    static String fromUtf32(char32_t const* text, int64_t length);
    static String fromUtf32(std::u32string const& text);
    static String fromUtf32(ByteArray const& bytes);
    static String fromWideString(wchar_t const* text);
    static String fromWideString(wchar_t const* text, int64_t length);
    static String fromStdWString(std::wstring const& text);

    // The same, but invalid text gives an Error.
    static Result<String> tryFromUtf8(char const* text);
    static Result<String> tryFromUtf8(char const* text, int64_t length);
    static Result<String> tryFromUtf8(std::string const& text);
    static Result<String> tryFromUtf8(ByteArray const& bytes);
    static Result<String> tryFromUtf16(char16_t const* text);
    static Result<String> tryFromUtf16(char16_t const* text, int64_t length);
    static Result<String> tryFromUtf16(std::u16string const& text);
    static Result<String> tryFromUtf16(ByteArray const& bytes);
    static Result<String> tryFromUtf32(char32_t const* text);
    static Result<String> tryFromUtf32(char32_t const* text, int64_t length);
    static Result<String> tryFromUtf32(std::u32string const& text);
    static Result<String> tryFromUtf32(ByteArray const& bytes);
    static Result<String> tryFromWideString(wchar_t const* text);
    static Result<String> tryFromWideString(wchar_t const* text, int64_t length);

    // These copy nothing: the text must stay alive and unchanged for as long as the string and its slices do.
    static String fromRawDataUnsafe(char const* text);
    static String fromRawDataUnsafe(char const* text, int64_t length);
    static String fromRawDataUnsafe(char16_t const* text);
    static String fromRawDataUnsafe(char16_t const* text, size_t length);

    /// Lower-case digits. A base outside 2 to 36 throws the invalid-argument Error.
    static String fromInteger(int64_t value, int base = 10);

    /// At most six decimals, and no zero before the point of a positive number: ".5", "-0.5", "100".
    static String fromFloat(double value);

    char16_t const* data() const { return view().data(); }
    char const* dataUtf8() const { return viewUtf8().data(); }  ///< Not always followed by a NUL.
    char const* c_str() const;
    std::u16string_view view() const;
    std::string_view viewUtf8() const;

    /// The object's own `__len__` has a say in it, so measure `data()` with `view()` instead.
    int64_t length() const;
    size_t lengthUtf8() const;
    bool isEmpty() const;

    /// True when a NUL follows the units of `data()`.
    bool isNullTerminated() const;

    /// True unless the string is a UTF-16 copy of its own.
    bool isView() const;

    /// The plain string that the handle stands for. Throws `std::logic_error` for an instance without `toString`.
    String toString() const;
    String clone() const;

    /// A string that depends on no other object and on no caller's memory.
    Result<String> deepClone() const;

    /// Shares the string's bytes, which a NUL follows.
    ByteArray toUtf8() const;
    ByteArray toUtf16() const;
    ByteArray toUtf32() const;
    std::string toStdString() const;
    operator std::string() const { return toStdString(); }
    operator std::u16string() const;
    operator std::u32string() const;
    operator std::wstring() const;
    operator std::string_view() const& { return viewUtf8(); }
    operator std::u16string_view() const& { return view(); }
    operator std::string_view() const&& = delete;
    operator std::u16string_view() const&& = delete;

    // These read the number at the start of the text, whatever the locale. An integer may be hexadecimal: "0x1F".
    Result<Integer> toInteger() const;
    Result<Tuple<Integer, String>> toIntegerAndTail() const;
    Result<Float> toFloat() const;
    Result<Tuple<Float, String>> toFloatAndTail() const;

    /// The text with the values in place of "{}" (the next one) and "{2}" (a numbered one); "{{" is one brace.
    /// A string goes in as it is, None and a missing value as nothing, and any other in its display form.
    template <class... Args>
    String arg(Args const&... values) const {
        std::initializer_list<Any> const list{Any(values)...};
        return is(internal::object_kind::string) ? argImplBuiltin(list) : argImplMethod(list);
    }
    String argWith(I_Iterable<Any> const& values) const;

    char16_t at(int64_t index) const { return atOr(index, u'\0'); }
    char16_t atOr(int64_t index, char16_t fallback) const;

    // An empty text occurs nowhere, and occurrences do not overlap. A search that fails gives -1.
    bool contains(char16_t unit) const { return indexOf(unit) >= 0; }
    bool contains(String const& text) const { return indexOf(text) >= 0; }
    int64_t count(char16_t unit) const;
    int64_t count(String const& text) const;
    int64_t indexOf(char16_t unit, int64_t from = 0) const;
    int64_t indexOf(String const& text, int64_t from = 0) const;
    int64_t lastIndexOf(char16_t unit, int64_t from = -1) const;
    int64_t lastIndexOf(String const& text, int64_t from = -1) const;

    // Every string starts and ends with an empty text, and with a null pointer.
    bool startsWith(char16_t unit) const;
    bool startsWith(char const* text) const;
    bool startsWith(char16_t const* text) const;
    bool startsWith(String const& text) const;
    bool endsWith(char16_t unit) const;
    bool endsWith(char const* text) const;
    bool endsWith(char16_t const* text) const;
    bool endsWith(String const& text) const;

    /// '?' stands for one code unit and '*' for any run of them.
    bool matchesWildcard(String const& pattern) const;

    /// -1, 0 or 1, ignoring case, and comparing a number at the very end by its value.
    int64_t compareNatural(String const& other) const;

    // A start out of range gives the empty string; the end is clipped.
    String sliced(int64_t start) const;
    String sliced(int64_t start, int64_t end) const;
    String substr(int64_t start, int64_t count) const;

    /// The fields `start` to `end`, both included, with the separators between them.
    String section(char16_t separator, int64_t start, int64_t end = -1) const;

    List<String> split(char16_t separator) const;
    List<String> split(String const& separator) const;
    List<NonEmpty<String>> splitSkipEmpty(char16_t separator) const;
    List<NonEmpty<String>> splitSkipEmpty(String const& separator) const;

    /// Texts and code units with this string between them. Throws the Error of an item that cannot be converted.
    String join(I_Iterable<Union<Int8, UInt16, String>> const& items) const;

    String repeated(int64_t count) const;
    String paddedLeft(int64_t width, char16_t fill = u' ') const;
    String paddedRight(int64_t width, char16_t fill = u' ') const;
    String replaced(char16_t before, char16_t after) const;
    String replaced(char16_t before, String const& after) const;
    String replaced(String const& before, char16_t after) const;
    String replaced(String const& before, String const& after) const;

    /// Surrogate pairs stay in order.
    String reversed() const;
    String ltrimmed() const;
    String rtrimmed() const;
    String trimmed() const;

    /// The first character in upper case and the rest in lower case.
    String capitalized() const;
    String toLower() const;
    String toUpper() const;

    // Texts order by code point, then by length.
    bool operator==(String const& other) const;
    bool operator<(String const& other) const;
    bool operator>(String const& other) const;

    template <internal::native_text T>
    bool operator==(T const& text) const {
        return *this == String(text);
    }

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::string},
                                               .bit = internal::builtin_class::String};
    static internal::native_class definition;

    static inline constinit meta_method<String> const $arg{"arg"};
    static inline constinit meta_method<String> const $capitalized{"capitalized"};
    static inline constinit meta_method<Integer> const $compareNatural{"compareNatural"};
    static inline constinit meta_method<Boolean> const $endsWith{"endsWith"};
    static inline constinit meta_method<Integer> const $find{"find"};
    static inline constinit meta_method<String> const $fromUtf8{"fromUtf8"};
    static inline constinit meta_method<String> const $fromUtf16{"fromUtf16"};
    static inline constinit meta_method<String> const $fromUtf32{"fromUtf32"};
    static inline constinit meta_method<String> const $join{"join"};
    static inline constinit meta_method<String> const $ltrimmed{"ltrimmed"};
    static inline constinit meta_method<Boolean> const $matchesWildcard{"matchesWildcard"};
    static inline constinit meta_method<String> const $paddedLeft{"paddedLeft"};
    static inline constinit meta_method<String> const $paddedRight{"paddedRight"};
    static inline constinit meta_method<String> const $repeated{"repeated"};
    static inline constinit meta_method<String> const $replaced{"replaced"};
    static inline constinit meta_method<String> const $reversed{"reversed"};
    static inline constinit meta_method<String> const $rtrimmed{"rtrimmed"};
    static inline constinit meta_method<String> const $section{"section"};
    static inline constinit meta_method<List<String>> const $split{"split"};
    static inline constinit meta_method<List<NonEmpty<String>>> const $splitSkipEmpty{"splitSkipEmpty"};
    static inline constinit meta_method<Boolean> const $startsWith{"startsWith"};
    static inline constinit meta_method<String> const $toLower{"toLower"};
    static inline constexpr meta_method<String> $toString{"toString"};
    static inline constinit meta_method<String> const $toUpper{"toUpper"};
    static inline constinit meta_method<ByteArray> const $toUtf8{"toUtf8"};
    static inline constinit meta_method<ByteArray> const $toUtf16{"toUtf16"};
    static inline constinit meta_method<ByteArray> const $toUtf32{"toUtf32"};
    static inline constinit meta_method<String> const $trimmed{"trimmed"};
    static inline constinit meta_method<String> const $tryFromUtf8{"tryFromUtf8"};
    static inline constinit meta_method<String> const $tryFromUtf16{"tryFromUtf16"};
    static inline constinit meta_method<String> const $tryFromUtf32{"tryFromUtf32"};
    static inline constinit meta_property<Boolean> const $$isView{"isView"};

private:
    String argImplBuiltin(std::initializer_list<Any> values) const;
    String argImplMethod(std::initializer_list<Any> values) const;
};

/// `String::arg` with the items of any iterable. Throws the Error of one that cannot be collected.
String format_string(String const& pattern, I_Iterable<Any> const& values);

inline namespace literals {

/// A string over the literal itself.
String operator""_string(char const* text, size_t length);
String operator""_string(char16_t const* text, size_t length);

}  // namespace literals

namespace internal {

/// The string object behind a handle, which keeps it alive: the object itself, or what an instance's `toString`
/// gives. Without either it is the shared empty string.
object_value_string const& raw_string_value(String const& text);

/// Equal texts have equal hashes, however they are stored.
uint64_t hash_of_string(String const& text);

}  // namespace internal
}  // namespace quor

template <>
struct std::hash<quor::String> {
    size_t operator()(quor::String const& text) const { return quor::internal::hash_of_string(text); }
};
