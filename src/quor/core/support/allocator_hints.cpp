#include "quor/core/support/allocator_hints.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>
#include <vector>

namespace quor::internal {
namespace {

/// Small enough to come from the heap, and not from a mapping of its own.
constexpr size_t kBlockSize = 120 * 1024;

/// The contents stay as they are, and a kernel that does not know the advice does nothing.
void map_pages(char* block) noexcept {
    auto const offset = reinterpret_cast<uintptr_t>(block) % static_cast<uintptr_t>(getpagesize());
    madvise(block - offset, offset + kBlockSize, MADV_POPULATE_WRITE);
}

}  // namespace

warm_heap::warm_heap(size_t size) {
    std::vector<std::unique_ptr<char[]>> blocks(size / kBlockSize);
    for (auto& block : blocks) {
        block = std::make_unique_for_overwrite<char[]>(kBlockSize);
        map_pages(block.get());
    }
    last_block_ = std::make_unique_for_overwrite<char[]>(kBlockSize);
}

void merge_freed_blocks() noexcept {
    // glibc merges before it serves a request that is too large for its caches.
    constexpr size_t kLargeRequest = 2048;
    void* const volatile block = std::malloc(kLargeRequest);
    std::free(block);
}

}  // namespace quor::internal
