#pragma once

#include <cstdint>

namespace qmx {

/// How fast the storage beneath a path is.
enum EDiskSpeedClass {
    kDiskSpeedUndetermined = 0,
    kDiskSpeedSlow = 1,        ///< Up to 50 MiB a second.
    kDiskSpeedRotating = 2,    ///< Up to 400 MiB a second.
    kDiskSpeedSolidState = 3,  ///< Up to 2000 MiB a second.
    kDiskSpeedNVMe = 4,
};

/// The class of the device that holds `path`, from its kind alone. The answer for a path text is remembered for the
/// life of the process.
EDiskSpeedClass GetDiskSpeedClass(char const* path);

/// The class of a measured throughput; undetermined for 0.
EDiskSpeedClass ClassifyDiskSpeed(uint64_t bytesPerSecond);

/// Bytes a second at which a scratch file of `bytes` reaches the medium, or is read from it past the system's cache.
/// The file is made in the folder `path`, or in the folder that `path` lies in, and never stays. 0 on any failure.
uint64_t MeasureDiskWriteSpeed(char const* path, uint64_t bytes);
uint64_t MeasureDiskReadSpeed(char const* path, uint64_t bytes);

/// The free bytes of the volume that holds `path`, or the process's limit on file sizes if that is less.
/// 0 when the volume cannot be asked.
uint64_t GetAvailableWriteSpace(char const* path);

}  // namespace qmx
