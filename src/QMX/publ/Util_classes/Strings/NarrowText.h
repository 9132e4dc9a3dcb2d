#pragma once

#include <algorithm>
#include <cstring>
#include <string_view>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The whole text in the default 8-bit encoding, also beyond zeros. The bytes belong to the string.
inline std::string_view NarrowText(String const& text) {
    char const* const bytes = text.getBufferA();
    if (!bytes) return {};
    char const* end = bytes + std::strlen(bytes);
    for (auto zeros = std::count(text.begin(), text.end(), UChar{0}); zeros > 0; --zeros)
        end += 1 + std::strlen(end + 1);
    return {bytes, end};
}

}  // namespace qmx
