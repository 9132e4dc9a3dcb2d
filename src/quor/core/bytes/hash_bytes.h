#pragma once

#include <cstddef>
#include <cstdint>

namespace quor::internal {

/// The hash of byte arrays: CityHash64, version 1.0. It has no seed, so it is the same in every run.
uint64_t hash_bytes(void const* bytes, size_t length) noexcept;

}  // namespace quor::internal
