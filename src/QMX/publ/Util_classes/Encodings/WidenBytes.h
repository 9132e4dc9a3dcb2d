#pragma once

#include <string_view>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx::internal {

/// A string with one unit for each byte, whatever the default encoding is.
/// Throws `std::length_error` for more bytes than a string can hold.
inline String WidenBytes(std::string_view bytes) {
    int const length = TextLength(bytes.size());
    String text;
    UChar* out = text.getBuffer(length);
    for (unsigned char const byte : bytes) *out++ = byte;
    text.releaseBuffer(length);
    return text;
}

}  // namespace qmx::internal
