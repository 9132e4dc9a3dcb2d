#pragma once

#include <cstdint>

#include "quor/core/handle/Any.h"

namespace quor {

/// The hash that scripts see. It has no seed, and nothing is unwrapped first. Tables use `internal::key_hash`.
uint64_t hash_of(I_Immutable const& value);

namespace internal {

/// The same for a value of any kind.
uint64_t hash_value(Any const& value);

}  // namespace internal
}  // namespace quor
