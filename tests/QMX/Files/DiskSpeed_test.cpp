#include "QMX/publ/Files/Disk/DiskSpeed.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include "QMX/publ/Files/Disk/BlockDevice.h"
#include "tests/support/qmx/TempFolder.h"

namespace qmx::test {
namespace {

namespace fs = std::filesystem;

TEST(DiskSpeed, EachClassEndsAtItsLimit) {
    int speedClass = 0;
    for (uint64_t const limit : {0, 52'428'800, 419'430'400, 2'097'152'000}) {
        EXPECT_EQ(ClassifyDiskSpeed(limit), speedClass) << limit;
        EXPECT_EQ(ClassifyDiskSpeed(limit + 1), ++speedClass) << limit;
    }
}

TEST(DiskSpeed, DevicesTakeTheClassOfTheirDiskOrSlowestMember) {
    TempFolder const sysfs;
    auto const add = [&](std::string const& file, char const* content) {
        fs::create_directories(fs::path(sysfs / file).parent_path());
        sysfs.Write(file, content);
    };
    add("sda/queue/rotational", "1\n");
    add("sdb/queue/rotational", "0\n");
    add("sdb/sdb1/partition", "1\n");
    add("nvme0n1/queue/rotational", "0\n");
    add("nvme0n1/nvme0n1p2/partition", "2\n");
    fs::create_directories(sysfs / "md0/slaves");
    fs::create_directory_symlink(sysfs / "sdb/sdb1", sysfs / "md0/slaves/sdb1");
    fs::create_directory_symlink(sysfs / "nvme0n1", sysfs / "md0/slaves/nvme0n1");

    for (auto [device, expected] : {std::pair{"sda", kDiskSpeedRotating},
                                    {"sdb/sdb1", kDiskSpeedSolidState},
                                    {"nvme0n1/nvme0n1p2", kDiskSpeedNVMe},
                                    {"md0", kDiskSpeedSolidState},
                                    {"absent", kDiskSpeedUndetermined}}) {
        EXPECT_EQ(ClassifyBlockDevice(sysfs / device), expected) << device;
    }
}

TEST(DiskSpeed, ClassOfAPathIsRememberedEvenWhenUndetermined) {
    TempFolder const folder;
    EXPECT_EQ(GetDiskSpeedClass(nullptr), kDiskSpeedUndetermined);
    EXPECT_EQ(GetDiskSpeedClass((folder / "late").c_str()), kDiskSpeedUndetermined);
    EXPECT_EQ(GetDiskSpeedClass(folder.Write("late", "").c_str()), kDiskSpeedUndetermined);
    EXPECT_EQ(GetDiskSpeedClass(folder.path().c_str()), ClassifyDeviceBeneath(folder.path().c_str()));
}

TEST(DiskSpeed, MeasuringLeavesNoFileBehind) {
    TempFolder const folder;
    for (auto measure : {MeasureDiskWriteSpeed, MeasureDiskReadSpeed}) {
        EXPECT_GT(measure(folder.path().c_str(), 5'000'000), 0U);
        EXPECT_GT(measure((folder / "future.kmb").c_str(), 1000), 0U);
        EXPECT_EQ(measure(folder.path().c_str(), 0), 0U);
        EXPECT_EQ(measure((folder / "no/file").c_str(), 1000), 0U);
        EXPECT_GT(measure("future.kmb", 1000), 0U);
        EXPECT_EQ(measure("", 1000), 0U);
    }
    EXPECT_THAT(folder.List(), testing::IsEmpty());
}

TEST(DiskSpeed, LimitOnFileSizesBoundsTheSpaceAndTheMeasurement) {
    TempFolder const folder;
    rlimit saved{};
    ::getrlimit(RLIMIT_FSIZE, &saved);
    rlimit const small{4096, saved.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &small);
    uint64_t const space = GetAvailableWriteSpace(folder.path().c_str());
    uint64_t const speed = MeasureDiskWriteSpeed(folder.path().c_str(), 10'000);
    ::setrlimit(RLIMIT_FSIZE, &saved);

    EXPECT_EQ(space, 4096U);
    EXPECT_EQ(speed, 0U);
    EXPECT_GT(GetAvailableWriteSpace(folder.path().c_str()), 4096U);
    EXPECT_EQ(GetAvailableWriteSpace((folder / "missing").c_str()), 0U);
}

}  // namespace
}  // namespace qmx::test
