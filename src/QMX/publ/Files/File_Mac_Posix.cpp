#include "QMX/publ/Files/File_Mac_Posix.h"

#include <sys/stat.h>
#include <sys/vfs.h>

#include <algorithm>
#include <array>
#include <optional>
#include <system_error>
#include <tuple>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Disk/FileRights.h"
#include "QMX/publ/Files/Disk/SystemPath.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {

using posix::Descriptor;
using posix::Uninterrupted;

namespace {

/// How often a file may be replaced between its opening and its locking before that counts as a failure.
constexpr int kMostReplacements = 100;

/// What the file that this thread is creating replaces.
thread_local std::optional<struct stat> gReplaced;

/// The system gives these for a file that may be written but not removed.
constexpr std::array<unsigned, 4> kRemovalErrors{
    EACCES,  // In a folder of somebody else.
    EPERM,   // In a sticky folder.
    EBUSY,   // Mounted by itself.
    EROFS,   // Mounted by itself in a read-only folder.
};

}  // namespace

template <class Transfer>
uint32_t File_Mac_Posix::TransferAll(char const* operation, uint32_t count, Transfer transfer) const {
    for (uint32_t done = 0; done < count;) {
        ssize_t const moved = Uninterrupted([&] { return transfer(done); });
        if (moved < 0) ThrowPosixException(operation);
        if (moved == 0) Throw_FileEOF(operation);
        done += moved;
    }
    return count;
}

void File_Mac_Posix::Create() {
    std::string const path = get_SystemPath();
    struct stat status{};
    bool const replaces = ::stat(path.c_str(), &status) == 0;
    if (replaces && !get_IsOpen() && !posix::IsReplaceable(path)) ThrowPosixException("DoCreate", EEXIST);
    status.st_mode |= S_IRUSR | S_IWUSR;  // The owner can write every new file.
    auto const outer = std::exchange(gReplaced, replaces ? std::optional(status) : std::nullopt);
    try {
        CreateOrEmpty();
    } catch (...) {
        gReplaced = outer;
        throw;
    }
    gReplaced = outer;
}

void File_Mac_Posix::CreateOrEmpty() {
    StEngineLock const lock;
    try {
        File::Create();
    } catch (xOSFileError const& error) {
        if (std::ranges::count(kRemovalErrors, error.get_ErrorCode()) == 0) throw;
        // With `O_CREAT`, the system can refuse a file that somebody else has put into `/tmp`.
        if (OpenLocked(O_RDWR | O_CREAT | O_NOFOLLOW, "DoCreate") != 0) throw;
        // Another program may be writing the file by another path, where only the system's own lock tells.
        if (mLock.get_Policy() != kLockDescriptor || Uninterrupted([&] { return ::ftruncate(mDescriptor, 0); }) != 0) {
            CloseDescriptor();
            throw;
        }
        mIsDirty = true;
        put_Length(0, false);
    }
}

bool File_Mac_Posix::get_IsLocked() const {
    std::string const path = get_SystemPath();
    Descriptor const file = Descriptor::Open(path, O_RDWR);
    return file && HasWriter(ChooseLockingPolicy(file.get()), file.get(), path);
}

void File_Mac_Posix::Flush() {
    if (!get_IsOpen() || !mIsDirty) return;
    if (Uninterrupted([&] { return ::fsync(mDescriptor); }) != 0) ThrowPosixException("Flush");
    mIsDirty = false;
}

uint64_t File_Mac_Posix::Seek(uint64_t offset, uint16_t whence) {
    off_t const position = Uninterrupted([&] { return ::lseek(mDescriptor, static_cast<off_t>(offset), whence); });
    if (position < 0) ThrowPosixException("Seek");
    return position;
}

bool File_Mac_Posix::LockFile_(int descriptor) const { return mLock.Acquire(descriptor, get_SystemPath()) == 0; }

bool File_Mac_Posix::UnLockFile_(int descriptor) const { return mLock.Release(descriptor); }

ELockingPolicy File_Mac_Posix::LockingPolicyFor(uint32_t fileSystemType) const {
    return LockingPolicyOfFileSystem(fileSystemType);
}

void File_Mac_Posix::DoClose() {
    try {
        SendMessageToAll(kClosingMessage, nullptr);
    } catch (...) {
        CloseDescriptor();
        throw;
    }
    CloseDescriptor();
}

void File_Mac_Posix::DoCreate() {
    mIsDirty = true;
    uint16_t const refusal = OpenLocked(O_RDWR | O_CREAT | O_EXCL, "DoCreate");
    if (refusal == kWriteAccessRefused) ThrowPosixException("DoCreate");
    if (refusal != 0) ThrowWithPath(kErrFileLocked);
    // Where it cannot have the permissions, it stays its creator's alone.
    if (gReplaced) std::ignore = posix::TakeRights(mDescriptor, *gReplaced);
}

void File_Mac_Posix::DoOpen() {
    uint16_t const refusal = get_IsReadOnly() ? mFlags : OpenLocked(O_RDWR, "DoOpen");
    if (refusal == 0) return;
    // A pipe would wait for a writer. Only a file that another process holds by a lease is worth waiting for.
    if (!TryOpen(O_RDONLY | O_NONBLOCK) && (errno != EWOULDBLOCK || !TryOpen(O_RDONLY)))
        ThrowWithPath(kErrFileNotFound);
    mFlags = refusal;
}

