/*
 * Wipes the key's bytes before their memory is freed, and widens them to text one by one, so that
 * byte 0x80 becomes the unit 0x0080.
 */
#include "QMX/publ/Properties/EncryptionKey.h"

#include <cstring>

namespace qmx {

EncryptionKey::~EncryptionKey() {
    // Unlike a plain `memset`, this call is not optimised away.
    if (!mBytes.empty()) explicit_bzero(mBytes.data(), mBytes.size());
}

String EncryptionKey::ToString() const {
    String text(static_cast<int>(mBytes.size()), UChar{0}, 0);
    for (UChar const unit : mBytes) text += unit;
    return text;
}

EncryptionKey* MakeNewEncryptionKey(unsigned char const* bytes, unsigned length) {
    return new EncryptionKey(bytes, length);
}

}  // namespace qmx
