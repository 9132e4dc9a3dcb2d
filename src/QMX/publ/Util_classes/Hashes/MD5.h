#pragma once

#include <cstdint>
#include <mutex>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// A digest in the making. A new one has seen no bytes.
struct KESTRIMOR_MD5 {
    uint32_t state[4] = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    uint32_t count[2] = {};         ///< Bits seen, the low word first.
    unsigned char buffer[64] = {};  ///< Input that does not fill a block yet.
};

void my_MD5Update(KESTRIMOR_MD5* context, unsigned char const* data, uint32_t length);

/// Writes the 16 bytes of the digest and clears the context to zeros.
void my_MD5Final(unsigned char* digest16, KESTRIMOR_MD5* context);

/// Held while `GetMD5` makes and reads the narrow form of its text, so that threads may hash one string together.
extern std::recursive_mutex gMD5Mutex;

/// Writes the digest of `text` as 32 upper-case hexadecimal digits, without a terminator.
/// Only as many bytes of the narrow form are hashed as the text has UTF-16 units.
void GetMD5(String const& text, unsigned char* out);

}  // namespace qmx
