#include "QMX/publ/Pictures/PictureConversion.h"

#include "tests/QMX/Pictures/sample_pictures.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using namespace picture_kit;
using Handle = std::unique_ptr<Picture*, decltype([](Picture** handle) { DisposeHandle(handle); })>;

/// Receives a buffer from a conversion.
struct Output {
    unsigned char* bytes = nullptr;
    unsigned length = 0;

    Bytes Take() {
        Bytes taken(bytes, bytes + length);
        length = 0;
        ReleasePaintlibBuffer(std::exchange(bytes, nullptr));
        return taken;
    }
};

Handle HandleOf(Bytes const& bytes) {
    Handle handle(NewHandle(bytes.size()));
    std::ranges::copy(bytes, reinterpret_cast<uint8_t*>(*handle));
    return handle;
}

Bytes Contents(Handle const& handle) {
    auto const* const bytes = reinterpret_cast<uint8_t const*>(*handle);
    return {bytes, bytes + GetHandleSize(handle.get())};
}

TEST(PictureConversion, KeepsEveryPixelFromPngOverPictToTiff) {
    Bytes png = FromPython("saved(noise.convert('RGB'), 'PNG')");
    Handle const pict(ConvertAny2Pict(png.data(), png.size()));
    ASSERT_TRUE(pict);
    for (auto [compression, name] : {std::pair{5, "tiff_lzw"}, {0, "raw"}, {50, "raw"}}) {
        Output tiff;
        ASSERT_TRUE(ConvertPICT2TIFF(pict.get(), compression, tiff.bytes, tiff.length, 0));
        EXPECT_EQ(FromPython("opened().tobytes() + opened().info['compression'].encode()", tiff.Take()),
                  FromPython(std::string("noise.convert('RGB').tobytes() + b'") + name + "'"));
    }
}

TEST(PictureConversion, GivesEachTargetFormat) {
    PLBmp const bitmap = Gradient(1, 1);
    Bytes bmp = EncodeBmp(bitmap);
    Output out;
    out.bytes = ConvertAny2JPEG(bmp.data(), bmp.size(), 30, out.length);
    EXPECT_EQ(out.Take(), EncodeJpeg(bitmap, 30));
    out.bytes = ConvertAny2TIFF(bmp.data(), bmp.size(), out.length);
    EXPECT_EQ(out.Take(), EncodeTiff(bitmap, 1));
    out.bytes = ConvertAny2PICT(bmp.data(), bmp.size(), out.length);
    EXPECT_EQ(out.Take(), PictOf(bitmap));
    out.bytes = ConvertPICT2BMP(HandleOf(PictOf(bitmap)).get(), 131, out.length);
    EXPECT_EQ(out.Take(), bmp);
}

TEST(PictureConversion, ReportsFailuresByCodeOrByResult) {
    Bytes unknown(600, 'x');
    Bytes cut = EncodeJpeg(Gradient(64, 64), 90);
    cut.resize(cut.size() - 100);
    Bytes wide = EncodeBmp(Gradient(8192, 1));
    Output out;

    auto const notSupported = ThrowsCode<xPictureError>(kErrPictureNotSupported);
    EXPECT_THAT([&] { return ConvertAny2JPEG(unknown.data(), unknown.size(), 50, out.length); }, notSupported);
    EXPECT_THAT([&] { return ConvertAny2PICT(wide.data(), wide.size(), out.length); }, notSupported);
    EXPECT_THAT([&] { return ConvertAny2Pict(wide.data(), wide.size()); }, notSupported);
    EXPECT_THAT([&] { return ConvertAny2DIB(wide.data(), wide.size(), out.length); }, notSupported);
    EXPECT_THAT([&] { return ConvertAny2TIFF(cut.data(), cut.size(), out.length); },
                ThrowsCode<xPictureError>(kErrPictureConversion));

    EXPECT_EQ(ConvertAny2Pict(cut.data(), cut.size()), nullptr);
    EXPECT_FALSE(ConvertPICT2JPEG(HandleOf(unknown).get(), 50, out.bytes, out.length, 0));
    EXPECT_FALSE(ConvertPICT2TIFF(HandleOf(unknown).get(), 0, out.bytes, out.length, 0));
    EXPECT_TRUE(out.Take().empty());
}

TEST(PictureConversion, UnwrapsAJpegFromAPictOnlyWhenThereIsOne) {
    PLBmp bitmap = Gradient(100, 9);
    bitmap.pixels()[5].red = 0xFF;
    bitmap.pixels()[6].red = 0xD8;
    Bytes const pict = PictOf(bitmap);
    Output out;
    ASSERT_TRUE(ConvertPICT2JPEG(HandleOf(pict).get(), 80, out.bytes, out.length, 0));
    Bytes const jpeg = out.Take();
    EXPECT_EQ(jpeg, EncodeJpeg(bitmap, 80));

    Bytes const wrapper = Bytes(pict.begin(), pict.begin() + 100) + jpeg;
    ASSERT_TRUE(ConvertPICT2JPEG(HandleOf(wrapper).get(), 5, out.bytes, out.length, 0));
    EXPECT_EQ(out.Take(), jpeg);

    Bytes prefixed = Bytes(24, 'x') + pict;
    EXPECT_EQ(Contents(Handle(ConvertAny2Pict(prefixed.data(), prefixed.size()))), pict);
}

TEST(PictureConversion, ReadsPixelMapsAsArgbAndRawPixelsAsBgra) {
    Bytes bgra{10, 20, 200, 255}, argb{255, 200, 20, 10};
    Output out;
    ASSERT_TRUE(ConvertRAW2JPEG(bgra.data(), 1, 1, out.bytes, out.length));
    Bytes const jpeg = out.Take();
    ASSERT_TRUE(ConvertPixMap2JPEG(argb.data(), 1, 1, 32, 100, out.bytes, out.length));
    EXPECT_EQ(out.Take(), jpeg);

    for (auto convert : {ConvertRAW2BMP, ConvertRAW2TIFF}) {
        ASSERT_TRUE(convert(bgra.data(), 1, 1, out.bytes, out.length));
        Bytes file = out.Take();
        void* pixels = nullptr;
        int width = 0, height = 0, depth = 0;
        ASSERT_TRUE(CreatePixMapFromMemory(file.data(), file.size(), pixels, width, height, depth));
        EXPECT_EQ(std::tuple(width, height, depth), std::tuple(1, 1, 32));
        EXPECT_EQ((Output{static_cast<unsigned char*>(pixels), 4}.Take()), argb);
    }

    EXPECT_FALSE(ConvertPixMap2JPEG(argb.data(), 1, 1, 16, 100, out.bytes, out.length));
    EXPECT_THROW(ConvertPixMap2JPEG(argb.data(), -1, 1, 32, 100, out.bytes, out.length), PLTextException);
    EXPECT_THROW(ConvertRAW2BMP(bgra.data(), 32768, 32768, out.bytes, out.length), PLTextException);
}

}  // namespace
}  // namespace qmx::test
