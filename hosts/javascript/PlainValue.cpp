#include "hosts/javascript/PlainValue.h"

#include <cmath>

namespace kestrimor::javascript {
namespace {

constexpr int kMaxDepth = 200;
constexpr int64_t kMaxExactInteger = int64_t{1} << 53;

double to_number(Quor_Object* integer) {
    int64_t const value = Quor_Integer_Value(integer);
    bool const is_unsigned = is_large_unsigned(integer);
    if (!is_unsigned && value >= -kMaxExactInteger && value <= kMaxExactInteger) return static_cast<double>(value);
    std::string const digits = is_unsigned ? std::to_string(static_cast<uint64_t>(value)) : std::to_string(value);
    throw UnfitValue("JavaScript has no exact number for " + digits + ".");
}

PlainValue::Text to_text(Quor_Object* string) {
    int length = 0;
    char16_t const* const units = checked_read(Quor_String_Value_Utf16, string, &length);
    return PlainValue::Text(units, length);
}

PlainValue::Array to_array(Quor_Object* sequence, int depth) {
    PlainValue::Array array;
    for (Ref const& item : items_of(sequence)) array.push_back(to_plain(item, depth + 1));
    return array;
}

struct ToRuntime {
    Ref operator()(PlainValue::Null) const { return {}; }
    Ref operator()(PlainValue::Undefined) const { return Ref::share(Quor_UNDEFINED()); }
    Ref operator()(bool value) const { return Ref::share(value ? Quor_TRUE() : Quor_FALSE()); }

    Ref operator()(double value) const {
        bool const is_integer = value == std::trunc(value) && std::abs(value) <= static_cast<double>(kMaxExactInteger);
        return made(is_integer ? Quor_Integer_New(static_cast<int64_t>(value)) : Quor_Float_New(value));
    }

    Ref operator()(PlainValue::Text const& text) const {
        return made(Quor_String_New_Utf16_Len(text.data(), int_length(text.size())));
    }

    Ref operator()(PlainValue::Bytes const& bytes) const {
        return made(Quor_ByteArray_New(reinterpret_cast<uint8_t const*>(bytes.data()), int_length(bytes.size())));
    }

    Ref operator()(PlainValue::Array const& array) const {
        Ref list = new_list();
        for (PlainValue const& item : array) append(list, to_runtime(item));
        return list;
    }

    Ref operator()(PlainValue::Object const& object) const { return new_map(to_pairs(object)); }
};

}  // namespace

void check_depth(int depth) {
    if (depth > kMaxDepth) throw UnfitValue("The value is nested too deeply, or holds itself.");
}

PlainValue to_plain(Quor_Object* value, int depth) {
    check_depth(depth);
    switch (kind_of(value)) {
        case Kind::none: return {};
        case Kind::boolean: return {Quor_Boolean_Value(value)};
        case Kind::integer: return {to_number(value)};
        case Kind::float_: return {Quor_Float_Value(value)};
        case Kind::string: return {to_text(value)};
        case Kind::bytes: return {PlainValue::Bytes(bytes_of(value))};
        case Kind::list:
        case Kind::tuple: return {to_array(value, depth)};
        case Kind::map: return {to_plain_object(pairs_of(value), depth)};
        case Kind::other: break;
    }
    if (Quor_Undefined_Check(value)) return {PlainValue::Undefined()};
    if (Quor_Integer_Check(value)) return {to_number(value)};
    throw UnfitValue("JavaScript has no value for " + std::string(text_of(call("quor.display", {value}))) + ".");
}

PlainValue::Object to_plain_object(Pairs const& pairs, int depth) {
    PlainValue::Object object;
    for (auto const& [key, value] : pairs) object.push_back({to_plain(key, depth + 1), to_plain(value, depth + 1)});
    return object;
}

Ref to_runtime(PlainValue const& value) { return std::visit(ToRuntime(), value.data); }

Pairs to_pairs(PlainValue::Object const& object) {
    Pairs pairs;
    for (auto const& [key, value] : object) pairs.emplace_back(to_runtime(key), to_runtime(value));
    return pairs;
}

}  // namespace kestrimor::javascript
