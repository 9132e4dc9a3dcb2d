#pragma once

#include <string>
#include <vector>

#include "QMX/publ/Pictures/Kit/codecs.h"
#include "QMX/publ/Pictures/PictWriter.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"

namespace qmx::test {

using picture_kit::Bytes;

/// The bytes that a Python expression gives. It may use Pillow's `Image`, the RGBA image `noise` (70 by 9, wide enough
/// for two-byte PICT row counts), `saved(image, format, **options)`, and `opened()` for the picture in `input`.
inline Bytes FromPython(std::string const& expression, Bytes const& input = {}) {
    TempFolder const folder;
    std::string const script = R"(
import io, random, struct, sys, zlib
from PIL import Image
noise = Image.frombytes('RGBA', (70, 9), random.Random(1).randbytes(70 * 9 * 4))
# Pillow 11 reads a turned TIFF wrongly when it opens the path itself.
def opened(): return Image.open(open(sys.argv[1], 'rb'))
def saved(image, format, **options):
    out = io.BytesIO()
    image.save(out, format, **options)
    return out.getvalue()
sys.stdout.buffer.write()" + expression +
                               ")";
    std::string const output =
        OutputOf(Python(script, {folder.Write("input", std::string(input.begin(), input.end()))}));
    return {output.begin(), output.end()};
}

/// Pairs of hexadecimal digits; blanks between them are skipped.
inline Bytes FromHex(std::string const& text) {
    Bytes bytes;
    for (size_t at = 0; (at = text.find_first_not_of(' ', at)) != text.npos; at += 2)
        bytes.push_back(std::stoi(text.substr(at, 2), nullptr, 16));
    return bytes;
}

inline Bytes operator+(Bytes a, Bytes const& b) {
    for (uint8_t byte : b) a.push_back(byte);
    return a;
}

inline Bytes RgbaOf(PLBmp const& bitmap) {
    Bytes samples(bitmap.pixels().size_bytes());
    for (uint32_t y = 0; y < bitmap.height(); ++y) bitmap.CopyRowAsRgb(y, true, &samples[4 * y * bitmap.width()]);
    return samples;
}

inline Bytes PictOf(PLBmp const& bitmap) {
    Bytes picture(MacPictSizeLimit(bitmap));
    picture.resize(CreateMacPictFromBmp(&bitmap, picture.data(), picture.size()));
    return picture;
}

/// An opaque bitmap in which no two neighbours are equal.
inline PLBmp Gradient(int width, int height) {
    PLBmp bitmap(width, height);
    uint8_t level = 0;
    for (Pixel& pixel : bitmap.pixels()) {
        pixel = Pixel::rgb(level, level / 2, 200);
        ++level;
    }
    return bitmap;
}

}  // namespace qmx::test
