#include "quor/core/support/warm_heap.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

namespace quor::internal {
namespace {

/// Small enough to come from the heap, and not from a mapping of its own.
constexpr size_t kBlockSize = 120 * 1024;
constexpr size_t kMaxBlocks = 32;

/// The contents stay as they are, and a kernel that does not know the advice does nothing.
void map_pages(void* block) noexcept {
    auto const offset = reinterpret_cast<uintptr_t>(block) % static_cast<uintptr_t>(getpagesize());
    madvise(static_cast<char*>(block) - offset, offset + kBlockSize, MADV_POPULATE_WRITE);
}

}  // namespace

warm_heap::warm_heap(size_t size) noexcept {
    std::array<block_ptr, kMaxBlocks> blocks;
    for (block_ptr& block : std::span(blocks).first(std::min(size / kBlockSize, kMaxBlocks))) {
        block.reset(std::malloc(kBlockSize));
        if (block) map_pages(block.get());
    }
    last_block_.reset(std::malloc(kBlockSize));
}

}  // namespace quor::internal
