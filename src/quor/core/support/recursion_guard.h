#pragma once

#include <cstddef>
#include <cstdint>

namespace quor::internal {

/// The operations that follow nested values. Each counts its own depth.
enum class recursive_operation : uint8_t {
    classification,
    coercion,
    comparison,
    comparison_hook,
    conformance,
    construction,
    conversion,
    deep_copy,
    definition,
    display,
    emission,
    hashing,
    parsing,
    reflection,
    rendering,
    presentation,
};

/// Marks one level of a recursive operation on this thread, and tells when the operation must not go on:
///
///     recursion_guard const guard(recursive_operation::display, list.get());
///     if (guard.refused()) return out.append("...");
class [[nodiscard]] recursion_guard {
public:
    /// Comparing, copying and the getters of `__class__` go deeper: as deep as the stack allows.
    static constexpr int kMaxDepth = 256;

    /// `subject` and `other` identify what this level works on. Without a subject only the depth counts.
    explicit recursion_guard(recursive_operation operation, void const* subject = nullptr,
                             void const* other = nullptr) noexcept;
    recursion_guard(recursion_guard const&) = delete;
    ~recursion_guard();

    /// An enclosing level works on the same subjects, or the nesting is too deep, or the stack is nearly used up.
    bool refused() const noexcept { return refused_; }

private:
    recursion_guard const*& innermost_;
    recursion_guard const* const outer_;
    void const* const subject_;
    void const* const other_;
    int const depth_;
    bool refused_;
};

/// The lowest stretch of a thread's stack. Code that runs on another stack (a fiber) is never inside it.
struct stack_reserve {
    bool contains(uintptr_t frame) const noexcept { return frame - begin < size; }

    uintptr_t begin = 0;
    size_t size = SIZE_MAX;  // Not measured yet.
    size_t stack_size = 0;
};

extern constinit thread_local stack_reserve t_reserve;

/// Measures the reserve on the thread's first call. If the frame does lie in it, counts a refusal and returns true.
bool refuse_in_reserve(uintptr_t frame) noexcept;

/// True when so little of this thread's stack is left that only reporting a failure is still safe.
inline bool stack_is_nearly_exhausted() noexcept {
    auto const frame = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
    return t_reserve.contains(frame) && refuse_in_reserve(frame);
}

/// True when less than `size` bytes of the stack are left. On a small stack, half of it is enough.
bool stack_is_too_short_for(size_t size) noexcept;

/// How often the two functions above have returned true on this thread. Shows a refusal whose Error somebody dropped.
size_t stack_refusal_count() noexcept;

/// Counts a refusal by an interpreter that has its own limit.
void add_stack_refusal() noexcept;

}  // namespace quor::internal
