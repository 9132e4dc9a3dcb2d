#pragma once

#include <cstdint>

#include "QMX/publ/Base/Implements.h"

namespace qmx {

/// A small generator of pseudo-random numbers that repeats its sequence for the same seeds. Not for secrets.
class Random : public Implements<> {
public:
    /// Seeds the generator from the clock.
    void Init();
    void Init(uint32_t seed1, uint32_t seed2);

    /// The next number, at least 0 and below 1.
    double Value();

private:
    uint32_t mSeed1 = 0;
    uint32_t mSeed2 = 0;
};

}  // namespace qmx
