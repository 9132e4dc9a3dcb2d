#pragma once

#include <cstdint>

namespace qmx {

/// The CRC-32/BZIP2 of the bytes: polynomial 0x04C11DB7, most significant bit first. It differs from zlib's checksum.
uint32_t CRC32(unsigned char const* data, uint32_t length);

/// Continues the checksum `crc` of the bytes before `data`; 0 starts a new one.
uint32_t crc32B(unsigned char const* data, uint32_t length, uint32_t crc);

/// As `crc32B`, over the whole 32-bit words among the bytes.
uint32_t crc32DW(unsigned char const* data, uint32_t length, uint32_t crc);

}  // namespace qmx
