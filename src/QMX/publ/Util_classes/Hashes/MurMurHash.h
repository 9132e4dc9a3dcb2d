#pragma once

#include <cstdint>

#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// MurmurHash2A with seed 0, over bytes that arrive in any number of pieces.
class MurMurHash {
public:
    /// Forgets the bytes added so far.
    void Init() { *this = {}; }

    void Add(unsigned char const* data, int length);

    /// The hash of the bytes added so far, which are then forgotten.
    [[nodiscard]] uint32_t Calculate();

private:
    void AddToTail(unsigned char byte);
    void Mix(uint32_t word);

    uint32_t mHash = 0;
    uint32_t mTail = 0;   ///< Bytes that do not fill a word yet, the first in the lowest place.
    uint32_t mCount = 0;  ///< How many of them there are.
    uint32_t mSize = 0;
};

/// Only as many bytes of the narrow form are hashed as the text has UTF-16 units.
uint32_t GetMurMurHash(String const& text);

}  // namespace qmx
