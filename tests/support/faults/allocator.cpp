// The program's allocator: the C library's, or the address sanitizer's, behind a counter and `fault::strikes`.

#include <cerrno>
#include <cstdlib>
#include <new>

#include "tests/support/faults/fault.h"

// A sanitizer's own start-up allocates, before instrumented code can run.
#define UNINSTRUMENTED __attribute__((no_sanitize("address", "undefined")))

extern "C" {
void* __libc_malloc(size_t size);
void* __libc_calloc(size_t count, size_t size);
void* __libc_realloc(void* block, size_t size);
void __libc_free(void* block);

// Null without a sanitizer.
[[gnu::weak]] void* __interceptor_malloc(size_t size);
[[gnu::weak]] void* __interceptor_calloc(size_t count, size_t size);
[[gnu::weak]] void* __interceptor_realloc(void* block, size_t size);
[[gnu::weak]] void __interceptor_free(void* block);
}

namespace {

// Constant initialization matters, since `malloc` may run before any dynamic initializer. A block
// freed on another thread lowers that thread's count, so a count can go below zero.
constinit thread_local std::ptrdiff_t t_live_blocks = 0;

// Counts the request even when it lets it through, so it must run exactly once for each
// allocation.
UNINSTRUMENTED bool is_refused() noexcept {
    if (!faults::fault::strikes(faults::resource::memory)) return false;
    errno = ENOMEM;
    return true;
}

// A null result from the real allocator is not a live block.
UNINSTRUMENTED void* counted(void* block) noexcept {
    t_live_blocks += block != nullptr;
    return block;
}

}  // namespace

std::ptrdiff_t faults::live_blocks() noexcept { return t_live_blocks; }

UNINSTRUMENTED void* malloc(size_t size) noexcept {
    return is_refused() ? nullptr : counted((__interceptor_malloc ? __interceptor_malloc : __libc_malloc)(size));
}

UNINSTRUMENTED void* calloc(size_t count, size_t size) noexcept {
    return is_refused() ? nullptr : counted((__interceptor_calloc ? __interceptor_calloc : __libc_calloc)(count, size));
}

UNINSTRUMENTED void* realloc(void* block, size_t size) noexcept {
    // `malloc` counts both the request and the new block, so this must come before `is_refused`,
    // or the request would count twice.
    if (!block) return malloc(size);
    // One block replaces another, so the count stays. When refused, the old block is untouched and
    // still the caller's.
    return is_refused() ? nullptr : (__interceptor_realloc ? __interceptor_realloc : __libc_realloc)(block, size);
}

UNINSTRUMENTED void free(void* block) noexcept {
    // Freeing null is allowed and must not lower the count.
    t_live_blocks -= block != nullptr;
    (__interceptor_free ? __interceptor_free : __libc_free)(block);
}

// The sanitizer's operators would go past `malloc`.

void* operator new(size_t size) {
    // Throws at once on null, without calling a new-handler.
    if (void* const block = malloc(size)) return block;
    throw std::bad_alloc();
}
void* operator new[](size_t size) { return operator new(size); }
void* operator new(size_t size, std::nothrow_t const&) noexcept { return malloc(size); }
void* operator new[](size_t size, std::nothrow_t const&) noexcept { return malloc(size); }

void operator delete(void* block) noexcept { free(block); }
void operator delete[](void* block) noexcept { free(block); }
void operator delete(void* block, size_t) noexcept { free(block); }
void operator delete[](void* block, size_t) noexcept { free(block); }
