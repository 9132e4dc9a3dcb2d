#pragma once

#include <cstdint>
#include <string>

namespace qmx {

/// How a file is kept from being written by two holders at once.
enum ELockingPolicy : uint32_t {
    kLockDescriptor = 0,  ///< The kernel's advisory lock, which ends with the process that holds it.
    kLockFile = 2,        ///< A file beside the locked one, which other machines see too. It survives a crash.
    kNoLock = 4,          ///< Every claim succeeds. Chosen when no lock file can be made.
};

/// The descriptor lock for the local file systems, the lock file for all others. `type` is the `f_type` of `statfs`.
ELockingPolicy LockingPolicyOfFileSystem(uint32_t type);

/// Whether somebody, perhaps the caller, has claimed to write the file at `path`, open as `descriptor`.
bool HasWriter(ELockingPolicy policy, int descriptor, std::string const& path);

/// One holder's claim to write a file. Destruction does not give it up.
class WriteLock {
public:
    ELockingPolicy get_Policy() const { return mPolicy; }
    void put_Policy(ELockingPolicy policy) { mPolicy = policy; }

    /// Claims the file at `path`, open as `descriptor`. Returns 0, `EWOULDBLOCK` when another holder has it, or the
    /// `errno` of another failure.
    [[nodiscard]] int Acquire(int descriptor, std::string const& path);

    /// Gives up the claim. False when that fails, or when no lock file has been made.
    bool Release(int descriptor);

    /// Closes the descriptor and gives up the claim, if there is one. Returns 0, or the `errno` of a failure to close.
    int Close(int descriptor);

private:
    int MakeLockFile(std::string const& path);
    int LockDescriptor(int descriptor, std::string const& path) const;

    ELockingPolicy mPolicy = kLockDescriptor;
    std::string mLockFile;  ///< Not empty exactly while a lock file made by this holder exists.
};

}  // namespace qmx
