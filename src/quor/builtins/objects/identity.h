#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// Whether two values are one object, or equal numbers, texts or bytes of one kind, or callables or boxes of the same
/// thing. Lazy values and weak references count as what they stand for. For instances, the `__isSame__` of either
/// class decides; an Error means no. A pair that such a method compares again counts by identity. NaN is not the same
/// as itself.
bool is_same(Any const& a, Any const& b) noexcept;

/// The same for the values as they are given; an instance is the same only as itself.
bool raw_is_same(Any const& a, Any const& b);

}  // namespace quor
