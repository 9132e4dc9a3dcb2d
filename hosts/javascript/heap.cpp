#include "hosts/javascript/heap.h"

#include <cstdlib>
#include <new>
#include <utility>

#include "hosts/javascript/proxy.h"

namespace kestrimor::javascript {
namespace {

/// The first freed block with a value. Each has the next one as its partner.
constinit Companion* g_dropped = nullptr;

void* with_companion(void* memory) noexcept { return memory ? static_cast<Companion*>(memory) + 1 : nullptr; }

constexpr size_t kLargeBlock = 64 << 10;

}  // namespace

constinit size_t g_large_blocks = 0;

void* allocate(void*, size_t size) {
    if (size >= kLargeBlock) g_large_blocks += size;
    void* const memory = size > 0 ? std::malloc(sizeof(Companion) + size) : nullptr;
    return with_companion(memory ? new (memory) Companion : nullptr);
}

void* reallocate(void*, void* address, size_t size) {
    if (!address) return allocate(nullptr, size);
    if (size == 0) return release(nullptr, address), nullptr;
    // The value need not be moved: only objects and strings have one, and their blocks never change their size.
    return with_companion(std::realloc(static_cast<void*>(&companion_of(address)), sizeof(Companion) + size));
}

void release(void*, void* address) {
    if (!address) return;
    Companion& companion = companion_of(address);
    if (!companion.value) return std::free(&companion);
    forget_proxy(address);
    companion.partner = std::exchange(g_dropped, &companion);
}

DroppedValues::DroppedValues() noexcept : first_(std::exchange(g_dropped, nullptr)) {}

DroppedValues::~DroppedValues() {
    while (Companion* const dropped = first_) {
        first_ = static_cast<Companion*>(dropped->partner);
        dropped->~Companion();
        std::free(dropped);
    }
}

}  // namespace kestrimor::javascript
