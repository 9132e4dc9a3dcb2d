#pragma once

#include <cstddef>
#include <limits>
#include <stdexcept>

namespace qmx {

/// A number of units or bytes as the length of a text. Throws `std::length_error` for more than a string can hold.
inline int TextLength(std::size_t count) {
    if (count > std::numeric_limits<int>::max()) throw std::length_error("text too long for a string");
    return static_cast<int>(count);
}

}  // namespace qmx
