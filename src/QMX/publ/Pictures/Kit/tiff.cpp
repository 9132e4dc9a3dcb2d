#include <tiffio.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>

#include "QMX/publ/Pictures/Kit/ByteReader.h"

namespace qmx::picture_kit {
namespace {

using namespace std::string_view_literals;

/// A TIFF file held in memory, whose errors are kept for the exception instead of being printed.
class MemoryTiff {
public:
    /// `mode` is "r" or "w".
    MemoryTiff(ByteView contents, char const* mode, PLTextException::Code failure)
        : mContents(contents), mFailure(failure) {
        std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> const options(TIFFOpenOptionsAlloc(),
                                                                                       TIFFOpenOptionsFree);
        if (!options) throw std::bad_alloc();
        TIFFOpenOptionsSetErrorHandlerExtR(options.get(), KeepError, this);
        TIFFOpenOptionsSetWarningHandlerExtR(options.get(), KeepWarning, this);
        mTiff.reset(TIFFClientOpenExt("memory", mode, this, read, write, seek, close, size, map, unmap, options.get()));
        check(mTiff != nullptr);
    }
    MemoryTiff(MemoryTiff const&) = delete;
    MemoryTiff& operator=(MemoryTiff const&) = delete;

    TIFF* handle() const { return mTiff.get(); }

    /// Of missing data the JPEG and fax codecs only warn, and make the pixels up.
    bool EndsEarly() const { return mEndsEarly; }

    void check(bool succeeded) const {
        if (!succeeded) throw PLTextException(mFailure, mError);
    }

    template <class... Values>
    void set(uint32_t tag, Values... values) {
        check(TIFFSetField(handle(), tag, values...));
    }

    Bytes FinishWriting() {
        check(TIFFFlush(handle()));
        mTiff.reset();
        return std::move(mWritten);
    }

private:
    static MemoryTiff& self(thandle_t client) { return *static_cast<MemoryTiff*>(client); }

    static int KeepError(TIFF*, void* client, char const* /*module*/, char const* format, va_list arguments) {
        std::vsnprintf(self(client).mError, sizeof mError, format, arguments);
        return 1;
    }

    static int KeepWarning(TIFF* tiff, void* client, char const* module, char const* format, va_list arguments) {
        KeepError(tiff, client, module, format, arguments);
        std::string_view const warning = self(client).mError;
        if (warning.find("remature end") != warning.npos || warning.starts_with("Premature EOF"))
            self(client).mEndsEarly = true;
        return 1;
    }

    static tmsize_t read(thandle_t client, void* out, tmsize_t wanted) {
        MemoryTiff& file = self(client);
        ByteView const rest = file.mContents.subspan(std::min<toff_t>(file.mPosition, file.mContents.size()));
        size_t const n = std::min<size_t>(wanted, rest.size());
        std::copy_n(rest.data(), n, static_cast<uint8_t*>(out));
        file.mPosition += n;
        return n;
    }

    static tmsize_t write(thandle_t client, void* bytes, tmsize_t n) try {
        MemoryTiff& file = self(client);
        file.mWritten.resize(std::max<size_t>(file.mWritten.size(), file.mPosition + n));
        file.mContents = file.mWritten;
        std::copy_n(static_cast<uint8_t const*>(bytes), n, file.mWritten.data() + file.mPosition);
        file.mPosition += n;
        return n;
    } catch (std::exception const&) {
        return -1;
    }

    static toff_t seek(thandle_t client, toff_t offset, int whence) {
        toff_t& position = self(client).mPosition;
        return position = offset + (whence == SEEK_CUR ? position : whence == SEEK_END ? size(client) : 0);
    }

    static toff_t size(thandle_t client) { return self(client).mContents.size(); }
    static int close(thandle_t) { return 0; }

    /// Without it, libtiff refuses uncompressed tiles whose size is no multiple of 1024 bytes.
    static int map(thandle_t client, void** base, toff_t* length) {
        *base = const_cast<uint8_t*>(self(client).mContents.data());
        *length = size(client);
        return 1;
    }

    static void unmap(thandle_t, void*, toff_t) {}

