/*
 * Packs integers into one to nine bytes and unpacks them. The writer works out the length first
 * and then fills the bytes from last to first, while the reader goes forward and shifts each group
 * in from the right.
 */
#include "QMX/publ/Util_classes/Encodings/VarInt.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace qmx {
namespace {

constexpr int kGroupBits = 7;
constexpr unsigned kGroupMask = 0x7F;
constexpr unsigned kMoreFollows = 0x80;

}  // namespace

int PutVarInt64(unsigned char* out, unsigned long long value) {
    // 300 has 9 bits, so (9 + 6) / 7 gives 2 bytes, 0x82 0x2C. Zero has no bits and is raised to 1
    // byte; 64 bits would make 10 groups and are held to 9.
    int const groups = (static_cast<int>(std::bit_width(value)) + kGroupBits - 1) / kGroupBits;
    int const length = std::clamp(groups, 1, kMaxVarIntLength);
    int const lastBits = length == kMaxVarIntLength ? 8 : kGroupBits;

    out[length - 1] = value & ((1U << lastBits) - 1);
    value >>= lastBits;
    for (int i = length - 2; i >= 0; --i, value >>= kGroupBits) out[i] = (value & kGroupMask) | kMoreFollows;
    return length;
}

int GetVarInt64(unsigned char const* in, unsigned long long* value) {
    unsigned long long number = 0;
    // Nothing tells where the input ends, so the whole number must be readable.
    for (int length = 1; length < kMaxVarIntLength; ++length, ++in) {
        number = number << kGroupBits | (*in & kGroupMask);
        if (!(*in & kMoreFollows)) {
            *value = number;
            return length;
        }
    }
    *value = number << 8 | *in;
    return kMaxVarIntLength;
}

int GetVarInt32_(unsigned char const* in, unsigned int* value) {
    unsigned long long wide = 0;
    int const length = GetVarInt64(in, &wide);
    *value = std::min<unsigned long long>(wide, std::numeric_limits<unsigned int>::max());
    // The length is that of the stored number even when the value was capped, so a caller can step
    // past it.
    return length;
}

}  // namespace qmx
