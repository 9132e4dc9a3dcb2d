#pragma once

#include <cstddef>

#include "quor/core/handle/Any.h"

// The interpreter's memory. Whoever uses it holds the interpreter's lock.

namespace kestrimor::javascript {

/// What the runtime has to do with a block of the interpreter's heap. It precedes the block.
struct alignas(std::max_align_t) Companion {
    /// What a proxy or its target stands for, or the same text as a string's; empty for any other block.
    quor::Any value;

    /// A proxy's target. A target's object with the properties that only scripts see, once it has any.
    void* partner = nullptr;
};

/// The address is that of an object or a string.
inline Companion& companion_of(void* address) noexcept { return static_cast<Companion*>(address)[-1]; }

// As the interpreter wants them.
void* allocate(void*, size_t size);
void* reallocate(void*, void* address, size_t size);
void release(void*, void* address);

/// The blocks that the interpreter has freed lately and that had a value. They go, with their values, when this does:
/// after the interpreter's lock.
class DroppedValues {
public:
    DroppedValues() noexcept;
    DroppedValues(DroppedValues const&) = delete;
    ~DroppedValues();

private:
    Companion* first_;
};

}  // namespace kestrimor::javascript
