#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "QMX/publ/Values/Buffers/ByteBuffer.h"

namespace qmx {

/// Working space for one conversion or copy: on the stack while it is small.
class ScratchBuffer {
public:
    explicit ScratchBuffer(std::uint64_t size) : mLarge(size > kInlineSize ? size : 0) {}

    char* data() { return mLarge.begin() ? mLarge.begin() : mSmall.data(); }

private:
    static constexpr unsigned int kInlineSize = 256;

    alignas(std::max_align_t) std::array<char, kInlineSize> mSmall;
    ByteBuffer mLarge;
};

}  // namespace qmx
