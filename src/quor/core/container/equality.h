#pragma once

#include <optional>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// Whether two values are equal, if that can be told without running foreign code or releasing anything; it may so be
/// asked under a container's lock.
std::optional<bool> safe_equal(Any const& a, Any const& b);

/// Whether the object can change, and so may differ tomorrow from another that equals it today. May be asked under a
/// container's lock.
bool can_differ_later(Any const& value) noexcept;

/// True only when a cheap test shows the values to be equal; a change to such a value is skipped.
bool fast_equal(Any const& a, Any const& b);

/// False when `fast_equal` would call a `__isSame__` method, and so must not be asked under a lock.
bool is_fast_equal_safe(Any const& a, Any const& b) noexcept;

}  // namespace quor::internal
