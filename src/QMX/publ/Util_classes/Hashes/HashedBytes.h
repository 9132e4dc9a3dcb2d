#pragma once

#include <span>

#include "QMX/publ/Util_classes/Strings/NarrowText.h"

namespace qmx::internal {

/// The bytes by which a string is hashed: its form in the default encoding, cut to as many bytes as the string has
/// units. That leaves out the end of a text with multi-byte characters, but stored hashes depend on it.
/// The bytes belong to the string.
inline std::span<unsigned char const> HashedBytes(String const& text) {
    std::string_view const bytes = NarrowText(text).substr(0, text.length());
    return {reinterpret_cast<unsigned char const*>(bytes.data()), bytes.size()};
}

}  // namespace qmx::internal
