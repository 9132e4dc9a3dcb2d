#pragma once

#include <cstdint>
#include <string>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// The bytes in the standard alphabet, padded. With `withLineBreaks`, CR LF follows every 76th character.
std::string DataToBase64AsStdString(char const* data, uint32_t length, bool withLineBreaks);
String DataToBase64(char const* data, uint32_t length, bool withLineBreaks);

/// The bytes that `text` encodes, one unit for each. White space is skipped and padding is optional.
/// A text that is not Base64 gives the empty string.
String DataFromBase64(String const& text);

}  // namespace qmx
