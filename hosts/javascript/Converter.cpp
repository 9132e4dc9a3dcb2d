#include "hosts/javascript/Converter.h"

#include <cmath>

namespace kestrimor::javascript {
namespace {

constexpr int kMaxDepth = 200;
constexpr int64_t kMaxExactInteger = int64_t{1} << 53;

/// Makes room on the stack for one more level of nesting.
void descend(duk_context* context, int depth) {
    constexpr int kSlotsPerLevel = 8;
    if (depth > kMaxDepth) fail("The value is nested too deeply, or holds itself.");
    duk_require_stack(context, kSlotsPerLevel);
}

/// The interpreter's strings are CESU-8: each UTF-16 unit is encoded by itself.
void append_cesu8(std::string& out, char16_t unit) {
    auto const trail = [&](int shift) { out += static_cast<char>(0x80 | (unit >> shift & 0x3F)); };
    if (unit < 0x80) {
        out += static_cast<char>(unit);
    } else if (unit < 0x800) {
        out += static_cast<char>(0xC0 | unit >> 6);
        trail(0);
    } else {
        out += static_cast<char>(0xE0 | unit >> 12);
        trail(6);
        trail(0);
    }
}

void append_utf16(void* text, duk_codepoint_t point) {
    auto& out = *static_cast<std::u16string*>(text);
    if (point > 0xFFFF) {
        out += static_cast<char16_t>(0xD800 + ((point - 0x10000) >> 10));
        point = 0xDC00 + (point & 0x3FF);
    }
    out += static_cast<char16_t>(point);
}

}  // namespace

void Converter::push(Quor_Object* value, int depth) {
    descend(context_, depth);
    switch (kind_of(value)) {
        case Kind::none: return duk_push_null(context_);
        case Kind::boolean: return duk_push_boolean(context_, Quor_Boolean_Value(value));
        case Kind::integer: return push_integer(value);
        case Kind::float_: return duk_push_number(context_, Quor_Float_Value(value));
        case Kind::string: return push_string(value);
        case Kind::bytes: return push_bytes(bytes_of(value));
        case Kind::list:
        case Kind::tuple: return push_array(value, depth);
        case Kind::map: pair_lists_.push_back(pairs_of(value)); return push_object(pair_lists_.back(), depth);
        case Kind::other: break;
    }
    if (Quor_Undefined_Check(value)) return duk_push_undefined(context_);
    if (Quor_Integer_Check(value)) return push_integer(value);
    fail("JavaScript has no value for " + std::string(text_of(call("quor.display", {value}))) + ".");
}

void Converter::push_object(Pairs const& pairs, int depth) {
    duk_push_object(context_);
    for (auto const& [key, value] : pairs) {
        push(key, depth + 1);
        push(value, depth + 1);
        // Defined, not assigned: "__proto__" is a key like any other.
        duk_def_prop(context_, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC);
    }
}

void Converter::push_integer(Quor_Object* integer) {
    int64_t const value = Quor_Integer_Value(integer);
    if (value < -kMaxExactInteger || value > kMaxExactInteger)
        fail("JavaScript has no exact number for " + std::to_string(value) + ".");
    duk_push_number(context_, static_cast<double>(value));
}

void Converter::push_string(Quor_Object* string) {
    int length = 0;
    char16_t const* const units = checked_read(Quor_String_Value_Utf16, string, &length);
    encoded_.clear();
    for (char16_t unit : std::u16string_view(units, length)) append_cesu8(encoded_, unit);
    duk_push_lstring(context_, encoded_.data(), encoded_.size());
}

void Converter::push_bytes(std::string_view bytes) {
    bytes.copy(static_cast<char*>(duk_push_fixed_buffer(context_, bytes.size())), bytes.size());
}

void Converter::push_array(Quor_Object* sequence, int depth) {
    std::vector<Ref> const& items = item_lists_.emplace_back(items_of(sequence));
    duk_push_array(context_);
    for (duk_uarridx_t index = 0; index < items.size(); ++index) {
        push(items[index], depth + 1);
        duk_put_prop_index(context_, -2, index);
    }
}

Quor_Object* Converter::pop(int depth) {
    Quor_Object* const value = top(depth);
    duk_pop(context_);
    return value;
}

Pairs const& Converter::pop_properties(Unfit unfit, int depth) {
    Pairs& pairs = pair_lists_.emplace_back();
    duk_enum(context_, -1, DUK_ENUM_OWN_PROPERTIES_ONLY);
    duk_idx_t const height = duk_get_top(context_);
    for (; duk_next(context_, -1, /*get_value=*/true); duk_set_top(context_, height)) {
        if (duk_is_function(context_, -1)) continue;
        try {
            Quor_Object* const value = pop(depth + 1);
            Quor_Object* const key = pop(depth + 1);
            pairs.emplace_back(Ref::share(key), Ref::share(value));
        } catch (Failure const&) {
            if (unfit == Unfit::fails) throw;
        }
    }
    duk_pop_2(context_);
    return pairs;
}

Quor_Object* Converter::top(int depth) {
    descend(context_, depth);
    if (duk_is_null(context_, -1)) return Quor_NONE();
    if (duk_is_undefined(context_, -1)) return Quor_UNDEFINED();
    if (duk_is_boolean(context_, -1)) return duk_get_boolean(context_, -1) ? Quor_TRUE() : Quor_FALSE();
    if (duk_is_number(context_, -1)) return top_number();
    if (duk_is_string(context_, -1) && !duk_is_symbol(context_, -1)) return top_string();
    if (duk_is_array(context_, -1)) return top_array(depth);
    if (duk_is_buffer_data(context_, -1)) {
        duk_size_t size = 0;
        auto const* const data = static_cast<uint8_t const*>(duk_get_buffer_data(context_, -1, &size));
        return keep(made(Quor_ByteArray_New(data, int_length(size))));
    }
    if (!duk_is_object(context_, -1) || duk_is_function(context_, -1))
        fail("The runtime has no value for a JavaScript function or symbol.");
    duk_dup_top(context_);
    Pairs const& properties = pop_properties(Unfit::fails, depth);
    return keep(new_map(properties));
}

Quor_Object* Converter::top_number() {
    double const value = duk_get_number(context_, -1);
    bool const is_integer = value == std::trunc(value) && std::abs(value) <= static_cast<double>(kMaxExactInteger);
    return keep(made(is_integer ? Quor_Integer_New(static_cast<int64_t>(value)) : Quor_Float_New(value)));
}

Quor_Object* Converter::top_string() {
    // With room for every unit, nothing is thrown through the interpreter.
    decoded_.clear();
    decoded_.reserve(2 * duk_get_length(context_, -1));
    duk_decode_string(context_, -1, append_utf16, &decoded_);
    return keep(made(Quor_String_New_Utf16_Len(decoded_.data(), int_length(decoded_.size()))));
}

Quor_Object* Converter::top_array(int depth) {
    Quor_Object* const list = keep(new_list());
    for (int index = 0, count = int_length(duk_get_length(context_, -1)); index < count; ++index) {
        duk_get_prop_index(context_, -1, index);
        append(list, pop(depth + 1));
    }
    return list;
}

}  // namespace kestrimor::javascript
