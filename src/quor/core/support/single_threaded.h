#pragma once

#include <sys/single_threaded.h>

namespace quor::internal {

/// True until the process starts its second thread. Up to then a plain load and store can stand in for an atomic
/// read-modify-write, which costs several times as much; starting a thread publishes them.
inline bool is_single_threaded() noexcept { return __libc_single_threaded; }

}  // namespace quor::internal
