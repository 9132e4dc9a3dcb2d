#include "QMX/publ/Files/FileToValue.h"

#include <cerrno>

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

class FileToValue : public testing::Test {
protected:
    TempFolder const folder;
    smart_ptr<I_Disk_Location> const location = CreateDiskLocation((folder / "data").c_str());
    unsigned long long size = 99;
};

TEST_F(FileToValue, LoadsTheWholeFileIntoAValueOfTheAskedType) {
    struct Row {
        decltype(&Picture_FromFile_ToValue) load;
        unsigned type;
        unsigned length;
    };
    for (auto [load, type, length] :
         {Row{Picture_FromFile_ToValue, kTypePicture, 70'000}, Row{Binary_FromFile_ToValue, kTypeFixedBinary, 257},
          Row{Varbinary_FromFile_ToValue, kTypeVarBinary, 0}}) {
        std::string content(length, '\0');
        for (unsigned i = 0; i < length; ++i) content[i] = static_cast<char>(i);
        folder.Write("data", content);

        smart_ptr<I_Value> const value = load(location, size);
        EXPECT_EQ(size, length);
        EXPECT_EQ(value->get_Type(), type);
        std::string held(length + 1, '?');
        held.resize(query<I_ValueBinary>(value)->get_Data(reinterpret_cast<unsigned char*>(held.data()), held.size()));
        EXPECT_TRUE(held == content) << length;
    }
}

TEST_F(FileToValue, TextFormIsAHexadecimalDump) {
    folder.Write("data", "0000000000000000abcd");
    EXPECT_EQ(Binary_FromFile_ToString(location), "30 30 30 30 30 30 30 30 30 30 30 30 30 30 30 30\n61 62 63 64\n");
}

TEST_F(FileToValue, RefusesMissingHeldAndHugeFilesAndKeepsNoLock) {
    auto const load = [&] { Binary_FromFile_ToValue(location, size); };
    EXPECT_THAT(load, ThrowsCode<xOSFileError>(kErrFileNotFound));

    smart_ptr<I_File> const holder = CreateTextFile(location);
    EXPECT_THAT(load, ThrowsCode<xOSFileError>(kErrFileLocked));
    holder->put_Length(uint64_t{1} << 32);
    holder->Close();
    EXPECT_THAT(load, ThrowsCode<xOSFileError>(EFBIG));
    EXPECT_FALSE(holder->get_IsOpenExternally());
}

}  // namespace
}  // namespace qmx::test
