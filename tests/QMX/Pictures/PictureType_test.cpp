/*
 * Checks how the format of a picture is told from its bytes or from a file. The table runs two
 * detectors over the same bytes: GetPictureType gives a type only, while SmartDetectOfPictureType
 * may find a picture further in and then moves the pointer and length it was given. The second
 * test goes through the overload that takes a location.
 */
#include "QMX/publ/Pictures/PictureType.h"

#include "QMX/publ/Files/Locations/Location.h"
#include "tests/QMX/Pictures/sample_pictures.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

// Overwrites bytes and never grows the buffer, so the offset plus the decoded length must fit:
// Bytes(27) takes three bytes at 24.
Bytes With(Bytes bytes, size_t offset, char const* hex) {
    std::ranges::copy(FromHex(hex), bytes.begin() + offset);
    return bytes;
}

TEST(PictureType, IsToldByLeadingBytesOrFoundFurtherIn) {
    struct Row {
        Bytes bytes;
        EPictureType plain, smart;
        unsigned skipped;
    };
    // The mark counts as PICT in 541 bytes but not in 540. It may also stand at 522, which is 10
    // after a header of 512 bytes.
    Bytes const pict = With(Bytes(541), 10, "001102FF");
    int number = 0;
    for (Row row : {
             Row{{}, kPictureUnknown, kPictureUnknown, 0},
             Row{{'B'}, kPictureUnknown, kPictureUnknown, 0},
             Row{{'B', 'M'}, kPictureBMP, kPictureBMP, 0},
             Row{{'C', 'P'}, kPictureBMP, kPictureBMP, 0},
             Row{FromHex("49492A"), kPictureUnknown, kPictureUnknown, 0},
             Row{FromHex("4D4D002A"), kPictureTIFF, kPictureTIFF, 0},
             Row{FromHex("FFD8FF"), kPictureJPEG, kPictureJPEG, 0},
             Row{With(Bytes(540), 10, "001102FF"), kPictureUnknown, kPictureUnknown, 0},
             Row{pict, kPicturePICT, kPicturePICT, 0},
             Row{With(Bytes(541), 522, "11010100"), kPicturePICT, kPicturePICT, 0},
             Row{With(Bytes(541), 522, "00110177"), kPicturePICT, kPicturePICT, 0},
             Row{With(Bytes(27), 24, "FFD8FF"), kPictureUnknown, kPictureJPEG, 24},
             Row{With(pict, 511, "FFD8"), kPicturePICT, kPictureJPEG, 511},
             Row{With(pict, 512, "FFD8"), kPicturePICT, kPicturePICT, 0},
         }) {
        SCOPED_TRACE(++number);
        unsigned char* bytes = row.bytes.data();
        unsigned length = row.bytes.size();
        EXPECT_EQ(GetPictureType(bytes, length), row.plain);
        EXPECT_EQ(SmartDetectOfPictureType(bytes, length), row.smart);
        // A JPEG at 511 is still found and beats the PICT around it; one at 512 is not.
        EXPECT_EQ(bytes, row.bytes.data() + row.skipped);
        EXPECT_EQ(length, row.bytes.size() - row.skipped);
    }
}

TEST(PictureType, IsReadFromAFile) {
    TempFolder const folder;
    auto const typeOf = [](std::string const& path) { return GetPictureType(CreateDiskLocation(path.c_str())); };
    EXPECT_EQ(typeOf(folder.Write("long", "BM" + std::string(5000, 'x'))), kPictureBMP);
    EXPECT_EQ(typeOf(folder.Write("empty", "")), kPictureUnknown);
    EXPECT_THROW(typeOf(folder / "missing"), xOSFileError);
    EXPECT_THAT(folder.List(), testing::ElementsAre("empty", "long"));
}

}  // namespace
}  // namespace qmx::test
