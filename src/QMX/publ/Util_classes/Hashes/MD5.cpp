/*
 * Computes MD5 digests with OpenSSL while the state between calls stays in the library's own
 * structure. Each step rebuilds an `MD5_CTX` from that structure, lets OpenSSL work on it and
 * copies the result back.
 */
#include "QMX/publ/Util_classes/Hashes/MD5.h"

// Only the low-level interface works on a state that the caller keeps.
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/md5.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>

#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Util_classes/Hashes/HashedBytes.h"

namespace qmx {
namespace {

MD5_CTX Resume(KESTRIMOR_MD5 const& context) {
    auto const& [a, b, c, d] = context.state;
    auto const& [low, high] = context.count;
    // The bit count also tells how many bytes wait in the buffer: after 70 bytes it is 560, and
    // 560 / 8 % 64 gives 6. The high word does not matter here, since 2^32 bits are whole blocks.
    MD5_CTX digest{a, b, c, d, low, high, {}, low / CHAR_BIT % MD5_CBLOCK};
    std::memcpy(digest.data, context.buffer, MD5_CBLOCK);
    return digest;
}

KESTRIMOR_MD5 Suspend(MD5_CTX const& digest) {
    KESTRIMOR_MD5 context{{digest.A, digest.B, digest.C, digest.D}, {digest.Nl, digest.Nh}, {}};
    std::memcpy(context.buffer, digest.data, MD5_CBLOCK);
    return context;
}

}  // namespace

std::recursive_mutex gMD5Mutex;

void my_MD5Update(KESTRIMOR_MD5* context, unsigned char const* data, uint32_t length) {
    MD5_CTX digest = Resume(*context);
    MD5_Update(&digest, data, length);
    *context = Suspend(digest);
}

// The zeros left behind are not the start values, so another digest needs a new context.
void my_MD5Final(unsigned char* digest16, KESTRIMOR_MD5* context) {
    MD5_CTX digest = Resume(*context);
    MD5_Final(digest16, &digest);
    *context = Suspend(MD5_CTX{});
}

void GetMD5(String const& text, unsigned char* out) {
    KESTRIMOR_MD5 context;
    {
        std::lock_guard const lock(gMD5Mutex);
        // The span borrows bytes from the string, so they are hashed before the lock is released.
        auto const bytes = internal::HashedBytes(text);
        my_MD5Update(&context, bytes.data(), bytes.size());
    }
    std::array<unsigned char, MD5_DIGEST_LENGTH> digest;
    my_MD5Final(digest.data(), &context);
    for (unsigned char const byte : digest) out = std::copy_n(sHex[byte], 2, out);
}

}  // namespace qmx
