/*
 * Computes a checksum byte by byte, with a table made at compile time that replaces eight
 * single-bit steps.
 */
#include "QMX/publ/Util_classes/Hashes/CRC32.h"

#include <array>
#include <span>

namespace qmx {
namespace {

constexpr uint32_t kPolynomial = 0x04C11DB7;

constexpr auto kRemainders = [] {
    std::array<uint32_t, 256> remainders{};
    for (uint32_t byte = 0; byte < remainders.size(); ++byte) {
        uint32_t remainder = byte << 24;
        // Byte 1 reaches the top bit after seven shifts, so the eighth makes its entry 0x04C11DB7.
        for (int bit = 0; bit < 8; ++bit) remainder = (remainder << 1) ^ (remainder >> 31 ? kPolynomial : 0);
        remainders[byte] = remainder;
    }
    return remainders;
}();

}  // namespace

uint32_t CRC32(unsigned char const* data, uint32_t length) { return crc32B(data, length, 0); }

uint32_t crc32B(unsigned char const* data, uint32_t length, uint32_t crc) {
    // This undoes the inversion on return, so that a result can be passed in again for the next
    // piece.
    crc = ~crc;
    for (unsigned char const byte : std::span(data, length)) crc = (crc << 8) ^ kRemainders[(crc >> 24) ^ byte];
    return ~crc;
}

uint32_t crc32DW(unsigned char const* data, uint32_t length, uint32_t crc) {
    // Of 10 bytes, only the first 8 count.
    return crc32B(data, length - length % sizeof(uint32_t), crc);
}

}  // namespace qmx
