#include "QMX/publ/Files/Disk/WriteLock.h"

#include <sys/file.h>

#include <algorithm>
#include <array>

#include "QMX/publ/Files/Disk/Descriptor.h"

namespace qmx {
namespace {

constexpr std::array<uint32_t, 9> kLocalFileSystems{
    0x0000EF53,  // ext2, ext3, ext4
    0x58465342,  // XFS
    0x9123683E,  // Btrfs
    0xF2F52010,  // F2FS
    0x2FC12FC1,  // ZFS
    0xCA451A4E,  // bcachefs
    0x01021994,  // tmpfs
    0x858458F6,  // ramfs
    0x794C7630,  // overlayfs
};

// Record locks would not do: they never conflict within a process, and closing any descriptor of the file ends them.
bool Flock(int descriptor, int operation) {
    return posix::Uninterrupted([&] { return ::flock(descriptor, operation); }) == 0;
}

std::string LockFileOf(std::string path) {
    size_t const delimiter = path.rfind('/');
    return path.insert(delimiter == std::string::npos ? 0 : delimiter + 1, ".l");
}

}  // namespace

ELockingPolicy LockingPolicyOfFileSystem(uint32_t type) {
    return std::ranges::count(kLocalFileSystems, type) != 0 ? kLockDescriptor : kLockFile;
}

bool WriteLock::Acquire(int descriptor, std::string const& path) {
    switch (mPolicy) {
        case kLockDescriptor: return Flock(descriptor, LOCK_EX | LOCK_NB);
        case kLockFile: return CreateLockFile(LockFileOf(path));
        case kNoLocking: break;
    }
    return true;
}

bool WriteLock::Release(int descriptor) {
    switch (mPolicy) {
        case kLockDescriptor: return Flock(descriptor, LOCK_UN);
        case kLockFile: return !mLockFile.empty() && ::unlink(std::exchange(mLockFile, {}).c_str()) == 0;
        case kNoLocking: break;
    }
    return true;
}

bool WriteLock::CreateLockFile(std::string const& path) {
    if (posix::Descriptor::Open(path, O_RDWR | O_CREAT | O_EXCL)) {
        mLockFile = path;
        return true;
    }
    if (errno == EEXIST) return false;
    mPolicy = kNoLocking;
    return true;
}

}  // namespace qmx
