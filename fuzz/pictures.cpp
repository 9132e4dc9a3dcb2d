// BMP and PICT, the formats whose decoders are our own. A decoded picture keeps its colours through both encoders.

#include <algorithm>
#include <new>
#include <optional>

#include "QMX/publ/Pictures/Kit/codecs.h"
#include "QMX/publ/Pictures/PictWriter.h"
#include "QMX/publ/Pictures/PictureType.h"
#include "fuzz/support/target.h"

using namespace qmx;
using namespace qmx::picture_kit;

namespace fuzz {
namespace {

/// Run-length coding lets a few bytes stand for a huge picture, which would only be slow to encode.
constexpr size_t kMostEncodedPixels = 20'000;

bool have_same_colours(PLBmp const& a, PLBmp const& b) {
    auto const opaque = [](Pixel pixel) { return Pixel::rgb(pixel.red, pixel.green, pixel.blue); };
    return a.width() == b.width() && std::ranges::equal(a.pixels(), b.pixels(), {}, opaque, opaque);
}

void encode_again(PLBmp const& bitmap) {
    require(have_same_colours(DecodeBmp(EncodeBmp(bitmap)), bitmap));

    Bytes pict(MacPictSizeLimit(bitmap));
    if (pict.empty()) return;
    pict.resize(CreateMacPictFromBmp(&bitmap, pict.data(), pict.size()));
    require(have_same_colours(DecodePict(pict), bitmap));
}

}  // namespace

void run(std::string_view input) {
    Bytes bytes(input.begin(), input.end());
    unsigned char* found = bytes.data();
    unsigned length = bytes.size();
    SmartDetectOfPictureType(found, length);
    require(found + length == bytes.data() + bytes.size());

    // The pixels that a header announces are reserved, untouched, before they are read, so that may fail first.
    std::optional<PLBmp> bitmap;
    succeeds<PLTextException, std::bad_alloc>([&] { bitmap = IsBmp(bytes) ? DecodeBmp(bytes) : DecodePict(bytes); });
    if (bitmap && !bitmap->pixels().empty() && bitmap->pixels().size() <= kMostEncodedPixels) encode_again(*bitmap);
}

}  // namespace fuzz
