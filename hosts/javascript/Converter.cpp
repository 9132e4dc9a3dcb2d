#include "hosts/javascript/Converter.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "hosts/javascript/function.h"
#include "hosts/javascript/prelude.h"
#include "hosts/javascript/proxy.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/object_value_string.h"

namespace kestrimor::javascript {
namespace {

/// The room on the stack that one level of nesting needs.
constexpr int kSlotsPerLevel = 8;

/// The interpreter's strings are CESU-8: each UTF-16 unit is encoded by itself. Returns the end of what it wrote.
char* write_cesu8(char* out, char16_t unit) {
    auto const trail = [&](int shift) { *out++ = static_cast<char>(0x80 | (unit >> shift & 0x3F)); };
    if (unit < 0x80) {
        *out++ = static_cast<char>(unit);
    } else if (unit < 0x800) {
        *out++ = static_cast<char>(0xC0 | unit >> 6);
        trail(0);
    } else {
        *out++ = static_cast<char>(0xE0 | unit >> 12);
        trail(6);
        trail(0);
    }
    return out;
}

/// Whether valid UTF-8 is the same in the interpreter's encoding: no character needs two UTF-16 units.
bool is_cesu8(std::string_view text) {
    return std::ranges::none_of(text, [](unsigned char byte) { return byte >= 0xF0; });
}

struct BuiltIns {
    void* object_prototype;
    void* to_string;
};

constinit BuiltIns g_built_ins{};

/// Pushes the like of "[object Date]" for the object on top of the stack.
std::string_view push_class_name(duk_context* context) {
    duk_push_heapptr(context, g_built_ins.to_string);
    duk_dup(context, -2);
    duk_call_method(context, 0);
    return duk_get_string_default(context, -1, "");
}

/// Whether the value on top of the stack has numbers that are no bytes, as a typed array may.
bool has_wide_items(duk_context* context) {
    if (!duk_is_buffer_data(context, -1)) return false;
    std::string_view const name = push_class_name(context);
    bool const has_numbers = name.ends_with("Array]") && !name.starts_with("[object Uint8");
    duk_pop(context);
    return has_numbers;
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

void keep_built_ins(duk_context* context) {
    duk_get_global_string(context, "Object");
    duk_get_prop_string(context, -1, "prototype");
    duk_get_prop_string(context, -1, "toString");
    g_built_ins.to_string = keep(context);
    g_built_ins.object_prototype = keep(context);
    duk_pop(context);
}

void Converter::push(PlainValue const& value) {
    duk_require_stack(context_, kSlotsPerLevel);
    std::visit([this](auto const& data) { push_data(data); }, value.data);
}

void Converter::push_object(PlainValue::Object const& object) {
    duk_push_object(context_);
    for (auto const& [key, value] : object) {
        push(key);
        push(value);
        // Defined, not assigned: "__proto__" is a key like any other.
        duk_def_prop(context_, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC);
    }
}

void Converter::push_data(PlainValue::Text const& text) {
    auto const& string = text.object<internal::object_value_string>();
    if (string.is_stored_as_u8() && is_cesu8(string.u8())) {
        duk_push_lstring(context_, string.u8_data(), string.u8_length());
        return;
    }
    constexpr int kMaxBytesPerUnit = 3;
    std::u16string_view const units = string.u16();
    auto* const start = static_cast<char*>(duk_push_fixed_buffer(context_, units.size() * kMaxBytesPerUnit));
    char* end = start;
    for (char16_t unit : units) end = write_cesu8(end, unit);
    duk_push_lstring(context_, start, end - start);
    duk_remove(context_, -2);
}

void Converter::push_data(PlainValue::Bytes const& bytes) {
    bytes.copy(static_cast<char*>(duk_push_fixed_buffer(context_, bytes.size())), bytes.size());
    duk_push_buffer_object(context_, -1, 0, bytes.size(), DUK_BUFOBJ_UINT8ARRAY);
    duk_remove(context_, -2);
}

void Converter::push_data(PlainValue::Array const& array) {
    duk_push_array(context_);
    for (duk_uarridx_t index = 0; index < array.size(); ++index) {
        push(array[index]);
        duk_put_prop_index(context_, -2, index);
    }
}

void Converter::push_data(PlainValue::Live const& live) {
    if (!push_function(context_, live.value)) push_proxy(context_, live.value, live.shape);
}

void Converter::push_data(Failure const& failure) {
    if (failure.exception) return failure.exception->push(context_);
    if (failure.is_bare) return push_proxy(context_, failure.error, Shape::object);
    duk_push_error_object_raw(context_, DUK_ERR_ERROR, nullptr, 0, "%s", "");
    push_data(failure.message);
    duk_put_prop_string(context_, -2, "message");
    if (failure.code) {
        duk_push_uint(context_, *failure.code);
        duk_put_prop_string(context_, -2, "code");
    }
    push_proxy(context_, failure.error, Shape::object);
    duk_dup_top(context_);
    duk_put_prop_string(context_, -3, "error");
    duk_put_prop_string(context_, -2, kErrorWithin);
}

void Converter::push_data(PlainValue::Inherited inherited) { push_inherited(context_, inherited.from, 1); }

void Converter::push_data(PlainValue::SetItem) {
    push_set_reader(context_);
    duk_dup(context_, 2);
    duk_dup(context_, 1);
    duk_call(context_, 2);
}

void Converter::pop(PlainValue& out, int depth) {
    read(out, depth);
    duk_pop(context_);
}

void Converter::pop_properties(PlainValue::Object& out, Unfit unfit, int depth) {
    duk_enum(context_, -1, DUK_ENUM_OWN_PROPERTIES_ONLY);
    duk_idx_t const height = duk_get_top(context_);
    for (; duk_next(context_, -1, /*get_value=*/true); duk_set_top(context_, height)) {
        auto& [key, value] = out.emplace_back();
        try {
            pop(value, depth + 1);
            pop(key, depth + 1);
        } catch (UnfitValue const&) {
            if (unfit == Unfit::fails) throw;
        }
    }
    duk_pop_2(context_);
}

void Converter::read(PlainValue& out, int depth) {
    check_depth(depth);
    duk_require_stack(context_, kSlotsPerLevel);
    if (duk_is_null(context_, -1)) {
        out.data = PlainValue::Null();
    } else if (duk_is_undefined(context_, -1)) {
        out.data = PlainValue::Undefined();
    } else if (duk_is_boolean(context_, -1)) {
        out.data = duk_get_boolean(context_, -1) != 0;
    } else if (duk_is_number(context_, -1)) {
        out.data = duk_get_number(context_, -1);
    } else if (duk_is_string(context_, -1) && !duk_is_symbol(context_, -1)) {
        out.data = read_text();
    } else if (Any const* const value = value_at(context_, -1)) {
        out.data.emplace<PlainValue::Live>().value = *value;
    } else if (duk_is_array(context_, -1) || has_wide_items(context_)) {
        read_array(out.data.emplace<PlainValue::Array>(), depth);
    } else if (duk_is_buffer_data(context_, -1)) {
        duk_size_t size = 0;
        auto const* const data = static_cast<char const*>(duk_get_buffer_data(context_, -1, &size));
        out.data.emplace<PlainValue::Bytes>(data, data + size);
    } else if (duk_is_function(context_, -1)) {
        get_callable(context_, out.data.emplace<PlainValue::Live>().value);
    } else if (duk_is_object(context_, -1)) {
        read_object(out, depth);
    } else {
        throw UnfitValue("The runtime has no value for a JavaScript symbol.");
    }
}

void Converter::read_object(PlainValue& out, int depth) {
    duk_get_prototype(context_, -1);
    bool const is_plain = duk_get_heapptr(context_, -1) == g_built_ins.object_prototype;
    duk_pop(context_);
    duk_dup_top(context_);
    if (is_plain) return pop_properties(out.data.emplace<PlainValue::Object>(), Unfit::fails, depth);

    std::string_view const name = push_class_name(context_);
    auto const is_one_of = [&](auto... classes) { return ((name == classes) || ...); };
    bool const is_date = is_one_of("[object Date]");
    bool const is_boxed = is_one_of("[object Number]", "[object String]", "[object Boolean]");
    if (is_one_of("[object RegExp]")) throw UnfitValue("The runtime has no value for a JavaScript regular expression.");
    duk_pop(context_);

    if (is_date) {
        out.data = PlainValue::Moment{duk_to_number(context_, -1)};
        duk_pop(context_);
    } else if (is_boxed) {
        duk_to_primitive(context_, -1, DUK_HINT_NONE);
        pop(out, depth + 1);
    } else if (duk_is_error(context_, -1)) {
        out.data.emplace<Failure>().take(context_);
    } else {
        read_instance(out, depth);
    }
}

/// As `JSON.stringify` does: what a library's object consists of means nothing to others.
void Converter::read_instance(PlainValue& out, int depth) {
    duk_get_prop_string(context_, -1, "toJSON");
    if (duk_is_callable(context_, -1)) {
        duk_dup(context_, -2);
        duk_call_method(context_, 0);
        if (!duk_strict_equals(context_, -1, -2)) {
            pop(out, depth + 1);
            duk_pop(context_);
            return;
        }
    }
    duk_pop(context_);
    pop_properties(out.data.emplace<PlainValue::Object>(), Unfit::fails, depth);
}

PlainValue::Text Converter::read_text(duk_idx_t index) {
    duk_size_t size = 0;
    char const* const bytes = duk_get_lstring(context_, index, &size);
    if (internal::validate_utf8(std::string_view(bytes, size)))
        return String::fromUtf8(bytes, static_cast<int64_t>(size));
    // With room for every unit, nothing is thrown through the interpreter.
    std::u16string units;
    units.reserve(2 * duk_get_length(context_, index));
    duk_decode_string(context_, index, append_utf16, &units);
    return units;
}

void Converter::read_array(PlainValue::Array& out, int depth) {
    duk_size_t const count = duk_get_length(context_, -1);
    if (!std::in_range<int>(count)) throw UnfitValue("The value is too long for the runtime.");
    for (duk_uarridx_t index = 0; index < count; ++index) {
        duk_get_prop_index(context_, -1, index);
        pop(out.emplace_back(), depth + 1);
    }
}

}  // namespace kestrimor::javascript
