/*
 * Converts pictures between encoded bytes, picture handles and raw pixels, mostly by decoding to a
 * `PLBmp`, encoding that again and copying the result into a buffer that the caller then owns.
 * Failures surface in different ways: some functions turn them into an `xPictureError`, some
 * return false or null when a codec fails, and those that take raw pixels let the codec's
 * exception through. Output buffers are freed with `ReleasePaintlibBuffer`; picture handles are
 * not, as they come from `NewHandle`.
 */
#include "QMX/publ/Pictures/PictureConversion.h"

#include <algorithm>
#include <string>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Pictures/Kit/codecs.h"
#include "QMX/publ/Pictures/PictWriter.h"
#include "QMX/publ/Pictures/PictureType.h"

namespace qmx {
namespace {

using namespace picture_kit;
using details::FoundPicture;
using Buffer = std::span<unsigned char>;

constexpr unsigned short kBestQuality = 100;
constexpr unsigned short kTiffUncompressed = 1;
constexpr unsigned short kTiffUncompressedAlias = 50;
constexpr int kPixelMapDepth = 32;

/// A copy for the caller to keep.
unsigned char* HandOut(ByteView bytes, unsigned& outLength) {
    // The length goes out as 32 bits. `outLength` is set only after the allocation, so a failure
    // leaves it as it was.
    if (bytes.size() > UINT32_MAX) throw PLTextException(PLTextException::kBadSize, "The picture is too large.");
    auto buffer = std::make_unique_for_overwrite<unsigned char[]>(bytes.size());
    std::copy_n(bytes.data(), bytes.size(), buffer.get());
    outLength = bytes.size();
    return buffer.release();
}

Picture** NewHandleWith(ByteView bytes) {
    Picture** const handle = NewHandle(bytes.size());
    std::copy_n(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(*handle));
    return handle;
}

// A size of 0 stands for the whole handle, and a null handle gives an empty view. The view points
// into the handle's own memory, which must stay in place while it is used.
Buffer BytesOf(Picture** handle, unsigned size) {
    if (!handle) return {};
    return {reinterpret_cast<unsigned char*>(*handle), size != 0 ? size : GetHandleSize(handle)};
}

/// Runs a conversion and reports whatever goes wrong as an `xPictureError`.
template <class Conversion>
unsigned char* ConvertOrThrow(unsigned& outLength, Conversion convert) {
    try {
        return HandOut(convert(), outLength);
    } catch (xPictureError const&) {
        // `EncodePict` throws this type itself; passing it on unchanged keeps its error number.
        throw;
    } catch (PLTextException const& error) {
        if (error.code() == PLTextException::kFormatUnknown || error.code() == PLTextException::kFormatNotSupported)
            throw xPictureError(kErrPictureNotSupported);
        throw xPictureError(kErrPictureConversion, std::to_string(error.code()));
    } catch (std::exception const&) {
        throw xPictureError(kErrPictureConversion);
    }
}

/// False when a decoder or an encoder fails.
template <class Work>
bool Succeeds(Work work) {
    // Only codec errors become false; others, such as `std::bad_alloc`, go on to the caller.
    try {
        work();
        return true;
    } catch (PLTextException const&) {
        return false;
    }
}

/// `SmartDetectOfPictureType`, except that a PICT whose FF D8 starts no readable JPEG stays a PICT.
FoundPicture FindReadable(Buffer buffer) {
    FoundPicture const found = details::FindPicture(buffer);
    FoundPicture const wrapped = details::FindWrappedJpeg(found);
    // Equal types mean that nothing was unwrapped, which spares the trial. Otherwise the JPEG is
    // decoded and the bitmap thrown away, just to learn whether it can be read.
    bool const isReadable = wrapped.type == found.type || Succeeds([&] { DecodeJpeg(wrapped.bytes); });
    return isReadable ? wrapped : found;
}

Bytes EncodePict(PLBmp const& bitmap) {
    Bytes picture(MacPictSizeLimit(bitmap));
    // The vector starts at the upper bound and shrinks to the length written. For a bitmap too
    // large for PICT both calls give 0, which leaves it empty.
    picture.resize(CreateMacPictFromBmp(&bitmap, picture.data(), picture.size()));
    if (picture.empty()) throw xPictureError(kErrPictureNotSupported);
    return picture;
}

// Reads `width` * `height` pixels of 4 bytes with no gaps between rows, so 10 by 5 pixels need 200
// bytes, in the component order of `Pixel`.
PLBmp BitmapOf(void const* pixels, int width, int height) {
    PLBmp bitmap(width, height);
    std::copy_n(static_cast<Pixel const*>(pixels), bitmap.pixels().size(), bitmap.pixels().data());
    return bitmap;
}

/// Turns blue, green, red, alpha into alpha, red, green, blue, and back.
void ReverseComponents(PLBmp& bitmap) {
    // The four bytes change to the opposite order: 1, 2, 3, 4 become 4, 3, 2, 1, and a second call
    // restores them.
    for (Pixel& pixel : bitmap.pixels()) pixel = {pixel.alpha, pixel.red, pixel.green, pixel.blue};
}

}  // namespace

void ReleasePaintlibBuffer(void* buffer) {
    std::default_delete<unsigned char[]>()(static_cast<unsigned char*>(buffer));
}

unsigned char* ConvertAny2JPEG(unsigned char* bytes, unsigned length, unsigned short quality, unsigned& outLength) {
    return ConvertOrThrow(outLength, [=] { return EncodeJpeg(DecodeAny({bytes, length}), quality); });
}

unsigned char* ConvertAny2TIFF(unsigned char* bytes, unsigned length, unsigned& outLength) {
    return ConvertOrThrow(outLength, [=] { return EncodeTiff(DecodeAny({bytes, length}), kTiffUncompressed); });
}

unsigned char* ConvertAny2PICT(unsigned char* bytes, unsigned length, unsigned& outLength) {
    return ConvertOrThrow(outLength, [=] { return EncodePict(DecodeAny({bytes, length})); });
}

unsigned char* ConvertPICT2BMP(Picture** handle, unsigned size, unsigned& outLength) {
    return ConvertOrThrow(outLength, [=] { return EncodeBmp(DecodePict(BytesOf(handle, size))); });
}

unsigned char* ConvertAny2DIB(unsigned char*, unsigned, unsigned&) { throw xPictureError(kErrPictureNotSupported); }

unsigned char* ConvertDIB2BMP(Picture**, unsigned&) { throw xPictureError(kErrPictureNotSupported); }

// Bytes already found to be a PICT are copied without being decoded, so even one that `DecodePict`
// would refuse gets a handle. Others are recoded, and a codec error gives null.
Picture** ConvertAny2Pict(unsigned char* bytes, unsigned length) {
    FoundPicture const found = FindReadable({bytes, length});
    if (found.type == kPicturePICT) return NewHandleWith(found.bytes);
    Bytes picture;
    return Succeeds([&] { picture = EncodePict(DecodeAny(found.bytes)); }) ? NewHandleWith(picture) : nullptr;
}

// A JPEG, wrapped in a PICT or not, is handed out as it stands, so `quality` has no effect on it.
// On false, `out` and `outLength` keep their values.
bool ConvertPICT2JPEG(Picture** handle, unsigned short quality, unsigned char*& out, unsigned& outLength,
                      unsigned size) {
    FoundPicture const found = FindReadable(BytesOf(handle, size));
    return Succeeds([&] {
        if (found.type == kPictureJPEG)
            out = HandOut(found.bytes, outLength);
        else
            out = HandOut(EncodeJpeg(DecodePict(found.bytes), quality), outLength);
    });
}

bool ConvertPICT2TIFF(Picture** handle, unsigned short compression, unsigned char*& out, unsigned& outLength,
                      unsigned size) {
    // The handle's bytes go straight to `DecodePict`; unlike `ConvertPICT2JPEG`, this does not
    // look for a wrapped JPEG.
    return Succeeds([&] {
        PLBmp const bitmap = DecodePict(BytesOf(handle, size));
        SaveBmpAsTIFFToMemory(&bitmap, compression, &out, outLength);
    });
}

bool ConvertPixMap2JPEG(void* pixels, int width, int height, int depth, unsigned short quality, unsigned char*& out,
                        unsigned& outLength) {
    // Another depth is the only case that returns false; a failure further on arrives as an
    // exception.
    if (depth != kPixelMapDepth) return false;
    PLBmp bitmap = BitmapOf(pixels, width, height);
    ReverseComponents(bitmap);
    SaveBmpAsJPEGToMemory(&bitmap, quality, &out, outLength);
    return true;
}

bool CreatePixMapFromMemory(unsigned char* bytes, unsigned length, void*& pixels, int& width, int& height, int& depth) {
    PLBmp bitmap = DecodeAny({bytes, length});
    ReverseComponents(bitmap);
    // The length is not passed on, as it follows from the other results: width * height * 4.
    unsigned size = 0;
    pixels = HandOut({reinterpret_cast<uint8_t const*>(bitmap.pixels().data()), bitmap.pixels().size_bytes()}, size);
    width = static_cast<int>(bitmap.width());
    height = static_cast<int>(bitmap.height());
    depth = kPixelMapDepth;
    return true;
}

// Unlike the pixel-map functions, this reorders nothing, so the pixels must already be blue,
// green, red, alpha.
bool ConvertRAW2BMP(void* pixels, int width, int height, unsigned char*& out, unsigned& outLength) {
    PLBmp const bitmap = BitmapOf(pixels, width, height);
    SaveBmpAsBMPToMemory(&bitmap, &out, outLength);
    return true;
}

bool ConvertRAW2JPEG(void* pixels, int width, int height, unsigned char*& out, unsigned& outLength) {
    PLBmp const bitmap = BitmapOf(pixels, width, height);
    SaveBmpAsJPEGToMemory(&bitmap, kBestQuality, &out, outLength);
    return true;
}

bool ConvertRAW2TIFF(void* pixels, int width, int height, unsigned char*& out, unsigned& outLength) {
    PLBmp const bitmap = BitmapOf(pixels, width, height);
    SaveBmpAsTIFFToMemory(&bitmap, kTiffUncompressed, &out, outLength);
    return true;
}

void SaveBmpAsBMPToMemory(PLBmp const* bitmap, unsigned char** out, unsigned& outLength) {
    *out = HandOut(EncodeBmp(*bitmap), outLength);
}

void SaveBmpAsJPEGToMemory(PLBmp const* bitmap, unsigned short quality, unsigned char** out, unsigned& outLength) {
    *out = HandOut(EncodeJpeg(*bitmap, quality), outLength);
}

void SaveBmpAsTIFFToMemory(PLBmp const* bitmap, unsigned short compression, unsigned char** out, unsigned& outLength) {
    // Both 0 and 50 ask for no compression. Other values reach `EncodeTiff` unchanged, which
    // refuses those that libtiff has no codec for.
    if (compression == 0 || compression == kTiffUncompressedAlias) compression = kTiffUncompressed;
    *out = HandOut(EncodeTiff(*bitmap, compression), outLength);
}

}  // namespace qmx
