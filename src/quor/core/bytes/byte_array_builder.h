#pragma once

#include <cstddef>
#include <utility>

#include "quor/core/bytes/ByteArray.h"
#include "quor/core/text/sequence_builder.h"

namespace quor {

/// Assembles a ByteArray from parts. Every build that is not empty makes a new array.
class byte_array_builder : public internal::sequence_builder<ByteArray, char> {
public:
    byte_array_builder() noexcept = default;
    explicit byte_array_builder(ByteArray bytes) { append(std::move(bytes)); }

    byte_array_builder& append(ByteArray bytes);
    byte_array_builder& append(unsigned char byte);

    /// Copies the bytes at once.
    byte_array_builder& append(char const* bytes, size_t length);
};

}  // namespace quor
