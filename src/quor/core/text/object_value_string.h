#pragma once

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// Immutable text, stored as UTF-8 or UTF-16.
class object_value_string : public object_value {
public:
    static constexpr object_kind kKind = object_kind::string;

    char const* u8_data() const;
    size_t u8_length() const;
};

class object_value_string_u8 : public object_value_string {
public:
    /// A string with its own copy of the text. Like every string constructor, it interns no name and needs no class.
    static Any create(char const* text, size_t length);
};

class object_value_string_u16 : public object_value_string {
public:
    static Any create(char16_t const* text, size_t length);
};

}  // namespace quor::internal
