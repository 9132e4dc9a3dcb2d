#include <gmock/gmock.h>

#include <numeric>

#include "tests/QMX/Pictures/sample_pictures.h"

namespace qmx::test {
namespace {

constexpr size_t kHeaderSize = 122;

TEST(PictWriter, WritesEveryFieldOfAPicture) {
    PLBmp bitmap(1, 2);
    bitmap.pixels()[0] = Pixel::rgb(0xA1, 0xB2, 0xC3, 0);
    std::string const frame = "0000 0000 0002 0001 ";
    EXPECT_EQ(PictOf(bitmap), FromHex("0000 " + frame + "0011 02FF 0C00 FFFE 0000 00000048 00000048 " + frame +
                                      "0000001E 0001 000A " + frame + "009A 000000FF 8004 " + frame +
                                      "0000 0004 00000000 00000048 00000048 0010 0020 0003 0008 "
                                      "00000000 00000000 00000000 " +
                                      frame + frame + "0040 06 00A1 00B2 00C3 06 0000 0000 0000 00FF"));
}

TEST(PictWriter, PacksRunsGreedily) {
    Bytes rising(127);
    std::iota(rising.begin(), rising.end(), 0);
    struct Row {
        Bytes samples, packed;
    };
    for (auto const& [samples, packed] : {
             Row{{1, 2, 2, 2}, {3, 1, 2, 2, 2}},
             Row{{7, 7, 7, 1, 2}, {0xFE, 7, 1, 1, 2}},
             Row{Bytes(62, 5), {0xC3, 5}},
             Row{Bytes(63, 5), {0xC2, 5}},
             Row{Bytes(200, 5), {0x82, 5, 0xB8, 5}},
             Row{rising + Bytes{9}, Bytes{126} + rising + Bytes{0, 9}},
         }) {
        PLBmp bitmap(samples.size(), 1);
        std::ranges::transform(samples, bitmap.pixels().begin(), [](uint8_t s) { return Pixel::rgb(s, s, s); });
        Bytes count{static_cast<uint8_t>(3 * packed.size() >> 8), static_cast<uint8_t>(3 * packed.size())};
        if (samples.size() <= 62) count.erase(count.begin());

        Bytes const picture = PictOf(bitmap);
        EXPECT_EQ(Bytes(picture.begin() + kHeaderSize, picture.end() - 2), count + packed + packed + packed)
            << samples.size();
        EXPECT_EQ(RgbaOf(picture_kit::DecodePict(picture)), RgbaOf(bitmap)) << samples.size();
    }
}

TEST(PictWriter, WritesNothingThatDoesNotFit) {
    struct Row {
        int width, height;
        unsigned room, length;
    };
    for (auto [width, height, room, length] : {Row{1, 1, 131, 131}, Row{1, 1, 130, 0}, Row{5, 0, 124, 124},
                                               Row{8192, 1, 99'999, 0}, Row{1, 32768, 999'999, 0}}) {
        PLBmp const bitmap(width, height);
        Bytes out(room, 0xEE);
        EXPECT_EQ(CreateMacPictFromBmp(&bitmap, out.data(), room), length) << width << " by " << height;
        EXPECT_EQ(out == Bytes(room, 0xEE), length == 0);
    }
}

}  // namespace
}  // namespace qmx::test
