#pragma once

#include "quor/core/text/object_value_string.h"

/// The `make` arguments of the sequence algorithms: each allocates `length` units and has `write` fill them.
namespace quor::internal {

inline string_ptr empty_string() noexcept { return {unchecked, Any::adopt(g_value_string_empty)}; }

inline constexpr auto make_utf16_string = [](size_t length, auto const& write) -> string_ptr {
    if (length == 0) return empty_string();
    auto text = object_value_string_u16::create(length);
    write(text->own_units());
    return {unchecked, std::move(text)};
};

inline constexpr auto make_utf8_string = [](size_t length, auto const& write) -> string_ptr {
    if (length == 0) return empty_string();
    auto text = object_value_string_u8::create(length);
    write(text->own_bytes());
    return {unchecked, std::move(text)};
};

inline constexpr auto make_byte_array = [](size_t length, auto const& write) -> Any {
    if (length == 0) return Any::adopt(g_value_bytearray_empty);
    auto array = object_value_byte_array::create(nullptr, length);
    write(array->own_bytes());
    return array;
};

}  // namespace quor::internal
