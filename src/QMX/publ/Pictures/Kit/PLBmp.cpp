#include "QMX/publ/Pictures/Kit/PLBmp.h"

#include <algorithm>
#include <new>

#include "QMX/publ/Pictures/Kit/PLTextException.h"

namespace qmx {

uint64_t gMaxPicturePixels = 200'000'000;  // A sheet of A4 at 1200 dpi, or the photograph of a 200-megapixel camera.

PLBmp::PLBmp(int64_t width, int64_t height) : mWidth(width), mHeight(height) {
    int64_t const most = std::min<uint64_t>(gMaxPicturePixels, UINT32_MAX / sizeof(Pixel));
    if (width < 0 || height < 0 || width > most || height > most || width * height > most)
        throw PLTextException(PLTextException::kBadSize, "The size of the picture is negative or too large.");

    // The system zeroes such pages on first use, so a header that lies about its size costs no memory.
    mPixels.reset(static_cast<Pixel*>(std::calloc(std::max<size_t>(width * height, 1), sizeof(Pixel))));
    if (!mPixels) throw std::bad_alloc();
}

bool PLBmp::HasAlpha() const {
    return std::ranges::any_of(pixels(), [](Pixel pixel) { return pixel.alpha != Pixel::kOpaque; });
}

void PLBmp::CopyRowAsRgb(uint32_t y, bool with_alpha, uint8_t* out) const {
    for (Pixel pixel : row(y)) {
        *out++ = pixel.red;
        *out++ = pixel.green;
        *out++ = pixel.blue;
        if (with_alpha) *out++ = pixel.alpha;
    }
}

}  // namespace qmx
