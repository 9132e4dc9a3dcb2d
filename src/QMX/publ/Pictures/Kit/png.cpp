#include <png.h>

#include <algorithm>

#include "QMX/publ/Pictures/Kit/ByteReader.h"

namespace qmx::picture_kit {
namespace {

/// A copy without the compressed texts ahead of the pixels, or nothing if there are none. libpng would expand and keep
/// them all: gigabytes for a file of some megabytes. It would also reserve what a chunk announces but the file doesn't
/// hold, so that is refused.
Bytes WithoutCompressedTexts(ByteView bytes) {
    constexpr size_t kSignatureSize = 8;
    constexpr size_t kFrameSize = 12;
    Bytes result;
    auto kept = bytes.begin();
    for (ByteView rest = bytes.subspan(std::min(kSignatureSize, bytes.size())); !HasSignature(rest, 4, "IDAT");) {
        uint64_t const size = kFrameSize + ByteReader<std::endian::big>(rest).u32();
        ByteView const next = ByteReader<std::endian::big>(rest, size).rest();
        if (HasSignature(rest, 4, "zTXt") || HasSignature(rest, 4, "iTXt")) {
            result.insert(result.end(), kept, rest.begin());
            kept = next.begin();
        }
        rest = next;
    }
    if (kept != bytes.begin()) result.insert(result.end(), kept, bytes.end());
    return result;
}

}  // namespace

bool IsPng(ByteView bytes) { return HasSignature(bytes, 0, "\x89PNG\r\n\x1A\n"); }

PLBmp DecodePng(ByteView bytes) {
    Bytes const without_texts = WithoutCompressedTexts(bytes);
    if (!without_texts.empty()) bytes = without_texts;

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
