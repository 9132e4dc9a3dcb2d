#pragma once

#include <sys/stat.h>

namespace qmx::posix {

/// Gives an open file, which is to replace another, the other's owner, group and permissions. Only the superuser can
/// give it any owner and group. Where it has to keep its own group, that may do no more than everybody. False if its
/// permissions cannot be set.
[[nodiscard]] bool TakeRights(int descriptor, struct stat const& replaced);

}  // namespace qmx::posix
