/*
 * Writes a bitmap as a PICT picture, built up in a byte vector: a header, one packed row after
 * another, then the end opcode. Header and end opcode are big-endian 16-bit words, in the order in
 * which the PICT decoder reads them back. The picture reaches the caller's buffer only once its
 * length is known to fit.
 */
#include "QMX/publ/Pictures/PictWriter.h"

#include <algorithm>
#include <vector>

#include "QMX/publ/Pictures/Kit/PLBmp.h"
#include "QMX/publ/Pictures/Kit/pict_format.h"

namespace qmx {
namespace {

// Row bytes share a 16-bit field with `kPixelMapFlag`: 8191 pixels of 4 bytes make 32764, but 8192
// would make 32768, the flag itself.
constexpr uint32_t kMaxWidth = 8191;
constexpr uint32_t kMaxHeight = 32767;
constexpr size_t kLongestRun = 127;
// The 122 bytes of `PutHeader` and 2 for the end opcode; it must change along with them.
constexpr unsigned kSizeWithoutRows = 124;

using Bytes = std::vector<uint8_t>;

void PutWords(Bytes& out, std::initializer_list<size_t> words) {
    for (size_t word : words) {
        out.push_back(word >> 8 & 0xFF);
        out.push_back(word & 0xFF);
    }
}

void PutHeader(Bytes& out, uint32_t width, uint32_t height) {
    constexpr size_t kExtendedHeader = 0xFFFE;
    constexpr size_t kResolution = 72;
    constexpr size_t kDirectColour = 16;
    constexpr size_t kDitheredCopy = 0x40;
    std::initializer_list<size_t> const frame{0, 0, height, width};

    PutWords(out, {0});  // the size, which readers ignore
    PutWords(out, frame);
    PutWords(out, {pict::kVersion, pict::kVersion2});

    PutWords(out, {pict::kHeader, kExtendedHeader, 0, 0, kResolution, 0, kResolution});
    PutWords(out, frame);
    PutWords(out, {0, 0x1E});  // reserved

    PutWords(out, {pict::kClipRegion, 10});
    PutWords(out, frame);

    PutWords(out, {pict::kDirectBits, 0, 0xFF});  // the placeholder of the base address
    PutWords(out, {pict::kPixelMapFlag + sizeof(Pixel) * width});
    PutWords(out, frame);
    PutWords(out, {0, pict::kByComponent, 0, 0});  // version, packing, packed size
    PutWords(out, {0, kResolution, 0, kResolution});
    PutWords(out, {kDirectColour, 32, 3, 8});  // bits for a pixel, components, bits for a component
    PutWords(out, {0, 0, 0, 0, 0, 0});         // plane bytes, colour table, reserved
    PutWords(out, frame);                      // source
    PutWords(out, frame);                      // destination
    PutWords(out, {kDitheredCopy});
}

/// A run's first two samples decide its kind; a literal run then takes all it can, repeats included.
void PackComponent(Bytes& out, std::span<Pixel const> row, uint8_t Pixel::* component) {
    while (!row.empty()) {
        auto const longest = row.first(std::min(row.size(), kLongestRun));
        uint8_t const first = row.front().*component;
        size_t const repeats =
            std::ranges::find_if(longest, [=](uint8_t sample) { return sample != first; }, component) - longest.begin();
        // Read as signed, the count of a repeat is negative: 5 repeats give 252, or -4, which the
        // decoder expands to 1 + 4 copies. A single sample left at the end becomes a literal run
        // of one.
        if (repeats > 1) {
            out.push_back(257 - repeats);
            out.push_back(first);
        } else {
            out.push_back(longest.size() - 1);
            for (Pixel const& pixel : longest) out.push_back(pixel.*component);
        }
        row = row.subspan(repeats > 1 ? repeats : longest.size());
    }
}

void PutRow(Bytes& out, std::span<Pixel const> row) {
    Bytes packed;
    for (auto component : {&Pixel::red, &Pixel::green, &Pixel::blue}) PackComponent(packed, row, component);
    // 62 pixels are 248 bytes unpacked and get a one-byte count; 63 are 252 and get two. One byte
    // is enough, as 62 pixels pack into at most 3 * (62 + 1) = 189.
    if (pict::RowCountWidth(row.size_bytes()) == 1)
        out.push_back(packed.size());
    else
        PutWords(out, {packed.size()});
    out.insert(out.end(), packed.begin(), packed.end());
}

}  // namespace

unsigned MacPictSizeLimit(PLBmp const& bitmap) {
    if (bitmap.width() > kMaxWidth || bitmap.height() > kMaxHeight) return 0;
    // At worst a component gains one count byte for every 127 samples begun, since a repeat never
    // takes more bytes than it stands for. For 100 by 10 pixels the limit is 124 + 10 * (2 + 3 *
    // (100 + 1)) = 3174.
    size_t const runs = (bitmap.width() + kLongestRun - 1) / kLongestRun;
    return kSizeWithoutRows + bitmap.height() * (2 + 3 * (bitmap.width() + runs));
}

unsigned CreateMacPictFromBmp(PLBmp const* bitmap, unsigned char* out, unsigned size) {
    if (MacPictSizeLimit(*bitmap) == 0) return 0;
    Bytes picture;
    PutHeader(picture, bitmap->width(), bitmap->height());
    for (uint32_t y = 0; y < bitmap->height(); ++y) PutRow(picture, bitmap->row(y));
    PutWords(picture, {pict::kEndOfPicture});

    if (picture.size() > size) return 0;
    std::ranges::copy(picture, out);
    return picture.size();
}

}  // namespace qmx
