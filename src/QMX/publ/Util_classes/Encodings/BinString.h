#pragma once

#include <cstdint>

#include "QMX/publ/Util_classes/Strings/String.h"

// Bytes as '0' and '1' characters, eight for each byte, the most significant bit first.
// Where `length` is a reference, it is the size of the input on entry and that of the result on return.
// Null input changes nothing.

namespace qmx {

String DataToBinString(unsigned char const* data, uint32_t length);

/// `out` has room for eight units a byte; no terminator is written.
void DataToBinString(unsigned char const* data, UChar* out, uint32_t& length);

/// Any character but '1' is a clear bit; those after the last whole group of eight are ignored.
void DataFromBinString(UChar const* text, unsigned char* out, uint32_t& length);

/// The caller frees the result with `delete[]`; it is null for a null text.
[[nodiscard]] unsigned char* DataFromBinString(UChar const* text, uint32_t& length);
[[nodiscard]] unsigned char* DataFromBinString(char const* text, uint32_t& length);

}  // namespace qmx
