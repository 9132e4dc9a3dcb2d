#include "QMX/publ/Files/File_Mac_Posix.h"

#include <sys/stat.h>
#include <sys/vfs.h>

#include <system_error>
#include <utility>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Disk/SystemPath.h"

namespace qmx {

using posix::Descriptor;
using posix::Uninterrupted;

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

bool File_Mac_Posix::get_IsLocked() const {
    std::string const path = get_SystemPath();
    Descriptor const file = Descriptor::Open(path, O_RDWR);
    if (!file) return false;

    WriteLock probe;
    probe.put_Policy(ChooseLockingPolicy(file.get()));
    if (!probe.Acquire(file.get(), path)) return true;
    probe.Release(file.get());
    return false;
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

ELockingPolicy File_Mac_Posix::LockingPolicyFor(uint32_t fileSystemType) const {
    return LockingPolicyOfFileSystem(fileSystemType);
}

void File_Mac_Posix::DoClose() {
    UnLockFile_(mDescriptor);
    try {
        SendMessageToAll(kClosingMessage, nullptr);
    } catch (...) {
        CloseDescriptor();  // Without its lock the file must not stay open.
        throw;
    }
    CloseDescriptor();
}

void File_Mac_Posix::DoCreate() {
    mIsDirty = true;
    if (!TryOpen(O_RDWR | O_CREAT | O_EXCL)) ThrowPosixException("DoCreate");
    if (LockFile_(mDescriptor)) return;
    DoClose();
    ThrowWithPath(kErrFileLocked);
}

void File_Mac_Posix::DoOpen() {
    if (get_IsReadOnly()) {
        OpenForReading();
    } else if (!TryOpen(O_RDWR)) {
        OpenForReading();
        mFlags |= kWriteAccessRefused;
    } else if (!LockFile_(mDescriptor)) {
        DoClose();
        OpenForReading();
        mFlags |= kReadOnlySwitch;
    }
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

    DoOpen();
    uint16_t const flags = std::exchange(mFlags, 0);
    // Opening without write access has not asked for the lock, yet the folder may still let the file be removed.
    bool const isLockedElsewhere = flags == kWriteAccessRefused ? !LockFile_(mDescriptor) : flags != 0;
    DoClose();
    if (isLockedElsewhere) ThrowWithPath(kErrFileLocked);
    if (::unlink(path.c_str()) != 0) ThrowPosixException("DoThrowOut");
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
    mDescriptor = Descriptor::Open(get_SystemPath(), flags).Release();
    return get_IsOpen();
}

void File_Mac_Posix::OpenForReading() {
    if (!TryOpen(O_RDONLY)) ThrowWithPath(kErrFileNotFound);
}

void File_Mac_Posix::CloseDescriptor() {
    // Whatever `close` reports, the descriptor is gone, and its number may be another thread's by now.
    if (::close(std::exchange(mDescriptor, -1)) != 0 && errno != EINTR) ThrowPosixException("DoClose");
}

ELockingPolicy File_Mac_Posix::ChooseLockingPolicy(int descriptor) const {
    struct statfs volume{};
    if (Uninterrupted([&] { return ::fstatfs(descriptor, &volume); }) != 0) return mLock.get_Policy();
    return LockingPolicyFor(static_cast<uint32_t>(volume.f_type));
}

bool File_Mac_Posix::LockFile_(int descriptor) {
    mLock.put_Policy(ChooseLockingPolicy(descriptor));
    return mLock.Acquire(descriptor, get_SystemPath());
}

bool File_Mac_Posix::UnLockFile_(int descriptor) { return mLock.Release(descriptor); }

void File_Mac_Posix::ThrowPosixException(char const* operation) const {
    int const error = errno;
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
