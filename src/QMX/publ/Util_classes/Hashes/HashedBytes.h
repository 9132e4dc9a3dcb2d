#pragma once

#include <algorithm>
#include <span>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx::internal {

/// The bytes by which a string is hashed: its form in the default encoding, cut to as many bytes as the string has
/// units. That leaves out the end of a text with multi-byte characters, but stored hashes depend on it.
/// The bytes belong to the string.
inline std::span<unsigned char const> HashedBytes(String const& text) {
    auto const* const bytes = reinterpret_cast<unsigned char const*>(text.getBufferA(nullptr));
    if (!bytes) return {};

    // The narrow form may be the shorter one; it ends at the first zero that is not one of the text's own.
    auto ownZeros = std::count(text.begin(), text.end(), UChar{0});
    size_t const units = text.length();
    size_t count = 0;
    while (count < units && (bytes[count] != 0 || ownZeros-- > 0)) ++count;
    return {bytes, count};
}

}  // namespace qmx::internal
