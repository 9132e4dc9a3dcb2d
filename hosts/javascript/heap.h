#pragma once

#include <cstddef>

#include "quor/core/handle/Any.h"

// The interpreter's memory. Whoever uses it holds the interpreter's lock.

namespace kestrimor::javascript {

/// What the runtime keeps in front of each block of the interpreter's heap.
struct alignas(std::max_align_t) Companion {
    /// For a proxy and its target, the object that they stand for. For a string, the same text in the runtime, if that
    /// was needed. Empty for any other block.
    quor::Any value;

    /// For a proxy, its target. For a target, the object with the properties that only scripts see, if there are any.
    void* partner = nullptr;
};

/// The address is that of an object or a string.
inline Companion& companion_of(void* address) noexcept { return static_cast<Companion*>(address)[-1]; }

/// The bytes in large blocks that have been allocated since somebody set it to 0.
extern size_t g_large_blocks;

// As the interpreter wants them.
void* allocate(void*, size_t size);
void* reallocate(void*, void* address, size_t size);
void release(void*, void* address);

/// Takes the blocks with a value that the interpreter has freed, and releases them at the end of its own life. It is
/// made under the interpreter's lock and outlives it, as a value's end may run any code.
class DroppedValues {
public:
    DroppedValues() noexcept;
    DroppedValues(DroppedValues const&) = delete;
    ~DroppedValues();

private:
    Companion* first_;
};

}  // namespace kestrimor::javascript
