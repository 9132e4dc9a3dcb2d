#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

// The index rules that containers, strings and byte arrays share.

namespace quor::internal {

/// A negative index counts from the end. The result may still be out of range.
constexpr int64_t normalise(int64_t index, size_t length) noexcept {
    return index < 0 ? index + static_cast<int64_t>(length) : index;
}

constexpr bool is_inside(int64_t normalised, size_t length) noexcept {
    return static_cast<uint64_t>(normalised) < length;
}

/// The index, normalised and brought into 0 to `length`.
constexpr size_t clamp_index(int64_t index, size_t length) noexcept {
    return static_cast<size_t>(std::clamp<int64_t>(normalise(index, length), 0, static_cast<int64_t>(length)));
}

}  // namespace quor::internal
