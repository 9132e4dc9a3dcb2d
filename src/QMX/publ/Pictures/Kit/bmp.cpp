#include <algorithm>
#include <array>

#include "QMX/publ/Pictures/Kit/ByteReader.h"
#include "QMX/publ/Pictures/Kit/codecs.h"

namespace qmx::picture_kit {
namespace {

using Reader = ByteReader<std::endian::little>;

constexpr uint32_t kFileHeaderSize = 14;
constexpr uint32_t kArrayHeaderSize = 14;
constexpr uint32_t kCoreHeaderSize = 12;
constexpr uint32_t kInfoHeaderSize = 40;
constexpr uint32_t kAlphaMaskHeaderSize = 56;
constexpr uint32_t kPixelsPerMetreAt72Dpi = 2835;

enum Compression : uint32_t { kNone = 0, kRuns8 = 1, kRuns4 = 2, kBitFields = 3 };

struct Masks {
    uint32_t red, green, blue, alpha;
};

struct Header {
    uint32_t pixels_offset = 0;
    int64_t width = 0;
    int64_t height = 0;  ///< Negative when the top row comes first.
    uint16_t depth = 0;
    uint32_t compression = kNone;
    Masks masks{};
    std::array<Pixel, 256> palette{};
};

[[noreturn]] void ThrowNotSupported() {
    throw PLTextException(PLTextException::kFormatNotSupported, "This kind of BMP picture is not supported.");
}

bool IsSupported(Header const& header) {
    switch (header.depth) {
        case 1:
        case 24: return header.compression == kNone;
        case 4: return header.compression == kNone || header.compression == kRuns4;
        case 8: return header.compression == kNone || header.compression == kRuns8;
        case 16:
        case 32: return header.compression == kNone || header.compression == kBitFields;
        default: return false;
    }
}

Masks DefaultMasks(uint16_t depth) {
    if (depth == 16) return {0x7C00, 0x03E0, 0x001F, 0};
    return {0xFF0000, 0x00FF00, 0x0000FF, depth == 32 ? 0xFF000000 : 0};
}

void ReadPalette(Header& header, Reader in, uint32_t colours, size_t entry_size) {
    uint32_t const most = 1u << header.depth;
    header.palette.fill(Pixel::rgb(0, 0, 0));
    for (Pixel& colour : std::span(header.palette).first(colours == 0 ? most : std::min(colours, most))) {
        ByteView const entry = in.take(entry_size);
        colour = Pixel::rgb(entry[2], entry[1], entry[0]);
    }
}

Header ReadHeader(ByteView bytes) {
    uint32_t const start = HasSignature(bytes, 0, "BA") ? kArrayHeaderSize : 0;
    if (!HasSignature(bytes, start, "BM")) ThrowNotSupported();

    Header header;
    Reader in(bytes, start + kFileHeaderSize - sizeof header.pixels_offset);
    header.pixels_offset = in.u32();
    uint32_t const size = in.u32();
    bool const core = size == kCoreHeaderSize;
    header.width = core ? in.u16() : static_cast<int32_t>(in.u32());
    header.height = core ? in.u16() : static_cast<int32_t>(in.u32());
    in.skip(2);  // planes
    header.depth = in.u16();
    uint32_t colours = 0;
    if (size >= kInfoHeaderSize) {
        header.compression = in.u32();
        in.skip(12);  // size of the pixels, resolutions
        colours = in.u32();
        in.skip(4);  // important colours
    }
    if (size < kCoreHeaderSize || !IsSupported(header)) ThrowNotSupported();

    if (header.depth <= 8)
        ReadPalette(header, Reader(bytes, uint64_t{start} + kFileHeaderSize + size), colours, core ? 3 : 4);
    else if (header.compression == kBitFields)
        header.masks = {in.u32(), in.u32(), in.u32(), size >= kAlphaMaskHeaderSize ? in.u32() : 0};
    else
        header.masks = DefaultMasks(header.depth);
    return header;
}

/// The rows are counted in the order of the file.
std::span<Pixel> StoredRow(PLBmp& bitmap, Header const& header, uint32_t index) {
    return bitmap.row(header.height < 0 ? index : bitmap.height() - 1 - index);
}

/// The colour of pixel `x` of a run of palette indexes, the first of which is in the high bits.
Pixel IndexedColour(Header const& header, ByteView indexes, size_t x) {
    size_t const bit = x * header.depth;
    return header.palette[indexes[bit / 8] >> (8 - header.depth - bit % 8) & ((1 << header.depth) - 1)];
}

Pixel DirectColour(Masks const& masks, uint32_t value) {
    return Pixel::rgb(MaskedSample(value, masks.red), MaskedSample(value, masks.green), MaskedSample(value, masks.blue),
                      MaskedSample(value, masks.alpha));
}

void ReadRows(Reader in, Header const& header, PLBmp& bitmap) {
    uint64_t const row_size = (uint64_t{bitmap.width()} * header.depth + 31) / 32 * 4;
    for (uint32_t y = 0; y < bitmap.height(); ++y) {
        Reader samples(in.take(row_size));
        std::span<Pixel> const row = StoredRow(bitmap, header, y);
        for (size_t x = 0; x < row.size(); ++x)
            row[x] = header.depth <= 8 ? IndexedColour(header, samples.rest(), x)
                                       : DirectColour(header.masks, samples.number(header.depth / 8));
    }
    // Most writers leave the fourth byte at zero, which then does not mean transparent.
    if (std::ranges::all_of(bitmap.pixels(), [](Pixel pixel) { return pixel.alpha == 0; }))
        for (Pixel& pixel : bitmap.pixels()) pixel.alpha = Pixel::kOpaque;
}

/// Pixels that no run covers stay transparent.
void ReadRuns(Reader in, Header const& header, PLBmp& bitmap) {
    enum Escape { kEndOfRow = 0, kEndOfBitmap = 1, kMove = 2 };
    uint64_t x = 0;
    uint64_t y = 0;
    auto const put = [&](Pixel colour) {
        if (x < bitmap.width()) StoredRow(bitmap, header, y)[x++] = colour;
    };
    while (y < bitmap.height()) {
        uint8_t const count = in.u8();
        ByteView const operand = in.take(1);
        if (count > 0) {
            for (size_t i = 0; i < count; ++i) put(IndexedColour(header, operand, i % (8 / header.depth)));
        } else if (operand[0] == kEndOfRow) {
            x = 0;
            ++y;
        } else if (operand[0] == kEndOfBitmap) {
            return;
        } else if (operand[0] == kMove) {
            x += in.u8();
            y += in.u8();
        } else {
            ByteView const indexes = in.take((operand[0] * header.depth + 15) / 16 * 2);
            for (size_t i = 0; i < operand[0]; ++i) put(IndexedColour(header, indexes, i));
        }
    }
}

}  // namespace

bool IsBmp(ByteView bytes) {
    return std::ranges::any_of(std::array{"BM", "BA", "IC", "CI", "CP"},
                               [=](char const* signature) { return HasSignature(bytes, 0, signature); });
}

PLBmp DecodeBmp(ByteView bytes) {
    Header const header = ReadHeader(bytes);
    if (header.width <= 0 || header.height == 0)
        throw PLTextException(PLTextException::kDamaged, "The BMP picture has no pixels.");
    PLBmp bitmap(header.width, std::abs(header.height));
    bool const runs = header.compression == kRuns4 || header.compression == kRuns8;
    (runs ? ReadRuns : ReadRows)(Reader(bytes, header.pixels_offset), header, bitmap);
    return bitmap;
}

Bytes EncodeBmp(PLBmp const& bitmap) {
    constexpr uint32_t kPixelsOffset = kFileHeaderSize + kInfoHeaderSize;
    size_t const pixels_size = bitmap.pixels().size_bytes();

    Bytes out{'B', 'M'};
    out.reserve(kPixelsOffset + pixels_size);
    auto const put = [&](size_t width, std::initializer_list<size_t> values) {
        for (size_t value : values)
            for (size_t i = 0; i < width; ++i) out.push_back(value >> 8 * i & 0xFF);
    };
    put(4, {kPixelsOffset + pixels_size, 0, kPixelsOffset});
    put(4, {kInfoHeaderSize, bitmap.width(), bitmap.height()});
    put(2, {1, 32});  // planes, depth
    put(4, {kNone, pixels_size, kPixelsPerMetreAt72Dpi, kPixelsPerMetreAt72Dpi, 0, 0});
    for (uint32_t y = bitmap.height(); y-- > 0;) {
        auto const* const row = reinterpret_cast<uint8_t const*>(bitmap.row(y).data());
        out.insert(out.end(), row, row + bitmap.row(y).size_bytes());
    }
    return out;
}

}  // namespace qmx::picture_kit
