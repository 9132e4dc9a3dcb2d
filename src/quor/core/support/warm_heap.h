#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>

namespace quor::internal {

/// Prepares for many small allocations. The kernel maps their pages in a few calls, which costs about half as much as a
/// page fault for each. Only a hint: it never fails, and what is not used while it lives stays free heap.
class warm_heap {
public:
    explicit warm_heap(size_t size) noexcept;

private:
    struct block_release {
        void operator()(void* block) const noexcept { std::free(block); }
    };
    using block_ptr = std::unique_ptr<void, block_release>;

    block_ptr last_block_;  // Lies above the others, so that the allocator does not hand them back to the kernel.
};

}  // namespace quor::internal
