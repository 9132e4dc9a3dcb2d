/*
 * Produces numbers from two seeds that feed each other, both kept below `kMaxValue`.
 */
#include "QMX/publ/Util_classes/Hashes/Random.h"

#include "QMX/publ/Values/Dates/Calendar.h"

namespace qmx {
namespace {

constexpr uint32_t kMaxValue = 0x3FFFFFFF;

}  // namespace

void Random::Init() {
    auto const first = static_cast<uint32_t>(GetMagicTimeStamp());
    auto const second = static_cast<uint32_t>(GetMagicTimeStamp());
    Init(first * 65537 + 55555555, second * 0x10000001);
}

void Random::Init(uint32_t seed1, uint32_t seed2) {
    mSeed1 = seed1 % kMaxValue;
    mSeed2 = seed2 % kMaxValue;
}

double Random::Value() {
    // With both seeds below 0x3FFFFFFF, three times one plus the other still fits 32 bits. Seeds 1
    // and 2 become 5 and then 5 + 2 + 33 = 40.
    mSeed1 = (mSeed1 * 3 + mSeed2) % kMaxValue;
    mSeed2 = (mSeed1 + mSeed2 + 33) % kMaxValue;
    return mSeed1 / double{kMaxValue};
}

}  // namespace qmx
