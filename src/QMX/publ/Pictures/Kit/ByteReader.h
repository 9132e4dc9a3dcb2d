#pragma once

#include <bit>

#include "QMX/publ/Pictures/Kit/codecs.h"

namespace qmx::picture_kit {

/// Reads the fields of a picture file in order. Reading past the end throws `PLTextException`.
template <std::endian order>
class ByteReader {
public:
    explicit ByteReader(ByteView bytes, uint64_t start = 0) : mRest(bytes) { skip(start); }

    ByteView rest() const { return mRest; }

    ByteView take(uint64_t n) {
        if (n > mRest.size()) throw PLTextException(PLTextException::kDamaged, "The picture ends too early.");
        ByteView const taken = mRest.first(n);
        mRest = mRest.subspan(n);
        return taken;
    }

    void skip(uint64_t n) { take(n); }

    /// An unsigned number of up to four bytes.
    uint32_t number(size_t width) {
        ByteView const bytes = take(width);
        uint32_t value = 0;
        for (size_t i = 0; i < width; ++i) value = value << 8 | bytes[order == std::endian::big ? i : width - 1 - i];
        return value;
    }

    uint8_t u8() { return number(1); }
    uint16_t u16() { return number(2); }
    uint32_t u32() { return number(4); }

private:
    ByteView mRest;
};

/// The bits of `value` under `mask`, stretched to the range 0 to 255; 0 for an empty mask.
inline uint8_t MaskedSample(uint32_t value, uint32_t mask) {
    return mask == 0 ? 0 : (uint64_t{value & mask} * 255 + mask / 2) / mask;
}

}  // namespace qmx::picture_kit
