#include "QMX/publ/Files/Disk/BlockDevice.h"

#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <algorithm>
#include <fstream>
#include <string>

namespace qmx {
namespace {

namespace fs = std::filesystem;

EDiskSpeedClass ClassifySlowestMember(fs::path const& disk) {
    EDiskSpeedClass slowest = kDiskSpeedUndetermined;
    std::error_code error;
    for (fs::directory_iterator member(disk / "slaves", error), end; member != end; member.increment(error)) {
        EDiskSpeedClass const speed = ClassifyBlockDevice(member->path());
        if (speed == kDiskSpeedUndetermined) continue;
        slowest = slowest == kDiskSpeedUndetermined ? speed : std::min(slowest, speed);
    }
    return slowest;
}

}  // namespace

EDiskSpeedClass ClassifyBlockDevice(fs::path const& device) {
    std::error_code error;
    fs::path disk = fs::canonical(device, error);
    if (error) return kDiskSpeedUndetermined;
    if (fs::exists(disk / "partition", error)) disk = disk.parent_path();

    if (EDiskSpeedClass const slowest = ClassifySlowestMember(disk); slowest != kDiskSpeedUndetermined) return slowest;
    if (disk.filename().native().starts_with("nvme")) return kDiskSpeedNVMe;
    return std::ifstream(disk / "queue/rotational").get() == '0' ? kDiskSpeedSolidState : kDiskSpeedRotating;
}

EDiskSpeedClass ClassifyDeviceBeneath(char const* path) {
    struct stat status{};
    if (::stat(path, &status) != 0) return kDiskSpeedUndetermined;
    return ClassifyBlockDevice("/sys/dev/block/" + std::to_string(major(status.st_dev)) + ':' +
                               std::to_string(minor(status.st_dev)));
}

}  // namespace qmx
