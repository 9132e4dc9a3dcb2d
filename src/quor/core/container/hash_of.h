#pragma once

#include <cstdint>

#include "quor/core/handle/Any.h"

namespace quor {

/// The hash by which maps and sets find a key. It has no seed, and nothing is unwrapped first.
uint64_t hash_of(I_Immutable const& value);

namespace internal {

/// The same for a value of any kind.
uint64_t hash_value(Any const& value);

}  // namespace internal
}  // namespace quor
