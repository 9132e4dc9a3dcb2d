#pragma once

#include <cstddef>

namespace quor::internal {

/// How often this thread has found its stack nearly exhausted. It tells of a refusal whose Error was dropped on the
/// way.
size_t stack_refusal_count() noexcept;

}  // namespace quor::internal
