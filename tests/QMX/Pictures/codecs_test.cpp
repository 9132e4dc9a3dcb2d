/*
 * Checks the picture codecs against Pillow and against files built byte by byte. Samples come from
 * FromPython, from the encoders or from the builders between the tests; DecodeAny turns them into
 * a bitmap, which RgbaOf lays out as RGBA bytes for comparison. Sizes and offsets in the hex text
 * depend on each other, so a change to one field often needs another. Refusals are expected as a
 * PLTextException with a given code. Tests that need a smaller gMaxPicturePixels set it through a
 * ScopedHook.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <random>

#include "tests/QMX/Pictures/sample_pictures.h"
#include "tests/support/qmx/ScopedHook.h"

namespace qmx::test {
namespace {

using namespace picture_kit;

constexpr char kPeerReadsRgba[] = "opened().convert('RGBA').tobytes()";

auto FailsWith(PLTextException::Code code) {
    return testing::Throws<PLTextException>(testing::Property(&PLTextException::code, code));
}

// Unequal sizes give 255, the largest difference two bytes can have, which is above each tolerance
// used here. Bytes become int before the subtraction, so 3 - 5 is -2.
int LargestDifference(Bytes const& a, Bytes const& b) {
    if (a.size() != b.size()) return 255;
    int largest = 0;
    for (size_t i = 0; i < a.size(); ++i) largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}

TEST(PictureCodecs, DecodeWhatAPeerWritesAsThePeerDoes) {
    for (auto [file, tolerance] : {
             std::pair{"saved(noise, 'PNG')", 0},
             {"saved(noise.convert('RGB').quantize(16), 'PNG')", 0},
             {"saved(noise, 'TIFF', compression='tiff_lzw')", 0},
             {"saved(noise.convert('1'), 'TIFF', compression='group4')", 0},
             {"saved(noise.convert('RGB'), 'BMP')", 0},
             {"saved(noise.convert('RGB').quantize(200), 'BMP')", 0},
             {"saved(noise.convert('1'), 'BMP')", 0},
             {"saved(noise.convert('RGB'), 'JPEG', progressive=True)", 1},
             {"saved(noise.convert('L'), 'JPEG')", 1},
             {"saved(noise.convert('CMYK'), 'JPEG')", 2},
         }) {
        Bytes const bytes = FromPython(file);
        EXPECT_LE(LargestDifference(RgbaOf(DecodeAny(bytes)), FromPython(kPeerReadsRgba, bytes)), tolerance) << file;
    }
}

TEST(PictureCodecs, TurnATiffAsItsOrientationSays) {
    for (char orientation = '1'; orientation <= '8'; ++orientation) {
        Bytes const file = FromPython(std::string("saved(noise, 'TIFF', tiffinfo={274: ") + orientation + "})");
        PLBmp const bitmap = DecodeAny(file);
        EXPECT_EQ(bitmap.width(), orientation < '5' ? 70U : 9U) << orientation;
        EXPECT_EQ(RgbaOf(bitmap), FromPython(kPeerReadsRgba, file)) << orientation;
    }
}

TEST(PictureCodecs, EncodeWhatAPeerReads) {
    PLBmp bitmap = Gradient(21, 5);
    EXPECT_EQ(FromPython(kPeerReadsRgba, EncodeBmp(bitmap)), RgbaOf(bitmap));
    EXPECT_LE(LargestDifference(FromPython(kPeerReadsRgba, EncodeJpeg(bitmap, 100)), RgbaOf(bitmap)), 16);
    EXPECT_LT(EncodeJpeg(bitmap, 10).size(), EncodeJpeg(bitmap, 100).size());

    // Set only after the JPEG checks because JPEG has no alpha: Pillow would give 255 against 3,
    // and only 16 is allowed there.
    bitmap.pixels()[30].alpha = 3;
    EXPECT_EQ(FromPython(kPeerReadsRgba, EncodeTiff(bitmap, 8)), RgbaOf(bitmap));
    EXPECT_EQ(RgbaOf(DecodeBmp(EncodeBmp(bitmap))), RgbaOf(bitmap));
}

Bytes const kBlack = FromHex("000000FF"), kRed = FromHex("FF0000FF"), kBlue = FromHex("0000FFFF");

/// A BMP of 3 by 2 pixels with a 40-byte header and then 12 bytes of palette or masks.
Bytes Bmp(std::string const& height, std::string const& depthAndCompression, std::string const& rest) {
    // The pixel offset 0x42 is 66, or 14 + 40 + 12, so `rest` must begin with exactly 12 bytes if
    // its pixels are to be read.
    return FromHex("424D 00000000 00000000 42000000 28000000 03000000" + height + "0100" + depthAndCompression +
                   "00000000 00000000 00000000 03000000 00000000" + rest);
}

std::vector<Bytes> RareBmps() {
    std::string const palette = "00000000 0000FF00 FF000000";
    // The pixel offset 0x28 is 40 and counts from the start of the whole file: 14 bytes of array
    // header, 14 of file header and 12 of core header.
    std::string const core = "424D 00000000 00000000 28000000 0C000000 0300 0200 0100 1800";
    // Rows run from the bottom up, so the blue row comes first, except in the fourth file, whose
    // height is -2 (FEFFFFFF). Palette entries are blue, green, red, zero, which makes entry 1 red
    // and entry 2 blue. In the third file 0302 is a run of three 2s, 0000 ends the row, and 0003
    // copies the bytes 01 00 01, padded to an even count.
    return {
        Bmp("02000000", "0400 00000000", palette + "22200000 10100000"),
        Bmp("02000000", "0400 02000000", palette + "0322 0000 0310 0001"),
        Bmp("02000000", "0800 01000000", palette + "0302 0000 0003 01000100 0001"),
        Bmp("FEFFFFFF", "1000 03000000", "00F80000 E0070000 1F000000 00F8000000F80000 1F001F001F000000"),
        FromHex("4241 00000000 00000000 00000000" + core + "FF0000FF0000FF0000000000 0000FF0000000000FF000000"),
    };
}

TEST(PictureCodecs, DecodeTheRarerKindsOfBmp) {
    int number = 0;
    for (Bytes const& file : RareBmps())
        EXPECT_EQ(RgbaOf(DecodeAny(file)), kRed + kBlack + kRed + kBlue + kBlue + kBlue) << "row " << ++number;
}

/// A PICT of 3 by 1 pixels.
Bytes Pict(std::string const& rowBytes, std::string const& packing, std::string const& depthAndComponents,
           std::string const& rest) {
    // The version mark 001102FF lands at byte 10, after two bytes of size and eight of frame. The
    // high bit of the row bytes marks a pixmap: 800C means 12 bytes, which is three pixels of
    // four.
    return FromHex("0000 0000000000010003 001102FF 001E 009A 000000FF" + rowBytes + "0000000000010003 0000" + packing) +
           Bytes(14) + FromHex(depthAndComponents) + Bytes(32) + FromHex(rest);
}

TEST(PictureCodecs, DecodeEveryPackingOfDirectBitsWithOrWithoutAFileHeader) {
    int number = 0;
    // Packing 1 stores whole pixels, 2 drops the unused byte, 3 packs runs of 16-bit pixels, so
    // FF7C00 is 7C00 twice, and 4 packs runs of bytes, one component after the other. There FE11
    // is three alphas, FFFF two reds, FB00 the last red, three greens and two blues, and 00FF the
    // last blue. The alpha of 11 must not reach the result.
    for (Bytes const& picture : {
             Pict("800C", "0001", "0020 0003", "00FF0000 00FF0000 000000FF 00FF"),
             Pict("800C", "0002", "0020 0003", "FF0000 FF0000 0000FF 00 00FF"),
             Pict("8006", "0003", "0010 0003", "06 FF7C00 00001F 00 00FF"),
             Pict("800C", "0004", "0020 0004", "08 FE11 FFFF FB00 00FF 00FF"),
         }) {
        EXPECT_EQ(RgbaOf(DecodeAny(picture)), kRed + kRed + kBlue) << "row " << ++number;
        EXPECT_EQ(RgbaOf(DecodeAny(Bytes(512) + picture)), kRed + kRed + kBlue) << "row " << number;
    }
}

TEST(PictureCodecs, RefuseWhatTheyCannotReadInFull) {
    auto const unsupported = FailsWith(PLTextException::kFormatNotSupported);
    EXPECT_THAT([] { DecodeAny(Bytes(600)); }, FailsWith(PLTextException::kFormatUnknown));
    EXPECT_THAT([] { DecodeAny(FromHex("4943") + Bytes(99)); }, unsupported);
    EXPECT_THAT([] { DecodeAny(Bytes(10) + FromHex("001102FF 0030 0000000000010001 00FF")); }, unsupported);
    // The pixels are complete, but the opcode 0030 after them is not supported. The picture is
    // refused as a whole rather than returned without that part.
    EXPECT_THAT([] { DecodeAny(Pict("800C", "0002", "0020 0003", "000000 000000 000000 00 0030")); }, unsupported);
    EXPECT_THAT([] { EncodeTiff(Gradient(1, 1), 4711); }, unsupported);
    EXPECT_THAT([] { DecodeAny(Bmp("FFFFFF7F", "1800 00000000", "")); }, FailsWith(PLTextException::kBadSize));
}

/// A grey TIFF of 2 by 2 pixels, each row of which is a strip.
Bytes TiffOfStrips(std::string const& samples, std::string const& secondOffset) {
    // The pixels start at byte 110 (0x6E): 8 of header, 2 of entry count, 8 entries of 12 and 4
    // that end the directory. The second strip is therefore at 112, written 7000.
    return FromHex("49492A00 08000000 0800 0001 0300 01000000 02000000 0101 0300 01000000 02000000" +
                   ("0201 0300 01000000 08000000 0601 0300 01000000 01000000 1101 0300 02000000 6E00" + secondOffset) +
                   "1501 0300 01000000" + samples + "0000 1601 0300 01000000 01000000 1701 0300 02000000 02000200" +
                   "00000000 FF00 00FF");
}

TEST(PictureCodecs, RefuseATiffThatListsOnlySomeOfItsStrips) {
    Bytes const white = FromHex("FFFFFFFF");
    EXPECT_EQ(RgbaOf(DecodeAny(TiffOfStrips("0100", "7000"))), white + kBlack + kBlack + white);
    EXPECT_THAT([] { DecodeAny(TiffOfStrips("0100", "0000")); }, FailsWith(PLTextException::kDamaged));
}

TEST(PictureCodecs, ReadATiffOfOneSmallTile) {
    Bytes const header = FromHex(
        "49492A00 08000000 0800"
        "00010300 01000000 10000000 01010300 01000000 10000000 02010300 01000000 08000000 06010300 01000000 01000000"
        "42010300 01000000 10000000 43010300 01000000 10000000 44010400 01000000 6E000000 45010400 01000000 00010000"
        "00000000");
    EXPECT_EQ(RgbaOf(DecodeAny(header + Bytes(256, 0xFF))), Bytes(1024, 0xFF));
}

/// A TIFF of one strip, which then claims only half of its bytes.
Bytes WithHalfAStrip(Bytes file) {
    // The byte count may be stored in 16 or 32 bits. Halving the low 16 bits serves both while the
    // count is below 65536 and the file is little-endian. With several strips neither pattern
    // matches and the file stays as it is.
    for (char const* const byteCount : {"1701 0300 01000000", "1701 0400 01000000"}) {
        auto const entry = std::ranges::search(file, FromHex(byteCount));
        if (!entry.empty()) *reinterpret_cast<uint16_t*>(&*entry.end()) /= 2;
    }
    return file;
}

TEST(PictureCodecs, RefuseATiffWhoseStripEndsEarly) {
    Bytes const fax = FromPython("saved(noise.convert('1'), 'TIFF', compression='group4')");
    for (Bytes const& file : {fax, EncodeTiff(Gradient(40, 30), 5), EncodeTiff(Gradient(40, 30), 7)}) {
        EXPECT_NO_THROW(DecodeAny(file));
        EXPECT_THAT([&] { DecodeAny(WithHalfAStrip(file)); }, FailsWith(PLTextException::kDamaged));
    }
}

TEST(PictureCodecs, RefuseWhatIsLargerThanTheHostAllows) {
    ScopedHook const limit(gMaxPicturePixels, 6);
    // 2 by 3 is exactly the limit of 6 and passes. The BMP of 3 by 3 is refused for its size
    // although no pixels follow its header. The TIFF has only 4 pixels but claims 100 samples for
    // each.
    EXPECT_EQ(DecodeAny(EncodeTiff(Gradient(2, 3), 1)).height(), 3U);
    EXPECT_THAT([] { DecodeAny(Bmp("03000000", "1800 00000000", "")); }, FailsWith(PLTextException::kBadSize));
    EXPECT_THAT([] { DecodeAny(TiffOfStrips("6400", "7000")); }, FailsWith(PLTextException::kBadSize));
}

// This is a high-water mark that never falls, in kilobytes on Linux. A difference of two readings
// shows only what went beyond the earlier peak.
int64_t PeakKilobytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
}

TEST(PictureCodecs, LeaveTheTextsOfAPngCompressed) {
    // Unpacked, the texts would take 30 times 7.9 MB, about 237 MB, against the 50,000 KB allowed
    // below. The slice ends at 33 because the signature takes 8 bytes and IHDR 25.
    for (std::string const start : {"b'zTXtk\\0\\0'", "b'iTXtk\\0\\1\\0\\0\\0'"}) {
        // Thirty texts of 8 MB, each in 8 KB, and first an unknown chunk.
        Bytes const png = FromPython(
            "(lambda png, text: png[:8] + bytes(4) + b'abCd' + struct.pack('>I', zlib.crc32(b'abCd')) + png[8:33] + 30 "
            "* (struct.pack('>I', len(text) - 4) + text + "
            "struct.pack('>I', zlib.crc32(text))) + png[33:])(saved(noise, 'PNG'), " +
            start + " + zlib.compress(b'a' * 7_900_000))");
        int64_t const before = PeakKilobytes();
        EXPECT_EQ(RgbaOf(DecodeAny(png)), FromPython("noise.tobytes()")) << start;
        EXPECT_LT(PeakKilobytes() - before, 50'000) << start;
    }
}

TEST(PictureCodecs, RefuseAPngThatEndsInsideAChunk) {
    int64_t const before = PeakKilobytes();
    Bytes const start = FromHex("89504E470D0A1A0A 0000000D 49484452 00000001 00000001 08 00 00 00 00 3A7E9B55");
    // Each chunk claims 0x7FFFFFFF bytes, about 2 GB, but ends after 8 at most. The memory check
    // catches a decoder that fills a buffer of the claimed length.
    for (char const* const rest : {"7FFFFFFF 74455874", "7FFFFFFF 73504C54 0000", "7FFFFFFF 69545874 0000000000000000"})
        EXPECT_THAT([&] { DecodeAny(start + FromHex(rest)); }, FailsWith(PLTextException::kDamaged)) << rest;
    EXPECT_LT(PeakKilobytes() - before, 50'000);
}

TEST(PictureCodecs, RefuseAJpegOfMoreThanAHundredPasses) {
    Bytes const file = FromPython("saved(noise.convert('L'), 'JPEG', progressive=True)");
    Bytes const mark = FromHex("FFDA"), table = FromHex("FFC4");
    // The first pass runs from the first FFDA to the next Huffman table. The table it uses itself
    // is already in `start`, so the pass can be repeated without it.
    auto const scan = std::search(file.begin(), file.end(), mark.begin(), mark.end());
    auto const next = std::search(scan, file.end(), table.begin(), table.end());
    Bytes const pass(scan, next), rest(scan, file.end());
    Bytes start(file.begin(), scan);
    // Pillow writes six.
    for (int more = 0; more < 94; ++more) start = start + pass;
    // The 94 copies and the file's own 6 passes make exactly 100; one more copy makes 101.
    EXPECT_NO_THROW(DecodeAny(start + rest));
    EXPECT_THAT([&] { DecodeAny(start + pass + rest); }, FailsWith(PLTextException::kDamaged));

    // Fewer for the largest picture.
    ScopedHook const limit(gMaxPicturePixels, 70 * 9);
    // The file has 630 pixels, just the limit. Its six passes are still read, but the 100 accepted
    // above are now too many.
    EXPECT_NO_THROW(DecodeAny(file));
    EXPECT_THAT([&] { DecodeAny(start + rest); }, FailsWith(PLTextException::kDamaged));
}

/// A JPEG of eight pixels a row, whose header ends in `frame`. Each of the scans is empty.
Bytes JpegOf(std::string const& frame, std::vector<std::string> const& scans) {
    Bytes file = FromHex("FFD8 FFDB 0043 00") + Bytes(64, 1) + FromHex(frame);
    for (std::string const& scan : scans) file = file + FromHex("FFDA 0008 01" + scan);
    return file + FromHex("FFD9");
}

TEST(PictureCodecs, RefuseASequentialJpegThatRepeatsAComponent) {
    std::string const frame = "FFC9 0011 08 0008 0008 03 011100 021100 031100";
    std::string const first = "0100 003F00", second = "0200 003F00", third = "0300 003F00";
    EXPECT_NO_THROW(DecodeAny(JpegOf(frame, {first, second, third})));
    EXPECT_THAT([&] { DecodeAny(JpegOf(frame, {first, second, third, third})); }, FailsWith(PLTextException::kDamaged));
}

/// A TIFF whose `data` starts at byte 8.
Bytes Tiff(Bytes const& data, std::string const& tags) {
    Bytes const directory = FromHex(tags);
    // The directory follows the data. Its position must stay below 65536, as only two bytes of it
    // are written, and the directory must have fewer than 256 entries of 12 bytes.
    uint16_t const start = 8 + data.size();
    return FromHex("49492A00") + Bytes{uint8_t(start), uint8_t(start >> 8), 0, 0} + data +
           Bytes{uint8_t(directory.size() / 12), 0} + directory + Bytes(4);
}

/// A grey TIFF of 1 by 300 pixels. Each is a strip of `size` bytes, and all strips start at byte 8.
Bytes TiffOfSharedStrips(std::string const& size, std::string const& moreTags = "") {
    Bytes places, sizes;
    for (int strip = 0; strip < 300; ++strip) {
        places = places + FromHex("0800");
        sizes = sizes + FromHex(size);
    }
    // The 300 offsets of two bytes fill bytes 8 to 607, so the sizes start at 608, written
    // 60020000. Further tags need numbers above 0x0117 to keep the order.
    return Tiff(places + sizes,
                "00010300 01000000 01000000 01010300 01000000 2C010000 02010300 01000000 08000000"
                "06010300 01000000 01000000 11010300 2C010000 08000000 15010300 01000000 01000000"
                "16010300 01000000 01000000 17010300 2C010000 60020000" +
                    moreTags);
}

TEST(PictureCodecs, RefuseATiffThatNamesTheSameBytesTooOften) {
    ScopedHook const limit(gMaxPicturePixels, 300);
    EXPECT_EQ(DecodeAny(TiffOfSharedStrips("0100")).height(), 300U);
    // Each strip of 1024 bytes fits into the file of 1310, but the 300 together claim 307,200.
    EXPECT_THAT([] { DecodeAny(TiffOfSharedStrips("0004")); }, FailsWith(PLTextException::kDamaged));

    std::string const kilobyte = "0100 00040000 08000000";
    EXPECT_NO_THROW(DecodeAny(TiffOfSharedStrips("0100", "0190" + kilobyte)));
    EXPECT_THAT(
        [&] { DecodeAny(TiffOfSharedStrips("0100", "0190" + kilobyte + "0290" + kilobyte + "0390" + kilobyte)); },
        FailsWith(PLTextException::kDamaged));
}

TEST(PictureCodecs, RefuseATiffWhosePlanesAreTooLargeTogether) {
    ScopedHook const limit(gMaxPicturePixels, 256);
    // Grey with alpha. Both tiles have the same bytes.
    auto const file = [](std::string const& tileSide, std::string const& tileBytes) {
        return Tiff(Bytes(1024),
                    "00010300 01000000 10000000 01010300 01000000 10000000 02010300 02000000 08000800"
                    "06010300 01000000 01000000 15010300 01000000 02000000 1C010300 01000000 02000000"
                    "42010300 01000000" +
                        tileSide + "43010300 01000000" + tileSide + "44010300 02000000 08000800 45010300 02000000" +
                        tileBytes + tileBytes + "52010300 01000000 02000000");
    };
    EXPECT_EQ(DecodeAny(file("10000000", "0001")).width(), 16U);
    // The picture itself keeps to 16 by 16, the limit of 256. Tiles of 32 by 32, however, hold
    // 1024 samples in each of the two planes, 2048 together.
    EXPECT_THAT([&] { DecodeAny(file("20000000", "0004")); }, FailsWith(PLTextException::kBadSize));
}

TEST(PictureCodecs, RefuseAJbigStripThatAnnouncesAHugePicture) {
    // The bits of each byte are reversed.
    Bytes const strip = FromHex("00008000 FFFFFF0F FFFFFF0F 00000080 10000000 FF40");
    // The tags give 8 by 1 pixels, while the strip's own header, once its bits are turned round,
    // gives FFFFFFF0 as width and height. The strip's 22 bytes are the 16000000 at the end.
    std::string const tags =
        "00010300 01000000 08000000 01010300 01000000 01000000 03010300 01000000 65870000 06010300 01000000 00000000"
        "11010300 01000000 08000000 16010300 01000000 01000000 17010300 01000000 16000000";
    EXPECT_THAT([&] { DecodeAny(Tiff(strip, tags)); }, FailsWith(PLTextException::kDamaged));
}

TEST(PictureCodecs, MeetDamagedFilesWithAnExceptionAndInSilence) {
    PLBmp const bitmap = Gradient(40, 30);
    std::vector<Bytes> files{EncodeBmp(bitmap), EncodeJpeg(bitmap, 90), EncodeTiff(bitmap, 5), PictOf(bitmap),
                             FromPython("saved(noise, 'PNG')")};
    testing::internal::CaptureStderr();
    for (Bytes const& file : files)
        for (size_t size : {size_t{9}, file.size() / 2, file.size() - 40})
            EXPECT_THROW(DecodeAny(Bytes(file.begin(), file.begin() + size)), PLTextException) << size;

    std::ranges::copy(RareBmps(), std::back_inserter(files));
    // The fixed seed gives the same changes on each run. They stay within the first 200 bytes,
    // where the headers lie. An exception of another type escapes the loop and fails the test.
    std::mt19937 random(4);
    for (Bytes const& file : files) {
        for (int round = 0; round < 100; ++round) {
            Bytes damaged = file;
            damaged[random() % std::min<size_t>(file.size(), 200)] ^= 1 << random() % 8;
            try {
                DecodeAny(damaged);
            } catch (PLTextException const&) {
                // Some of the changes leave a readable picture; none may do anything else.
            }
        }
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

}  // namespace
}  // namespace qmx::test
