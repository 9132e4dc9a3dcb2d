#pragma once

#include <cstddef>
#include <memory>

namespace quor::internal {

/// Prepares for many small allocations. The kernel maps their pages in a few calls, which costs about half as much as a
/// page fault for each. What is not used while it lives stays free heap.
class warm_heap {
public:
    /// Throws `std::bad_alloc` when there is not that much memory.
    explicit warm_heap(size_t size);

private:
    // Lies above the others, so that the allocator does not hand them back to the kernel.
    std::unique_ptr<char[]> last_block_;
};

/// Has the allocator merge the small blocks that were freed lately, while they are still in the processor's cache. Left
/// to itself it does so at some later request, which after a large release then takes longer than the release did.
void merge_freed_blocks() noexcept;

}  // namespace quor::internal
