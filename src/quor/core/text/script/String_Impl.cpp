/*
 * Gives the string class its operators, conversions and constructors. Methods that need the text
 * itself wrap the handle in a `plain_string`, which also serves instances of derived classes.
 * Comparison and sameness share `order`, so they agree with each other. `string_validator` sets a
 * class up: it installs `construct` on the string class itself and checks other classes for a
 * `toString` of their own. Unsupported arguments come back as error values.
 */
#include "quor/core/text/script/String_Impl.h"

#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/value_class.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/builders/method_builder.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/text/algorithm/sequence.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/JsonArray.h"
#include "quor/documents/json/JsonObject.h"

namespace quor::internal {
namespace {

constexpr int32_t kDecimalBase = 10;
constexpr int32_t kHexBase = 16;

/// The value as a T, by its cast or else by coercion; an empty handle when both fail.
template <class T>
T cast_or_convert(Any const& value) {
    if (T const as_it_is = T::cast(value)) return as_it_is;
    // Coercion may yield something other than a T, which the second cast turns into the empty
    // handle.
    return T::cast(T::getClass().coerce(value));
}

Error unsupported_argument(Any const& value) { return Error("Unsupported argument: {}."_string.arg(quoted(value))); }

/// Strings order by their text, and before or after anything else by identity: -1, 0 or 1.
int order(String const& self, Any const& other) {
    String const text = String::cast(other);
    return text ? plain_string(self)->compare(*plain_string(text)) : compare_identities(self, unwrap(other));
}

struct conversion {
    native_class const* target;
    Any (*convert)(String const& text);
};

// The rows treat empty text differently: it is false as a Boolean, unsupported as an Integer, and
// the only text that converts to None.
constexpr conversion kConversions[] = {
    {&Boolean::definition, [](String const& text) -> Any { return !text.isEmpty(); }},
    {&ByteArray::definition, [](String const& text) -> Any { return text.toUtf8(); }},
    {&Decimal::definition, [](String const& text) -> Any { return Decimal::fromString(text); }},
    {&Float::definition, [](String const& text) -> Any { return text.toFloat(); }},
    {&Integer::definition,
     [](String const& text) { return text.isEmpty() ? Any(UnsupportedConversion()) : Any(text.toInteger()); }},
    {&JsonArray::definition, [](String const& text) -> Any { return JsonArray::fromString(text); }},
    {&JsonObject::definition, [](String const& text) -> Any { return JsonObject::fromString(text); }},
    {&None::definition, [](String const& text) { return text.isEmpty() ? Any(None()) : Any(UnsupportedConversion()); }},
    {&Signature::definition, [](String const& text) -> Any { return Signature::fromString(text); }},
    {&String::definition, [](String const& text) -> Any { return text; }},
    {&Type::definition, [](String const& text) -> Any { return Type::parse(text); }},
};

// Base 16 means that the bytes are hex digits: "6869" decodes to 0x68 0x69, which reads "hi". Any
// other base is ignored and the bytes are taken as UTF-8. A decoding error is passed on.
Result<String> from_bytes(ByteArray const& bytes, int32_t base) {
    if (base != kHexBase) return String::tryFromUtf8(bytes);
    Result<ByteArray> const decoded = ByteArray::fromHex(bytes);
    if (decoded.isError()) return decoded.error();
    return String::tryFromUtf8(decoded.unwrap());
}

// The general conversion comes last because it is not given `base`, which numbers and bytes need.
// Text is returned as it is, whatever the base, and None gives the empty string.
Result<String> construct(Any const& source, int32_t base) {
    if (is_none(source)) return String();
    if (String const text = String::cast(source)) return text;
    if (Integer const number = Integer::cast(source)) return number.toString(base);
    if (ByteArray const bytes = ByteArray::cast(source)) return from_bytes(bytes, base);
    if (auto converted = try_convert_to(source, String::getClass())) return Result<String>::from(std::move(*converted));
    return Error::invalidArgument(source);
}

}  // namespace

Result<UInt16> String_Impl::at(String const& self, int64_t index) {
    plain_string const text(self);
    int64_t const position = normalise(index, text->u16_length());
    // The error carries the normalised position, not the index that the caller gave.
    if (!is_inside(position, text->u16_length())) return String::errorOutOfRange(self, "at", position);
    return UInt16(text.handle().at(position));
}

bool String_Impl::contains(String const& self, operand const& other) { return find(self, other, 0) >= 0; }

int64_t String_Impl::indexOf(String const& self, int64_t value, int64_t from) {
    return self.indexOf(static_cast<char16_t>(value), from);
}

bool String_Impl::matchesWildcard(String const& self, String const& pattern) { return self.matchesWildcard(pattern); }

String String_Impl::arg(String const& self, Ellipsis<Any> const& args) {
    return format_string(self, as_handle<I_Iterable<Any>>(args));
}

uint64_t String_Impl::length(String const& self) { return plain_string(self)->u16_length(); }
// Text that already lies in its own block as UTF-16 is shared, as it cannot change. Other text is
// copied, which frees it from the memory it pointed into.
String String_Impl::deepClone(String const& self) { return as_string(plain_string(self)->independent_copy()); }
String String_Impl::display(String const& self) { return string_builder(u'\'', self, u'\'').build(); }

Any String_Impl::add(String const& self, Any const& other) {
    // None adds nothing here, whereas `mul` takes it as zero repeats and gives the empty string.
    if (is_none(other)) return self;
    if (String const text = cast_or_convert<String>(other)) return string_builder(self, text).build();
    return unsupported_argument(other);
}

Any String_Impl::mul(String const& self, Any const& other) {
    if (is_none(other)) return String();
    if (Integer const count = cast_or_convert<Integer>(other)) return self.repeated(count.value());
    return unsupported_argument(other);
}

Ordering String_Impl::compare(String const& self, Any const& other) {
    // The cast needs the values of `Ordering::Value` to match the -1, 0 and 1 of `order`.
    return static_cast<Ordering::Value>(order(self, other));
}
bool String_Impl::isSame(String const& self, Any const& other) { return order(self, other) == 0; }
// Fits `isSame`: equal texts have one table hash in either encoding.
uint64_t String_Impl::hash(Any const& self) { return plain_string(as_handle<String>(self))->table_hash(); }

Any String_Impl::tryConvertTo(String const& self, Class_Generic const& target) {
    // By origin, so that none of the classes in the table has to be defined for the answer.
    native_class const* const origin = target.object<object_value_class>().origin();
    // The text of a derived instance is read once for the matching row, so the converter works on
    // plain, fixed text.
    for (conversion const& row : kConversions)
        if (row.target == origin) return row.convert(plain_string(self).handle());
    return UnsupportedConversion();
}

Result<None> string_validator(Class_Generic const& cls) {
    auto& object = cls.object<object_value_class>();
    if (object.name() == "String") {
        // With `source` alone, `base` is 10, so numbers are written in decimal and bytes are read
        // as UTF-8, not as hex digits.
        I_Callable_Generic const convert = method_builder("String")
                                               .func(closure<&construct>())
                                               .signature("source, base")
                                               .defaults(kDecimalBase)
                                               .build();
        install_constructors(cls, String(), convert);
        return None();
    }

    // The default is set before the checks, so also for a class that is then turned down. A class
    // passes if it is abstract or if its own table owner is what defines `toString`.
    object.set_default_value(String());
    if (object.is_abstract() || object.defining_class_of_method(String::$toString) == &object.table_owner())
        return None();
    return Error("[{}] Need to override 'toString' method to convert instance to a stored regular string."_string.arg(
        object.name()));
}

}  // namespace quor::internal
