#pragma once

#include "quor/builtins/enums/enumeration.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kJsonFormat{
    .name = "JsonFormat",
    .kind = enum_kind::flags,
    .constants = "NONE = 0, COMPACT = 1, SORT_KEYS = 2, SORT_KEYS_NATURAL = 4",
    .doc = "JSON format options.",
    .exact_type = true};

}  // namespace internal

/// How JSON text is printed. Of the two orders of keys the natural one wins.
class JsonFormat : public internal::enumeration<JsonFormat, internal::kJsonFormat> {
public:
    enum Value : uint32_t { NONE = 0, COMPACT = 1, SORT_KEYS = 2, SORT_KEYS_NATURAL = 4 };
    using enumeration::enumeration;
};

}  // namespace quor
