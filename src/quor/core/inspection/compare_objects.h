#pragma once

#include <cstdint>
#include <initializer_list>

#include "quor/builtins/enums/Ordering.h"

namespace quor {

/// What `compare_objects_value` answers for values that have no order, such as NaN.
inline constexpr int kUnordered = 2;

/// The structural order of any two values: -1 less, 0 equal, 1 greater, or `kUnordered`.
int compare_objects_value(Any const& a, Any const& b);

/// The same as an `Ordering`, for scripts.
Ordering compare_objects(Any const& a, Any const& b);

/// The order of the objects' addresses: -1, 0 or 1. It holds within one run only.
int compare_identities(Any const& a, Any const& b) noexcept;

/// Two instances of one class, by their first field that differs; anything else by the difference of the `object_id`s.
int64_t compare_fields(Any const& a, Any const& b);

namespace internal {

/// The order of the first of these fields in which two instances differ.
int compare_fields_in_turn(Any const& a, Any const& b, std::initializer_list<fixed_field_key const*> fields);

}  // namespace internal

}  // namespace quor
