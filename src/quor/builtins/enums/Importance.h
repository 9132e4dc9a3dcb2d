/*
 * Declares one open enumeration twice, as data for the class that scripts see and as a C++ enum
 * for native code.
 */
#pragma once

#include "quor/builtins/enums/enumeration.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kImportance{
    .name = "Importance",
    .kind = enum_kind::open,
    .constants = "DEPRECATED = 0, INTERNAL = 10, SECONDARY = 20, DEFAULT = 30, PRIMARY = 40, ESSENTIAL = 50",
    .doc = "Defines importance levels for various entities such as properties, methods, etc.",
    .exact_type = true};

}  // namespace internal

/// How prominent a member is in documentation.
class Importance : public internal::enumeration<Importance, internal::kImportance> {
public:
    // Repeats the names and numbers in the text of `kImportance`, so a change to either must be
    // made in both.
    enum Value : int32_t { DEPRECATED = 0, INTERNAL = 10, SECONDARY = 20, DEFAULT = 30, PRIMARY = 40, ESSENTIAL = 50 };
    using enumeration::enumeration;
};

}  // namespace quor