    ByteView mContents;
    Bytes mWritten;
    toff_t mPosition = 0;
    PLTextException::Code mFailure;
    char mError[256] = "The TIFF picture cannot be processed.";
    bool mEndsEarly = false;
    /// Last, because closing it uses the other members.
    std::unique_ptr<TIFF, decltype(&TIFFClose)> mTiff{nullptr, TIFFClose};
};

/// libtiff copies the values of each tag. If thousands of them name the same bytes, a file of 8 MB takes 32 GB.
template <std::endian order>
void CheckTags(ByteView bytes) {
    uint32_t const start = ByteReader<order>(bytes, 4).u32();
    ByteReader<order> directory(bytes, start);
    uint64_t copied = 0;
    for (int count = directory.u16(); count > 0; --count) {
        directory.skip(2);
        auto const type = static_cast<TIFFDataType>(std::min<int>(directory.u16(), TIFF_IFD8 + 1));
        uint64_t const size = uint64_t{directory.u32()} * TIFFDataWidth(type);
        // What is not there is not copied.
        if (directory.u32() + size <= bytes.size()) copied += size;
    }
    if (copied > 2 * bytes.size())
        throw PLTextException(PLTextException::kDamaged, "The tags of the TIFF picture share their values.");
}

/// The decoder of JBIG ends the process if it lacks the memory for the size that the strip itself announces.
void CheckJbigStrip(TIFF* tiff, uint32_t strip) {
    Bytes header(12);
    TIFFReadRawStrip(tiff, strip, header.data(), header.size());
    uint16_t fill_order = 0;
    TIFFGetFieldDefaulted(tiff, TIFFTAG_FILLORDER, &fill_order);
    if (fill_order == FILLORDER_MSB2LSB) TIFFReverseBits(header.data(), header.size());
    ByteReader<std::endian::big> reader(header, 2);
    uint8_t const planes = reader.u8();
    reader.skip(1);
    uint64_t const row_size = (uint64_t{reader.u32()} + 7) / 8;
    if (planes > 1 || row_size * reader.u32() > TIFFStripSize64(tiff))
        throw PLTextException(PLTextException::kDamaged, "A strip of the TIFF picture is too large.");
}

/// How many scans a JPEG has. The decoder of a progressive one goes over all pixels for each.
uint64_t ScansIn(ByteView jpeg) {
    uint64_t scans = 0;
    for (size_t i = 1; i < jpeg.size(); ++i) scans += jpeg[i - 1] == 0xFF && jpeg[i] == 0xDA;
    return scans;
}

/// Checks what libtiff does not: that every strip or tile is there (for a missing one it would read the start of the
/// file), that one of them takes no more memory than the largest picture may, and that all together take no more time
/// than a real picture. They may share their bytes, as blank tiles do, and reach over the picture's edge.
void CheckParts(MemoryTiff const& file, ByteView bytes) {
    TIFF* const tiff = file.handle();
    bool const tiled = TIFFIsTiled(tiff);
    constexpr uint64_t kDeepestPixel = 4 * sizeof(uint16_t);
    uint64_t const part_size = tiled ? TIFFTileSize64(tiff) : TIFFStripSize64(tiff);
    // Where each plane has parts of its own, libtiff holds up to four of them at once.
    uint16_t layout = 0;
    TIFFGetFieldDefaulted(tiff, TIFFTAG_PLANARCONFIG, &layout);
    if (part_size / (layout == PLANARCONFIG_SEPARATE ? sizeof(uint16_t) : kDeepestPixel) > gMaxPicturePixels)
        throw PLTextException(PLTextException::kBadSize, "The parts of the TIFF picture are too large.");

    uint16_t compression = 0;
    TIFFGetField(tiff, TIFFTAG_COMPRESSION, &compression);
    uint32_t const count = tiled ? TIFFNumberOfTiles(tiff) : TIFFNumberOfStrips(tiff);
    uint64_t processed = 0;
    for (uint32_t part = 0; part < count; ++part) {
        uint64_t const start = std::min<uint64_t>(TIFFGetStrileOffset(tiff, part), bytes.size());
        if (start == 0) throw PLTextException(PLTextException::kDamaged, "A part of the TIFF picture is missing.");
        if (compression == COMPRESSION_JBIG && !tiled) CheckJbigStrip(tiff, part);
        ByteView const data =
            bytes.subspan(start, std::min<uint64_t>(TIFFGetStrileByteCount(tiff, part), bytes.size() - start));
        processed += data.size() + part_size * (compression == COMPRESSION_JPEG ? ScansIn(data) : 1);
        // A blank page may expand by any factor, but not beyond the largest picture. Pictures of many channels have
        // large files.
        uint64_t const excess = processed - std::min<uint64_t>(processed, 100 * bytes.size());
        if (excess / (3 * kDeepestPixel) > gMaxPicturePixels)
            throw PLTextException(PLTextException::kDamaged, "The parts of the TIFF picture are too large together.");
    }
}

/// The file's extra sample when it has exactly one.
uint16_t AlphaKind(MemoryTiff const& file) {
    uint16_t count = 0;
    uint16_t const* kinds = nullptr;
    TIFFGetField(file.handle(), TIFFTAG_EXTRASAMPLES, &count, &kinds);
    return count == 1 ? kinds[0] : EXTRASAMPLE_UNSPECIFIED;
}

void SetAlphaKind(MemoryTiff& file, uint16_t kind) { file.set(TIFFTAG_EXTRASAMPLES, 1, &kind); }

Pixel DividedByAlpha(Pixel pixel) {
    if (pixel.alpha == 0) return pixel;
    for (uint8_t* sample : {&pixel.red, &pixel.green, &pixel.blue})
        *sample = std::min(255, (*sample * 255 + pixel.alpha / 2) / pixel.alpha);
    return pixel;
}

/// For the orientations that turn a picture, from 5 on: what is left of each once rows and columns have changed places.
constexpr std::array<uint16_t, 4> kBeforeTransposing{ORIENTATION_TOPLEFT, ORIENTATION_BOTLEFT, ORIENTATION_BOTRIGHT,
                                                     ORIENTATION_TOPRIGHT};

/// libtiff only mirrors. For a picture that must be turned as well, leaves it the mirroring, and gives true.
bool TakeTurn(MemoryTiff& file) {
    uint16_t orientation = ORIENTATION_TOPLEFT;
    TIFFGetFieldDefaulted(file.handle(), TIFFTAG_ORIENTATION, &orientation);
    if (orientation < ORIENTATION_LEFTTOP || orientation > ORIENTATION_LEFTBOT) return false;
    file.set(TIFFTAG_ORIENTATION, kBeforeTransposing[orientation - ORIENTATION_LEFTTOP]);
    return true;
}

PLBmp Transposed(PLBmp const& bitmap) {
    PLBmp result(bitmap.height(), bitmap.width());
    for (uint32_t y = 0; y < bitmap.height(); ++y) {
        Pixel* out = &result.pixels()[y];
        for (Pixel pixel : bitmap.row(y)) {
            *out = pixel;
            out += result.width();
        }
    }
    return result;
}

}  // namespace

bool IsTiff(ByteView bytes) { return HasSignature(bytes, 0, "II*\0"sv) || HasSignature(bytes, 0, "MM\0*"sv); }

PLBmp DecodeTiff(ByteView bytes) {
    if (HasSignature(bytes, 0, "II"))
        CheckTags<std::endian::little>(bytes);
    else
        CheckTags<std::endian::big>(bytes);
    MemoryTiff file(bytes, "r", PLTextException::kDamaged);
    char reason[1024];
    if (!TIFFRGBAImageOK(file.handle(), reason)) throw PLTextException(PLTextException::kFormatNotSupported, reason);

    uint32_t width = 0;
    uint32_t height = 0;
    TIFFGetField(file.handle(), TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(file.handle(), TIFFTAG_IMAGELENGTH, &height);
    PLBmp bitmap(width, height);
    CheckParts(file, bytes);

    // libtiff multiplies colours by their alpha, which loses precision, unless told that this has been done.
    uint16_t const alpha = AlphaKind(file);
    if (alpha == EXTRASAMPLE_UNASSALPHA) SetAlphaKind(file, EXTRASAMPLE_ASSOCALPHA);

    bool const is_turned = TakeTurn(file);
    auto* const raster = reinterpret_cast<uint32_t*>(bitmap.pixels().data());
    file.check(TIFFReadRGBAImageOriented(file.handle(), width, height, raster, ORIENTATION_TOPLEFT, 1) &&
               !file.EndsEarly());
    for (Pixel& pixel : bitmap.pixels()) {
        auto const word = std::bit_cast<uint32_t>(pixel);
        pixel = Pixel::rgb(TIFFGetR(word), TIFFGetG(word), TIFFGetB(word), TIFFGetA(word));
        if (alpha == EXTRASAMPLE_ASSOCALPHA) pixel = DividedByAlpha(pixel);
    }
    if (is_turned) return Transposed(bitmap);
    return bitmap;
}

Bytes EncodeTiff(PLBmp const& bitmap, uint16_t compression) {
    if (!TIFFIsCODECConfigured(compression))
        throw PLTextException(PLTextException::kFormatNotSupported, "This TIFF compression is not supported.");
    if (bitmap.pixels().empty()) throw PLTextException(PLTextException::kBadSize, "The picture has no pixels.");

    bool const with_alpha = bitmap.HasAlpha();
    int const components = with_alpha ? 4 : 3;
    MemoryTiff file({}, "w", PLTextException::kEncodingFailed);
    file.set(TIFFTAG_IMAGEWIDTH, bitmap.width());
    file.set(TIFFTAG_IMAGELENGTH, bitmap.height());
    file.set(TIFFTAG_ROWSPERSTRIP, bitmap.height());
    file.set(TIFFTAG_BITSPERSAMPLE, 8);
    file.set(TIFFTAG_SAMPLESPERPIXEL, components);
    file.set(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    file.set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    file.set(TIFFTAG_COMPRESSION, compression);
    if (with_alpha) SetAlphaKind(file, EXTRASAMPLE_UNASSALPHA);

    Bytes row(size_t{bitmap.width()} * components);
    for (uint32_t y = 0; y < bitmap.height(); ++y) {
        bitmap.CopyRowAsRgb(y, with_alpha, row.data());
        file.check(TIFFWriteScanline(file.handle(), row.data(), y, 0) > 0);
    }
    return file.FinishWriting();
}

}  // namespace qmx::picture_kit
