#include "QMX/publ/Pictures/Kit/codecs.h"

#include <cstring>

namespace qmx::picture_kit {

bool has_signature(ByteView bytes, size_t offset, std::string_view signature) {
    return bytes.size() >= offset + signature.size() &&
           std::memcmp(bytes.data() + offset, signature.data(), signature.size()) == 0;
}

PLBmp decode_any(ByteView bytes) {
    if (is_bmp(bytes)) return decode_bmp(bytes);
    if (is_jpeg(bytes)) return decode_jpeg(bytes);
    if (is_png(bytes)) return decode_png(bytes);
    if (is_tiff(bytes)) return decode_tiff(bytes);
    // Last, because a PICT may start with any bytes.
    if (is_pict(bytes)) return decode_pict(bytes);
    throw PLTextException(PLTextException::kFormatUnknown, "The format of the picture is unknown.");
}

}  // namespace qmx::picture_kit