void File_Mac_Posix::DoPutLength(uint64_t length) {
    mIsDirty = true;
    if (Uninterrupted([&] { return ::ftruncate(mDescriptor, static_cast<off_t>(length)); }) != 0) {
        ThrowPosixException("DoPutLength");
    }
}

uint64_t File_Mac_Posix::DoGetLengthOfClosed() const {
    struct stat status{};
    return ::stat(get_SystemPath().c_str(), &status) == 0 ? status.st_size : 0;
}

uint64_t File_Mac_Posix::DoGetLengthOfOpened() const {
    off_t const current = ::lseek(mDescriptor, 0, SEEK_CUR);
    if (current < 0 && errno == ESPIPE) return 0;
    // A length that is too small would have the next write cut the file.
    off_t const end = current < 0 ? -1 : ::lseek(mDescriptor, 0, SEEK_END);
    if (end < 0 || ::lseek(mDescriptor, current, SEEK_SET) < 0) ThrowPosixException("DoGetLengthOfOpened");
    return end;
}

void File_Mac_Posix::DoThrowOut() {
    std::string const path = get_SystemPath();
    struct stat status{};
    if (::stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode)) {
        if (::rmdir(path.c_str()) != 0) ThrowPosixException("DoThrowOut");
        return;
    }

    // Who may not write a file may still remove it. The second flag keeps a pipe from waiting for a writer.
    uint16_t const refusal = OpenLocked(O_RDONLY | O_NONBLOCK, "DoThrowOut");
    if (refusal == kWriteAccessRefused) ThrowWithPath(kErrFileNotFound);
    if (refusal != 0) ThrowWithPath(kErrFileLocked);
    // Under the lock, so that nobody begins to write a file that is about to vanish.
    int const error = ::unlink(path.c_str()) == 0 ? 0 : errno;
    DoClose();
    if (error != 0) ThrowPosixException("DoThrowOut", error);
}

uint32_t File_Mac_Posix::DoRead(char* buffer, uint64_t position, uint32_t count) const {
    return TransferAll("DoRead", count, [&](uint32_t done) {
        return ::pread(mDescriptor, buffer + done, count - done, static_cast<off_t>(position + done));
    });
}

uint32_t File_Mac_Posix::DoWrite(char const* buffer, uint64_t position, uint32_t count) {
    mIsDirty = true;
    return TransferAll("DoWrite", count, [&](uint32_t done) {
        return ::pwrite(mDescriptor, buffer + done, count - done, static_cast<off_t>(position + done));
    });
}

std::string File_Mac_Posix::get_SystemPath() const { return posix::SystemPath(get_Path()); }

bool File_Mac_Posix::TryOpen(int flags) {
    // Nobody else may open a new file before it has the rights of the one that it replaces.
    mDescriptor = Descriptor::Open(get_SystemPath(), flags, gReplaced ? 0600 : 0644).Release();
    return get_IsOpen();
}

uint16_t File_Mac_Posix::OpenLocked(int flags, char const* operation) {
    int failure = ESTALE;
    for (int attempt = 0; failure == ESTALE && attempt < kMostReplacements; ++attempt) {
        if (!TryOpen(flags)) return kWriteAccessRefused;
        try {
            failure = LockOpened();
        } catch (...) {
            CloseDescriptor();
            throw;
        }
        if (failure == 0) return 0;
        if (failure == EWOULDBLOCK) {
            DoClose();
            return kReadOnlySwitch;
        }
        CloseDescriptor();
    }
    ThrowPosixException(operation, failure);
}

int File_Mac_Posix::LockOpened() {
    std::string const path = get_SystemPath();
    mLock.put_Policy(ChooseLockingPolicy(mDescriptor));
    if (int const failure = mLock.Acquire(mDescriptor, path)) return failure;

    struct stat opened{};
    struct stat named{};
    if (Uninterrupted([&] { return ::fstat(mDescriptor, &opened); }) != 0) return errno;
    if (Uninterrupted([&] { return ::stat(path.c_str(), &named); }) != 0) return errno == ENOENT ? ESTALE : errno;
    return opened.st_dev == named.st_dev && opened.st_ino == named.st_ino ? 0 : ESTALE;
}

void File_Mac_Posix::CloseDescriptor() {
    // Whatever `close` reports, the descriptor is gone, and its number may be another thread's by now.
    int const error = mLock.Close(std::exchange(mDescriptor, -1));
    if (error != 0 && error != EINTR) ThrowPosixException("DoClose", error);
}

ELockingPolicy File_Mac_Posix::ChooseLockingPolicy(int descriptor) const {
    struct statfs volume{};
    if (Uninterrupted([&] { return ::fstatfs(descriptor, &volume); }) != 0) return mLock.get_Policy();
    return LockingPolicyFor(static_cast<uint32_t>(volume.f_type));
}

void File_Mac_Posix::ThrowPosixException(char const* operation, int error) const {
    String message = DescribeSource("Posix error: ", operation);
    message.append("' - ").append(std::generic_category().message(error).c_str()).append(". ");
    ThrowFileException(error, message.c_str());
}

void File_Mac_Posix::Throw_FileEOF(char const* operation) const {
    ThrowFileException(kErrEndOfFile, DescribeSource("Error: ", operation).c_str());
}

String File_Mac_Posix::DescribeSource(char const* prefix, char const* operation) const {
    return String(prefix).append("Source: '").append(operation).append("' File: '").append(get_Path());
}

}  // namespace qmx
