#pragma once

#include <cstdint>
#include <string>

namespace qmx {

/// How a file is kept from being written by two holders at once.
enum ELockingPolicy : uint32_t {
    kLockDescriptor = 0,  ///< The kernel's advisory lock, which ends with the process that holds it.
    kLockFile = 2,        ///< A file beside the locked one, which other machines see too. It survives a crash.
    kNoLocking = 4,       ///< Every attempt succeeds.
};

/// The descriptor lock for the local file systems, the lock file for all others. `type` is the `f_type` of `statfs`.
ELockingPolicy LockingPolicyOfFileSystem(uint32_t type);

/// One holder's claim to write a file. Destruction does not release it.
class WriteLock {
public:
    ELockingPolicy get_Policy() const { return mPolicy; }
    void put_Policy(ELockingPolicy policy) { mPolicy = policy; }

    /// Claims the file at `path`, open as `descriptor`, without waiting. False when another holder has it.
    /// Where a lock file cannot be made at all, the policy becomes `kNoLocking` and the claim succeeds.
    [[nodiscard]] bool Acquire(int descriptor, std::string const& path);

    /// Gives the claim up. False when that fails, or when this holder made no lock file to remove.
    bool Release(int descriptor);

private:
    bool CreateLockFile(std::string const& path);

    ELockingPolicy mPolicy = kLockDescriptor;
    std::string mLockFile;  ///< Not empty exactly while a lock file made by this holder exists.
};

}  // namespace qmx
