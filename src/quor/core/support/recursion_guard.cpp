#include "quor/core/support/recursion_guard.h"

#include <pthread.h>
#include <sys/auxv.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstddef>
#include <optional>

namespace quor::internal {
namespace {

constexpr size_t kOperationCount = static_cast<size_t>(recursive_operation::presentation) + 1;
constexpr size_t kStackReserve = 256 * 1024;

/// What may be used of a stack without a limit, where an endless recursion would take all memory.
constexpr size_t kMaxUnlimitedStack = 64 * 1024 * 1024;

constinit thread_local std::array<recursion_guard const*, kOperationCount> t_innermost{};

constinit thread_local size_t t_refusal_count = 0;

/// Nested data may be of any depth, so here the stack alone sets the limit.
constexpr bool is_limited_by_stack(recursive_operation operation) noexcept {
    return operation == recursive_operation::comparison || operation == recursive_operation::comparison_hook ||
           operation == recursive_operation::deep_copy || operation == recursive_operation::presentation;
}

stack_reserve reserve_of(uintptr_t begin, size_t size) noexcept {
    return {begin, std::min(kStackReserve, size / 4), size};
}

/// Nothing unless `frame` lies on the stack that the process began with. For that one, `pthread_getattr_np` would parse
/// the process's whole memory map. Its top is where the kernel has put the program's name.
std::optional<stack_reserve> initial_stack_reserve(uintptr_t frame) noexcept {
    uintptr_t const top = getauxval(AT_EXECFN);
    rlimit limit;
    if (gettid() != getpid() || frame > top || getrlimit(RLIMIT_STACK, &limit) != 0) return std::nullopt;
    rlim_t const size = limit.rlim_cur == RLIM_INFINITY ? kMaxUnlimitedStack : limit.rlim_cur;
    if (size >= top || top - frame > size) return std::nullopt;
    return reserve_of(top - size, size);
}

stack_reserve measure_stack_reserve(uintptr_t frame) noexcept {
    if (auto const initial = initial_stack_reserve(frame)) return *initial;

    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return {0, 0};
    void* begin = nullptr;
    size_t size = 0;
    pthread_attr_getstack(&attributes, &begin, &size);
    pthread_attr_destroy(&attributes);
    return reserve_of(reinterpret_cast<uintptr_t>(begin), size);
}

}  // namespace

constinit thread_local stack_reserve t_reserve;

bool refuse_in_reserve(uintptr_t frame) noexcept {
    if (t_reserve.size == SIZE_MAX) t_reserve = measure_stack_reserve(frame);
    if (!t_reserve.contains(frame)) return false;
    ++t_refusal_count;
    return true;
}

bool stack_is_too_short_for(size_t size) noexcept {
    if (stack_is_nearly_exhausted()) return true;
    auto const frame = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
    if (frame - t_reserve.begin >= std::min(size, t_reserve.stack_size / 2)) return false;
    ++t_refusal_count;
    return true;
}

size_t stack_refusal_count() noexcept { return t_refusal_count; }

void add_stack_refusal() noexcept { ++t_refusal_count; }

recursion_guard::recursion_guard(recursive_operation operation, void const* subject, void const* other) noexcept
    : innermost_(t_innermost[static_cast<size_t>(operation)]),
      outer_(innermost_),
      subject_(subject),
      other_(other),
      depth_(outer_ ? outer_->depth_ + 1 : 1),
      refused_((depth_ > kMaxDepth && !is_limited_by_stack(operation)) || stack_is_nearly_exhausted()) {
    if (subject) {
        // A longer cycle ends with the stack.
        int const last = depth_ - kMaxDepth;
        for (auto const* level = outer_; level && level->depth_ >= last && !refused_; level = level->outer_)
            refused_ = level->subject_ == subject && level->other_ == other;
    }
    innermost_ = this;
}

recursion_guard::~recursion_guard() { innermost_ = outer_; }

}  // namespace quor::internal
