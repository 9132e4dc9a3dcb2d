#include "QMX/publ/Files/Disk/FileRights.h"

#include <unistd.h>

#include <tuple>

namespace qmx::posix {

bool TakeRights(int descriptor, struct stat const& replaced) {
    constexpr int kFromAllToGroup = 3;
    mode_t mode = replaced.st_mode & ALLPERMS;
    if (::fchown(descriptor, -1, replaced.st_gid) != 0) mode &= ~S_IRWXG | (mode & S_IRWXO) << kFromAllToGroup;
    bool const isSet = ::fchmod(descriptor, mode) == 0;
    // Last, because the new owner may be the only one who can set the permissions.
    std::ignore = ::fchown(descriptor, replaced.st_uid, -1);
    return isSet;
}

}  // namespace qmx::posix
