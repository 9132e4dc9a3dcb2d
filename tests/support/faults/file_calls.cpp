// The program's file calls: the C library's behind `fault::strikes`. SQLite uses the names that end in 64.

#undef _FORTIFY_SOURCE  // It would define some of them inline.

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <cstdarg>

#include "tests/support/faults/fault.h"

namespace {

/// The C library's function for the stand-in `Own`.
template <auto Own>
auto original(char const* name) {
    static auto const function = reinterpret_cast<decltype(Own)>(dlsym(RTLD_NEXT, name));
    return function;
}

bool is_refused() {
    if (!faults::fault::strikes(faults::resource::files)) return false;
    errno = EIO;
    return true;
}

}  // namespace

#define UNLESS_REFUSED(name, ...) (is_refused() ? -1 : original<&::name>(#name)(__VA_ARGS__))

int open(char const* path, int flags, ...) {
    va_list rest;
    va_start(rest, flags);
    mode_t const mode = flags & O_CREAT ? va_arg(rest, mode_t) : 0;
    va_end(rest);
    return UNLESS_REFUSED(open, path, flags, mode);
}
[[gnu::alias("open")]] int open64(char const* path, int flags, ...);

int close(int file) {
    // The descriptor is gone whatever the system reports.
    int const result = original<&::close>("close")(file);
    return is_refused() ? -1 : result;
}

ssize_t pread(int file, void* to, size_t size, off_t at) { return UNLESS_REFUSED(pread, file, to, size, at); }
ssize_t pread64(int file, void* to, size_t size, off64_t at) { return pread(file, to, size, at); }
ssize_t pwrite(int file, void const* from, size_t size, off_t at) {
    // Leaves the last byte for another call, as the system may.
    return UNLESS_REFUSED(pwrite, file, from, size - (size > 1), at);
}
ssize_t pwrite64(int file, void const* from, size_t size, off64_t at) {
    return UNLESS_REFUSED(pwrite, file, from, size, at);
}
int ftruncate(int file, off_t length) noexcept { return UNLESS_REFUSED(ftruncate, file, length); }
int ftruncate64(int file, off64_t length) noexcept { return ftruncate(file, length); }
off_t lseek(int file, off_t offset, int whence) noexcept { return UNLESS_REFUSED(lseek, file, offset, whence); }

int fsync(int file) { return UNLESS_REFUSED(fsync, file); }
int fdatasync(int file) { return UNLESS_REFUSED(fdatasync, file); }
int flock(int file, int operation) noexcept { return UNLESS_REFUSED(flock, file, operation); }
int unlink(char const* path) noexcept { return UNLESS_REFUSED(unlink, path); }

int stat(char const* path, struct stat* status) noexcept { return UNLESS_REFUSED(stat, path, status); }
int fstat(int file, struct stat* status) noexcept { return UNLESS_REFUSED(fstat, file, status); }
int fstat64(int file, struct stat64* status) noexcept { return UNLESS_REFUSED(fstat64, file, status); }
int fstatfs(int file, struct statfs* volume) noexcept { return UNLESS_REFUSED(fstatfs, file, volume); }
