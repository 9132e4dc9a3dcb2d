#include "hosts/javascript/PlainValue.h"

#include <cmath>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/closure.h"
#include "quor/core/text/encoding/utf.h"

namespace kestrimor::javascript {
using namespace quor;
using internal::object_kind;

namespace {

constexpr int kMaxDepth = 200;
constexpr int64_t kMaxExactInteger = int64_t{1} << 53;

bool is_plain_number(Any const& value) {
    auto const& integer = value.object<internal::object_value_integer_base>();
    return !integer.is_enum() && !integer.is_pointer();
}

double to_number(Any const& value) {
    auto const& integer = value.object<internal::object_value_integer_base>();
    int64_t const number = integer.to_int64();
    bool const is_large = !integer.is_signed() && number < 0;
    if (!is_large && number >= -kMaxExactInteger && number <= kMaxExactInteger) return static_cast<double>(number);
    std::string const digits = is_large ? std::to_string(integer.to_uint64()) : std::to_string(number);
    throw UnfitValue("JavaScript has no exact number for " + digits + ".");
}

PlainValue::Array to_array(Any const& sequence, int depth) {
    PlainValue::Array array;
    for (Any const& item : I_Iterable_Generic::cast(sequence).collect().unwrap().copyItems())
        array.push_back(to_plain(item, Containers::copied, depth + 1));
    return array;
}

Shape shape_of(Any const& value) {
    // Asking a lazy value would evaluate it.
    if (value.is(object_kind::computed)) return Shape::object;
    if (I_Callable_Generic::cast(value)) return Shape::function;
    return I_Sequence_Generic::cast(value) ? Shape::array : Shape::object;
}

PlainValue to_live(Any const& value) { return {PlainValue::Live{value, shape_of(value)}}; }

struct ToRuntime {
    Any operator()(PlainValue::Null) const { return {}; }
    Any operator()(PlainValue::Undefined) const { return Undefined(); }
    Any operator()(Inherited) const { return Undefined(); }
    Any operator()(bool value) const { return value; }

    Any operator()(double value) const {
        bool const is_integer = value == std::trunc(value) && std::abs(value) <= static_cast<double>(kMaxExactInteger);
        return is_integer ? Any(static_cast<int64_t>(value)) : Any(value);
    }

    Any operator()(PlainValue::Moment moment) const {
        if (std::isnan(moment.milliseconds)) throw UnfitValue("The date is invalid.");
        std::chrono::milliseconds const since_epoch(static_cast<int64_t>(moment.milliseconds));
        return DateTime(DateTime::time_point(since_epoch));
    }

    Any operator()(PlainValue::Live const& live) const { return live.value; }
    Any operator()(Failure const& failure) const {
        return internal::catching([&]() -> Any { failure.raise(); });
    }
    Any operator()(PlainValue::Text const& text) const { return text; }

    Any operator()(PlainValue::Bytes const& bytes) const {
        return ByteArray(reinterpret_cast<unsigned char const*>(bytes.data()), std::ssize(bytes));
    }

    Any operator()(PlainValue::Array const& array) const {
        std::vector<Any> items;
        for (PlainValue const& item : array) items.push_back(to_runtime(item));
        return List_Generic(items);
    }

    Any operator()(PlainValue::Object const& object) const { return script::new_map(to_pairs(object)); }
};

}  // namespace

void check_depth(int depth) {
    if (depth > kMaxDepth) throw UnfitValue("The value is nested too deeply, or holds itself.");
}

PlainValue::Text to_text(String const& string) {
    std::u16string_view const units = string.view();
    if (!units.empty() || string.isEmpty()) return PlainValue::Text(units);
    return String(internal::mended_utf8(string.viewUtf8())).operator PlainValue::Text();
}

PlainValue to_plain(Any const& value, Containers containers, int depth) {
    check_depth(depth);
    bool const copied = containers == Containers::copied;
    switch (value.kind()) {
        case object_kind::none: return {};
        case object_kind::undefined: return {PlainValue::Undefined()};
        case object_kind::boolean: return {value.isTrue()};
        case object_kind::integer: return is_plain_number(value) ? PlainValue{to_number(value)} : to_live(value);
        case object_kind::float_: return {Float::cast(value).value()};
        case object_kind::string: return {to_text(String::cast(value))};
        case object_kind::byte_array: return {PlainValue::Bytes(ByteArray::cast(value).view())};
        case object_kind::list:
        case object_kind::tuple: return copied ? PlainValue{to_array(value, depth)} : to_live(value);
        case object_kind::hash_map:
            return copied ? PlainValue{to_plain_object(script::pairs_of(value), depth)} : to_live(value);
        default: return to_live(value);
    }
}

PlainValue::Object to_plain_object(Pairs const& pairs, int depth) {
    PlainValue::Object object;
    // Of an index and the text that spells it, the index has the name, since the last one counts.
    for (bool const is_text : {true, false})
        for (auto const& [key, value] : pairs)
            if (key.is(object_kind::string) == is_text)
                object.push_back(
                    {to_plain(key, Containers::copied, depth + 1), to_plain(value, Containers::copied, depth + 1)});
    return object;
}

Any to_runtime(PlainValue const& value) { return std::visit(ToRuntime(), value.data); }

Pairs to_pairs(PlainValue::Object const& object) {
    Pairs pairs;
    for (auto const& [key, value] : object) pairs.emplace_back(to_runtime(key), to_runtime(value));
    return pairs;
}

}  // namespace kestrimor::javascript
