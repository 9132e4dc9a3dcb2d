/*
 * Decodes a version-2 PICT picture that consists of one direct-colour pixel map. The offset of the
 * first opcode comes from a signature search; from there the decoder steps over a few known
 * opcodes up to the pixel map, whose description then steers how each row is fetched, expanded and
 * turned into pixels. One big-endian reader passes by reference from stage to stage, so fields
 * must be consumed in the order of the file.
 */
#include <optional>

#include "QMX/publ/Pictures/Kit/ByteReader.h"
#include "QMX/publ/Pictures/Kit/codecs.h"
#include "QMX/publ/Pictures/Kit/pict_format.h"

namespace qmx::picture_kit {
namespace {

using namespace std::string_view_literals;
using Reader = ByteReader<std::endian::big>;

constexpr std::string_view kVersion2Signature = "\x00\x11\x02\xFF"sv;
constexpr size_t kHeaderDataSize = 24;

[[noreturn]] void ThrowNotSupported() {
    throw PLTextException(PLTextException::kFormatNotSupported,
                          "Only PICT pictures made of one direct-colour pixel map are supported.");
}

[[noreturn]] void ThrowDamaged() { throw PLTextException(PLTextException::kDamaged, "The PICT picture is damaged."); }

// Tries the version at offset 10, as in a picture in memory, then at 522, behind the file header.
// The result lies past the four signature bytes, so it is 14 or 526.
std::optional<size_t> FirstOpcodeOffset(ByteView bytes) {
    for (size_t offset : {pict::kVersionOffset, pict::kFileHeaderSize + pict::kVersionOffset})
        if (HasSignature(bytes, offset, kVersion2Signature)) return offset + kVersion2Signature.size();
    return std::nullopt;
}

struct PixelMap {
    size_t row_bytes;
    int width;
    int height;
    uint16_t packing;
    uint16_t depth;
    uint16_t components;
};

PixelMap ReadPixelMap(Reader& in) {
    auto const coordinate = [&] { return static_cast<int16_t>(in.u16()); };
    PixelMap map{};
    in.skip(4);  // base address
    map.row_bytes = in.u16() & ~pict::kPixelMapFlag;
    int const top = coordinate();
    int const left = coordinate();
    map.height = coordinate() - top;
    map.width = coordinate() - left;
    in.skip(2);  // version
    map.packing = in.u16();
    in.skip(14);  // packed size, resolutions, pixel type
    map.depth = in.u16();
    map.components = in.u16();
    in.skip(32);  // component size, plane bytes, colour table, reserved, two rectangles, transfer mode

    if ((map.depth != 16 && map.depth != 32) || (map.components != 3 && map.components != 4)) ThrowNotSupported();
    // Depth 16 goes with runs of whole pixels, depth 32 with runs of single components, and
    // default packing means the same. Packing 4 at depth 16, or 3 at depth 32, is refused.
    uint16_t const runs = map.depth == 16 ? pict::kByPixel : pict::kByComponent;
    if (map.packing == pict::kDefaultPacking) map.packing = runs;
    if (map.packing != runs && map.packing != pict::kUnpacked &&
        !(map.packing == pict::kWithoutPadByte && map.depth == 32))
        ThrowNotSupported();
    return map;
}

/// Expands runs of items of `item_size` bytes.
Bytes Unpack(Reader in, size_t item_size) {
    Bytes out;
    while (!in.rest().empty()) {
        // A count from 0 up announces that many items plus one, copied once; a negative one
        // repeats the single item after it. With `item_size` 1, 02 copies three bytes and FD,
        // which is -3, writes the next byte four times. -128 has no item after it.
        int const count = static_cast<int8_t>(in.u8());
        if (count == INT8_MIN) continue;
        ByteView const run = in.take(count < 0 ? item_size : item_size * (count + 1));
        for (int copies = count < 0 ? 1 - count : 1; copies > 0; --copies)
            out.insert(out.end(), run.begin(), run.end());
    }
    return out;
}

// A packed row carries its own length, so `Unpack` gets a reader that ends with the row. An
// unpacked row takes all of `row_bytes`, including any padding, which `ConvertRow` leaves unread.
Bytes ReadRow(Reader& in, PixelMap const& map) {
    if (map.packing == pict::kByPixel || map.packing == pict::kByComponent) {
        size_t const size = in.number(pict::RowCountWidth(map.row_bytes));
        return Unpack(Reader(in.take(size)), map.packing == pict::kByPixel ? 2 : 1);
    }
    ByteView const row = in.take(map.packing == pict::kUnpacked ? map.row_bytes : 3 * map.width);
    return {row.begin(), row.end()};
}

/// A fourth component, which comes first, is ignored: few writers give it a meaning.
void ConvertRow(ByteView samples, PixelMap const& map, std::span<Pixel> row) {
    Reader in(samples);
    size_t const width = row.size();
    if (map.packing == pict::kByComponent) {
        // Each component fills a plane of its own. With four components and 100 pixels, 100 bytes
        // are skipped; then red is at 0 to 99, green at 100 to 199 and blue at 200 to 299.
        in.skip((map.components - 3) * width);
        ByteView const planes = in.take(3 * width);
        for (size_t x = 0; x < width; ++x) row[x] = Pixel::rgb(planes[x], planes[width + x], planes[2 * width + x]);
        return;
    }
    int const bits = map.depth == 16 ? 5 : 8;
    uint32_t const mask = (1u << bits) - 1;
    for (Pixel& pixel : row) {
        uint32_t const value = in.number(map.packing == pict::kWithoutPadByte ? 3 : map.depth / 8);
        pixel = Pixel::rgb(MaskedSample(value >> 2 * bits, mask), MaskedSample(value >> bits, mask),
                           MaskedSample(value, mask));
    }
}

PLBmp ReadDirectBits(Reader& in) {
    PixelMap const map = ReadPixelMap(in);
    PLBmp bitmap(map.width, map.height);
    for (uint32_t y = 0; y < bitmap.height(); ++y) ConvertRow(ReadRow(in, map), map, bitmap.row(y));

    // Most writers pad the rows to an even length; ours does not.
    if (HasSignature(in.rest(), 1, "\x00\xFF"sv)) in.skip(1);
    // Any further drawing would be missing from the bitmap, so only the end opcode is accepted
    // here.
    if (in.u16() != pict::kEndOfPicture) ThrowNotSupported();
    return bitmap;
}

}  // namespace

bool IsPict(ByteView bytes) { return FirstOpcodeOffset(bytes).has_value(); }

PLBmp DecodePict(ByteView bytes) {
    auto const start = FirstOpcodeOffset(bytes);
    if (!start) ThrowNotSupported();
    for (Reader in(bytes, *start);;) {
        switch (in.u16()) {
            case pict::kNothing:
            case pict::kDefaultHighlight: break;
            case pict::kHeader: in.skip(kHeaderDataSize); break;
            case pict::kClipRegion: {
                uint16_t const size = in.u16();
                // The size counts its own two bytes: 10 leaves 8 to skip. Below 2 the subtraction
                // would wrap to a huge number.
                if (size < sizeof size) ThrowDamaged();
                in.skip(size - sizeof size);
                break;
            }
            case pict::kDirectBits: return ReadDirectBits(in);
            default: ThrowNotSupported();
        }
    }
}

}  // namespace qmx::picture_kit
