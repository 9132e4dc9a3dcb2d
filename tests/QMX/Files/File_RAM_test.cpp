#include "QMX/publ/Files/File_RAM.h"

#include <algorithm>
#include <cerrno>
#include <random>

#include "QMX/publ/Files/FileFactories.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

constexpr uint32_t kPage = File_RAM::kPageSize;

std::string Read(I_File const& file, uint64_t position, uint32_t count) {
    std::string bytes(count, '?');
    EXPECT_EQ(file.Read(bytes.data(), position, count), count);
    return bytes;
}

TEST(FileInMemory, ExistsFromCreateToThrowOutAndCountsItsPages) {
    uint32_t const before = File_RAM::sTotalSize;
    File_RAM file;
    EXPECT_FALSE(file.get_Exists());
    EXPECT_EQ(file.get_Path(), "");
    file.ThrowOut();

    file.Create();
    EXPECT_TRUE(file.get_Exists() && file.get_IsOpen() && file.get_IsEmpty());
    for (auto operation : {&File::Create, &File::Open, &File::ThrowOut}) {
        EXPECT_THAT([&] { (file.*operation)(); }, ThrowsCode<xOSFileError>(kErrFileIsOpen));
    }
    file.put_Length(2 * kPage + 1);
    EXPECT_EQ(File_RAM::sTotalSize, before + 3 * kPage);

    file.Close();
    EXPECT_EQ(file.get_Size(), 2 * kPage + 1);
    file.ThrowOut();
    EXPECT_FALSE(file.get_Exists());
    EXPECT_EQ(file.get_Size(), 0U);
    EXPECT_EQ(File_RAM::sTotalSize, before);
}

TEST(FileInMemory, GrowsInPagesThatNeverMoveAndReadsToTheEndOfTheLast) {
    File_RAM file;
    file.Create();
    char const* const firstPage = file.GetPageDataFromPos(0);
    file.Write("abc", 5000, 3);
    EXPECT_EQ(file.get_Length(), 5003U);
    EXPECT_EQ(file.GetPageDataFromPos(kPage - 1), firstPage);
    EXPECT_EQ(file.GetPageDataFromPos(2 * kPage), nullptr);

    EXPECT_EQ(Read(file, 0, 2 * kPage), std::string(5000, '\0') + "abc" + std::string(2 * kPage - 5003, '\0'));
    EXPECT_EQ(Read(file, 9 * kPage, 0), "");
    for (uint64_t const position : {uint64_t{2 * kPage - 1}, uint64_t{1} << 44}) {
        EXPECT_THAT([&] { Read(file, position, 2); }, ThrowsCode<xOSFileError>(kErrReadPastPages));
    }

    file.Close();
    file.Open();
    EXPECT_EQ(file.get_Length(), 2 * kPage);
}

TEST(FileInMemory, LengthCanChangeWithoutItsPages) {
    File_RAM file;
    file.Create();
    file.put_Length(3 * kPage, false);
    file.EnsureLength(10);
    EXPECT_EQ(file.get_Length(), 3 * kPage);
    EXPECT_EQ(file.GetPageDataFromPos(kPage), nullptr);
    file.EnsureLength(4 * kPage);
    EXPECT_NE(file.GetPageDataFromPos(3 * kPage), nullptr);
}

TEST(FileInMemory, RefusesFourGibibytesAndBeingReadOnly) {
    constexpr uint64_t kLimit = uint64_t{1} << 32;
    File_RAM file;
    file.Create();
    EXPECT_THAT([&] { file.put_Length(kLimit); }, ThrowsCode<xOSFileError>(EFBIG));
    for (uint64_t const position : {kLimit - 2, kLimit, ~uint64_t{0}}) {
        EXPECT_THAT([&] { file.Write("ab", position, 2); }, ThrowsCode<xOSFileError>(EFBIG)) << position;
    }
    EXPECT_TRUE(file.get_IsEmpty());
    EXPECT_THAT([&] { file.put_IsReadOnly(false); }, ThrowsCode<xFeatureError>(kErrFeatureNotSupported));
}

TEST(FileInMemory, ReturnsTheSameBytesAsAFileOnDiskWithZerosInTheGaps) {
    TempFolder const folder;
    smart_ptr<I_File> const files[] = {new File_RAM, CreateFile((folder / "twin").c_str())};
    for (auto const& file : files) file->Create();

    std::string written;
    std::mt19937 random(7);
    for (int step = 0; step < 200; ++step) {
        uint32_t const position = random() % (4 * kPage);
        if (step % 5 == 4) {
            written.resize(position);
            for (auto const& file : files) file->put_Length(position);
        } else {
            std::string bytes(random() % (2 * kPage), '\0');
            std::ranges::generate(bytes, [&] { return static_cast<char>(random()); });
            written.resize(std::max(written.size(), position + bytes.size()));
            std::ranges::copy(bytes, written.begin() + position);
            for (auto const& file : files) file->Write(bytes.data(), position, bytes.size());
        }

        size_t const from = random() % (written.size() + 1);
        for (auto const& file : files) {
            ASSERT_EQ(file->get_Length(), written.size()) << step;
            ASSERT_TRUE(Read(*file, from, written.size() - from) == written.substr(from)) << step;
        }
    }
    for (auto const& file : files) file->Close();
}

}  // namespace
}  // namespace qmx::test
