#pragma once

#include <cerrno>
#include <cstdint>
#include <string>

#include "QMX/publ/Files/Disk/WriteLock.h"
#include "QMX/publ/Files/File.h"

namespace qmx {

/// A file on disk, locked against other writers while it is open for writing. For one thread at a time.
///
/// A file that another holder has locked, or that the system will not let be written, opens read-only without an error.
/// A failed system call throws `xOSFileError` with the `errno` value as its code.
class File_Mac_Posix : public File {
public:
    /// What the file's aspects are sent just before its descriptor is closed.
    static constexpr int kClosingMessage = 1;

    bool get_IsOpen() const override { return mDescriptor != -1; }
    bool get_IsOpenExternally() const override { return !get_IsOpen() && get_IsLocked(); }

    /// A file that replaces another has its owner, group and permissions, as far as the system allows. One that
    /// cannot be removed is emptied instead. Throws where a device, a pipe or a folder is.
    void Create() override;

    /// Whether an attempt to take the lock would be refused.
    bool get_IsLocked() const;

    /// Lock and unlock the file through a descriptor that the caller has opened; this class locks what it opens itself.
    /// They use the locking policy that was chosen when this object last opened the file.
    bool LockFile_(int descriptor) const;
    bool UnLockFile_(int descriptor) const;

    /// Synchronises the file with the disk, if it has changed since the last time.
    void Flush() override;

    /// Moves the descriptor's own offset, as `lseek` does, and returns it. Reads and writes do not use that offset.
    uint64_t Seek(uint64_t offset, uint16_t whence);

protected:
    /// The policy for the file system of the given `statfs` type.
    virtual ELockingPolicy LockingPolicyFor(uint32_t fileSystemType) const;

    void DoClose() override;
    void DoCreate() override;
    void DoOpen() override;
    void DoPutLength(uint64_t length) override;
    uint64_t DoGetLengthOfClosed() const override;
    uint64_t DoGetLengthOfOpened() const override;

    /// Also removes an empty folder. Leaves a file that another holder has locked, and throws.
    void DoThrowOut() override;

    uint32_t DoRead(char* buffer, uint64_t position, uint32_t count) const override;
    uint32_t DoWrite(char const* buffer, uint64_t position, uint32_t count) override;

private:
    void CreateOrEmpty();
    std::string get_SystemPath() const;
    bool TryOpen(int flags);

    /// Opens the file that the path names and takes its lock, or returns the reason among `Flags` for which it did not.
    /// Whatever it throws leaves the file closed.
    uint16_t OpenLocked(int flags, char const* operation);

    /// Returns 0, `EWOULDBLOCK` when another holder has the lock, `ESTALE` when the path has come to name another file,
    /// or the `errno` of another failure.
    int LockOpened();

    /// Gives up the lock too.
    void CloseDescriptor();

    ELockingPolicy ChooseLockingPolicy(int descriptor) const;

    /// Calls `transfer(bytesDone)` until `count` bytes are done.
    template <class Transfer>
    uint32_t TransferAll(char const* operation, uint32_t count, Transfer transfer) const;

    [[noreturn]] void ThrowPosixException(char const* operation, int error = errno) const;
    [[noreturn]] void Throw_FileEOF(char const* operation) const;
    String DescribeSource(char const* prefix, char const* operation) const;

    int mDescriptor = -1;
    bool mIsDirty = false;
    mutable WriteLock mLock;
};

}  // namespace qmx
