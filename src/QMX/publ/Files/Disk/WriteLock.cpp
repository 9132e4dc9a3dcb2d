#include "QMX/publ/Files/Disk/WriteLock.h"

#include <sys/file.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <thread>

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

bool HasWriter(ELockingPolicy policy, int descriptor, std::string const& path) {
    if (policy == kLockFile) return ::access(LockFileOf(path).c_str(), F_OK) == 0;
    // The kernel answers only by granting or refusing a lock. A shared one hinders only new writers, which try again:
    // see `LockDescriptor`.
    if (!Flock(descriptor, LOCK_SH | LOCK_NB)) return true;
    Flock(descriptor, LOCK_UN);
    return false;
}

int WriteLock::Acquire(int descriptor, std::string const& path) {
    if (mPolicy == kNoLock) return 0;
    return mPolicy == kLockFile ? MakeLockFile(path) : LockDescriptor(descriptor, path);
}

int WriteLock::MakeLockFile(std::string const& path) {
    std::string lockFile = LockFileOf(path);
    if (posix::Descriptor::Open(lockFile, O_RDWR | O_CREAT | O_EXCL)) {
        mLockFile = std::move(lockFile);
        return 0;
    }
    // A server may check the folder's permissions first, and refuse for those though the lock file exists.
    if (errno == EEXIST || ::access(lockFile.c_str(), F_OK) == 0) return EWOULDBLOCK;
    mPolicy = kNoLock;
    return 0;
}

int WriteLock::LockDescriptor(int descriptor, std::string const& path) const {
    // `HasWriter` in another process takes the lock only for a moment, unless that process is stopped just then.
    auto const giveUp = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    while (!Flock(descriptor, LOCK_EX | LOCK_NB)) {
        if (errno != EWOULDBLOCK) return errno;
        if (HasWriter(mPolicy, descriptor, path) || std::chrono::steady_clock::now() > giveUp) return EWOULDBLOCK;
        std::this_thread::yield();
    }
    return 0;
}

bool WriteLock::Release(int descriptor) {
    if (mPolicy == kNoLock) return true;
    if (mPolicy == kLockDescriptor) return Flock(descriptor, LOCK_UN);
    return !mLockFile.empty() && ::unlink(std::exchange(mLockFile, {}).c_str()) == 0;
}

int WriteLock::Close(int descriptor) {
    // Closing alone would leave the lock to the copies of the descriptor that forked processes have.
    if (mPolicy == kLockDescriptor) Release(descriptor);
    int const error = ::close(descriptor) == 0 ? 0 : errno;
    // Not before: a network volume may write the last changes only when the file is closed.
    if (mPolicy == kLockFile) Release(descriptor);
    return error;
}

}  // namespace qmx
