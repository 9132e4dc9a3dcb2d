#include "hosts/javascript/PlainValue.h"

#include <cmath>

#include "hosts/javascript/key_names.h"
#include "hosts/script/members.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/closure.h"
#include "quor/core/container/value_table.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/object_value_string.h"
#include "quor/documents/json/JsonArray.h"
#include "quor/documents/json/JsonObject.h"
#include "quor/documents/xml/XmlNode.h"

namespace kestrimor::javascript {
using namespace quor;
using internal::object_kind;

namespace {

constexpr int kMaxDepth = 200;
constexpr int64_t kMaxExactInteger = int64_t{1} << 53;

PlainValue to_number(Any const& value) {
    if (auto const number = exact_number(value)) return {*number};
    auto const& integer = value.object<internal::object_value_integer_base>();
    if (integer.is_enum() || integer.is_pointer()) return {PlainValue::Live{value, Shape::number}};
    std::string const digits =
        integer.exceeds_int64() ? std::to_string(integer.to_uint64()) : std::to_string(integer.to_int64());
    throw UnfitValue("JavaScript has no exact number for " + digits + ".");
}

PlainValue::Array to_array(Any const& sequence, int depth) {
    PlainValue::Array array;
    for (Any const& item : I_Iterable_Generic::cast(sequence).collect().unwrap().copyItems())
        array.push_back(to_plain(item, Containers::copied, depth + 1));
    return array;
}

/// As a number where it can be one, which saves making a text.
PlainValue to_name(Any const& key) {
    auto const number = key.is(object_kind::integer) ? exact_number(key) : std::nullopt;
    return number ? PlainValue{*number} : PlainValue{to_text(name_of_key(key))};
}

PlainValue to_live(Any const& value) { return {PlainValue::Live{value, shape_of(value)}}; }

struct ToRuntime {
    Any operator()(PlainValue::Null) const { return {}; }
    Any operator()(PlainValue::Undefined) const { return Undefined(); }
    Any operator()(PlainValue::Inherited) const { return Undefined(); }
    Any operator()(PlainValue::SetItem) const { return Undefined(); }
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
    Any operator()(Failure const& failure) const { return failure.to_error(); }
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
    if (depth > kMaxDepth || (depth > 0 && internal::stack_is_nearly_exhausted()))
        throw UnfitValue("The value is nested too deeply, or holds itself.");
}

String to_text(String const& string) {
    String const plain = string.toString();
    auto const& text = plain.object<internal::object_value_string>();
    bool const is_valid = !text.is_stored_as_u8() || text.is_ascii() || internal::validate_utf8(text.u8());
    return is_valid ? plain : String(internal::mended_utf8(text.u8()));
}

std::optional<double> exact_number(Any const& integer) noexcept {
    auto const& object = integer.object<internal::object_value_integer_base>();
    int64_t const number = object.to_int64();
    bool const is_exact = !object.exceeds_int64() && number >= -kMaxExactInteger && number <= kMaxExactInteger;
    return is_exact && !object.is_enum() && !object.is_pointer() ? std::optional<double>(number) : std::nullopt;
}

Any plain_value_of(Any const& value) {
    Any const plain = script::evaluated(value);
    auto const stored = ::quor::kestrimor::Value::cast(plain);
    return stored ? stored.toScriptValue() : plain;
}

std::optional<Shape> shape_by_kind(Any const& value) noexcept {
    if (value && value.get()->has_prototype()) return std::nullopt;
    switch (value.kind()) {
        case object_kind::hash_map: return Shape::map;
        case object_kind::list:
        case object_kind::tuple: return Shape::array;
        case object_kind::hash_set: return Shape::set;
        case object_kind::callable:
        case object_kind::class_: return Shape::function;
        default: return std::nullopt;
    }
}

Shape shape_of(Any const& value) {
    // So it shows JavaScript's own `Object.prototype`, from which a library's copy of the result will inherit.
    if (value.is(object_kind::computed)) return Shape::map;
    if (auto const known = shape_by_kind(value)) return *known;
    // Libraries would copy an XML element's children and lose all else that it has.
    if (XmlNode::cast(value)) return Shape::object;
    if (I_Callable_Generic::cast(value)) return Shape::function;
    if (I_Map_Generic::cast(value)) return Shape::map;
    Any const plain = plain_value_of(value);
    if (JsonObject::cast(plain)) return Shape::map;
    if (JsonArray::cast(plain)) return Shape::array;
    if (DateTime::cast(plain) || Date::cast(plain)) return Shape::date;
    if (Integer::cast(plain) || Float::cast(plain) || Decimal::cast(plain) || Duration::cast(plain))
        return Shape::number;
    if (String::cast(plain) || Time::cast(plain)) return Shape::text;
    if (plain.is(object_kind::boolean)) return Shape::boolean;
    if (I_Sequence_Generic::cast(value)) return Shape::array;
    if (I_Set_Generic::cast(value)) return Shape::set;
    // No `__method__` is asked: in JavaScript it gets the object by way of this function.
    auto const& iter = I_Iterable_Generic::$iter;
    for (internal::prototype_walk link(value); link; link.next())
        if (raw_own_method_of(*link, iter) || raw_method_of(*link, iter)) return Shape::iterable;
    return Shape::object;
}

PlainValue to_plain(Any const& value, Containers containers, int depth) {
    check_depth(depth);
    bool const copied = containers == Containers::copied;
    switch (value.kind()) {
        case object_kind::none: return {};
        case object_kind::undefined: return {PlainValue::Undefined()};
        case object_kind::boolean: return {value.isTrue()};
        case object_kind::integer: return to_number(value);
        case object_kind::float_: return {Float::cast(value).value()};
        case object_kind::string: return {to_text(internal::as_handle<String>(value))};
        case object_kind::byte_array: return {PlainValue::Bytes(ByteArray::cast(value).view())};
        case object_kind::list:
        case object_kind::tuple: return copied ? PlainValue{to_array(value, depth)} : to_live(value);
        case object_kind::hash_map:
            return copied ? PlainValue{to_plain_object(script::pairs_of(value), depth)} : to_live(value);
        default: return to_live(value);
    }
}

PlainValue::Object to_plain_object(Pairs const& pairs, int depth) {
    // Of several keys with one name, the last one added counts: a text before an integer, and an integer before all
    // others.
    auto const rank = [](Any const& key) {
        return internal::value_table::is_special(key) ? 0 : key.is(object_kind::string) ? 2 : 1;
    };
    PlainValue::Object object;
    for (int const wanted : {0, 1, 2})
        for (auto const& [key, value] : pairs)
            if (rank(key) == wanted) object.push_back({to_name(key), to_plain(value, Containers::copied, depth + 1)});
    return object;
}

Any to_runtime(PlainValue const& value) { return std::visit(ToRuntime(), value.data); }

Pairs to_pairs(PlainValue::Object const& object) {
    Pairs pairs;
    for (auto const& [key, value] : object) pairs.emplace_back(to_runtime(key), to_runtime(value));
    return pairs;
}

}  // namespace kestrimor::javascript
