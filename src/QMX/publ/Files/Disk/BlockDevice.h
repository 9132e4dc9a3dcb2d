#pragma once

#include <filesystem>

#include "QMX/publ/Files/Disk/DiskSpeed.h"

namespace qmx {

/// The class of the block device that the kernel describes in the sysfs folder `device`; undetermined when there is no
/// such folder. A partition has the class of its disk, a device made of others that of its slowest member.
EDiskSpeedClass ClassifyBlockDevice(std::filesystem::path const& device);

/// The class of the block device that holds the file or folder `path`; undetermined when none does.
EDiskSpeedClass ClassifyDeviceBeneath(char const* path);

}  // namespace qmx
