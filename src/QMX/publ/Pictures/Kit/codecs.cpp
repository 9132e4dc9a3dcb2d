#include "QMX/publ/Pictures/Kit/codecs.h"

#include <cstring>

namespace qmx::picture_kit {

bool HasSignature(ByteView bytes, size_t offset, std::string_view signature) {
    return bytes.size() >= offset + signature.size() &&
           std::memcmp(bytes.data() + offset, signature.data(), signature.size()) == 0;
}

PLBmp DecodeAny(ByteView bytes) {
    if (IsBmp(bytes)) return DecodeBmp(bytes);
    if (IsJpeg(bytes)) return DecodeJpeg(bytes);
    if (IsPng(bytes)) return DecodePng(bytes);
    if (IsTiff(bytes)) return DecodeTiff(bytes);
    // Last, because a PICT may start with any bytes.
    if (IsPict(bytes)) return DecodePict(bytes);
    throw PLTextException(PLTextException::kFormatUnknown, "The format of the picture is unknown.");
}

}  // namespace qmx::picture_kit
