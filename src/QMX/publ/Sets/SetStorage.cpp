/*
 * Copies and fills blocks of memory, using the multithreaded routines for large blocks if there is
 * a thread pool.
 */
#include "QMX/publ/Sets/SetStorage.h"

#include <cstring>

#include "QMX/publ/Threads/ThreadPool.h"

namespace qmx::details {
namespace {

constexpr size_t kParallelBytes = 10'000'000;

}  // namespace

void CopyBytes(void* target, void const* source, size_t n) {
    if (gpThreadPool && n >= kParallelBytes) return memcpy_mt(target, source, n);
    // The standard function must not get a null pointer even for zero bytes.
    if (n != 0) std::memcpy(target, source, n);
}

void FillBytes(void* target, int value, size_t n) {
    if (gpThreadPool && n > kParallelBytes) return memset_mt(target, value, n);
    if (n != 0) std::memset(target, value, n);
}

}  // namespace qmx::details
