#include "QMX/publ/Files/Disk/DiskSpeed.h"

#include <sys/resource.h>
#include <sys/statvfs.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Files/Disk/BlockDevice.h"
#include "QMX/publ/Files/Disk/Descriptor.h"

namespace qmx {
namespace {

using Clock = std::chrono::steady_clock;
using posix::Descriptor;
using posix::Uninterrupted;

constexpr uint64_t kMiB = 1024 * 1024;
constexpr uint64_t kTransferSize = 4 * kMiB;

bool IsEmpty(char const* path) { return !path || !*path; }

uint64_t BytesPerSecond(uint64_t bytes, Clock::time_point start) {
    std::chrono::duration<long double> const elapsed = Clock::now() - start;
    if (elapsed.count() <= 0) return 0;
    constexpr long double kMost = std::numeric_limits<uint64_t>::max();
    return static_cast<uint64_t>(std::min(bytes / elapsed.count(), kMost));
}

std::string ResolveDir(std::string const& path) {
    std::error_code error;
    size_t const delimiter = path.rfind('/');
    if (std::filesystem::is_directory(path, error)) return path;
    if (delimiter == std::string::npos) return ".";
    return path.substr(0, std::max<size_t>(delimiter, 1));
}

/// An empty file that may grow to `bytes`. Its name is gone already, so that not even a crash leaves it behind.
Descriptor CreateBenchFile(char const* path, uint64_t bytes) {
    if (IsEmpty(path) || bytes == 0) return Descriptor(-1);
    std::string const folder = ResolveDir(path);
    // Growing a file past the process's limit raises a fatal signal.
    if (bytes > GetAvailableWriteSpace(folder.c_str())) return Descriptor(-1);

    std::string name = folder + "/.qmx_dbench_XXXXXX";
    Descriptor file(::mkostemp(name.data(), O_CLOEXEC));
    if (file) ::unlink(name.c_str());
    return file;
}

/// Bytes that a compressing file system cannot shrink.
std::vector<unsigned char> MakeNoise(uint64_t bytes) {
    std::vector<unsigned char> noise(bytes);
    std::ranges::generate(noise, [state = uint32_t{0x12345678}]() mutable {
        state = state * 1664525 + 1013904223;
        return static_cast<unsigned char>(state >> 24);
    });
    return noise;
}

uint64_t TimeWriting(Descriptor const& file, uint64_t bytes) {
    std::vector<unsigned char> const block = MakeNoise(std::min(bytes, kTransferSize));
    Clock::time_point const start = Clock::now();
    for (uint64_t left = bytes; left != 0;) {
        ssize_t const written =
            Uninterrupted([&] { return ::write(file.get(), block.data(), std::min(left, kTransferSize)); });
        if (written <= 0) return 0;
        left -= written;
    }
    return Uninterrupted([&] { return ::fsync(file.get()); }) == 0 ? BytesPerSecond(bytes, start) : 0;
}

uint64_t TimeReading(Descriptor const& file, uint64_t bytes) {
    ::posix_fadvise(file.get(), 0, 0, POSIX_FADV_DONTNEED);
    ::posix_fadvise(file.get(), 0, 0, POSIX_FADV_RANDOM);
    std::vector<unsigned char> block(std::min(bytes, kTransferSize));
    Clock::time_point const start = Clock::now();
    for (uint64_t done = 0; done < bytes;) {
        ssize_t const read = Uninterrupted([&] { return ::pread(file.get(), block.data(), block.size(), done); });
        if (read <= 0) return 0;
        done += read;
    }
    return BytesPerSecond(bytes, start);
}

}  // namespace

EDiskSpeedClass GetDiskSpeedClass(char const* path) {
    static std::mutex mutex;
    static Eternal<std::map<std::string, EDiskSpeedClass>> known;
    if (IsEmpty(path)) return kDiskSpeedUndetermined;

    std::unique_lock lock(mutex);
    if (auto const found = known->find(path); found != known->end()) return found->second;
    lock.unlock();
    EDiskSpeedClass const speed = ClassifyDeviceBeneath(path);
    lock.lock();
    return known->try_emplace(path, speed).first->second;
}

EDiskSpeedClass ClassifyDiskSpeed(uint64_t bytesPerSecond) {
    if (bytesPerSecond == 0) return kDiskSpeedUndetermined;
    if (bytesPerSecond <= 50 * kMiB) return kDiskSpeedSlow;
    if (bytesPerSecond <= 400 * kMiB) return kDiskSpeedRotating;
    if (bytesPerSecond <= 2000 * kMiB) return kDiskSpeedSolidState;
    return kDiskSpeedNVMe;
}

uint64_t MeasureDiskWriteSpeed(char const* path, uint64_t bytes) {
    Descriptor const file = CreateBenchFile(path, bytes);
    return file ? TimeWriting(file, bytes) : 0;
}

uint64_t MeasureDiskReadSpeed(char const* path, uint64_t bytes) {
    Descriptor const file = CreateBenchFile(path, bytes);
    return file && TimeWriting(file, bytes) != 0 ? TimeReading(file, bytes) : 0;
}

uint64_t GetAvailableWriteSpace(char const* path) {
    struct statvfs volume{};
    if (IsEmpty(path) || Uninterrupted([&] { return ::statvfs(path, &volume); }) != 0) return 0;
    uint64_t const space = uint64_t{volume.f_frsize} * volume.f_bavail;

    rlimit limit{};
    bool const isLimited = ::getrlimit(RLIMIT_FSIZE, &limit) == 0 && limit.rlim_cur != RLIM_INFINITY;
    return isLimited ? std::min<uint64_t>(space, limit.rlim_cur) : space;
}

}  // namespace qmx
