#pragma once

#include <cstdint>
#include <string>

namespace quor::internal {

/// The number with zeros between its sign and its digits, up to `width` digits.
std::string padded(int64_t number, size_t width);

/// A point and the nanoseconds without their trailing zeros; nothing for 0.
std::string fraction_text(uint32_t nanoseconds);

}  // namespace quor::internal
