#include <png.h>

#include "QMX/publ/Pictures/Kit/codecs.h"

namespace qmx::picture_kit {

bool IsPng(ByteView bytes) { return HasSignature(bytes, 0, "\x89PNG\r\n\x1A\n"); }

PLBmp DecodePng(ByteView bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    std::unique_ptr<png_image, decltype(&png_image_free)> const release(&image, png_image_free);

    if (png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) {
        PLBmp bitmap(image.width, image.height);
        image.format = PNG_FORMAT_BGRA;
        // Without this, 16-bit samples would be taken as linear light and come out brighter.
        image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
        if (png_image_finish_read(&image, nullptr, bitmap.pixels().data(), 0, nullptr)) return bitmap;
    }
    throw PLTextException(PLTextException::kDamaged, image.message);
}

}  // namespace qmx::picture_kit
