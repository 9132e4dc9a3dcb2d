#pragma once

#include <atomic>
#include <initializer_list>
#include <span>

#include "quor/core/handle/Any.h"

namespace quor {
namespace internal {

/// Called before `print` writes, unless it is null. A host may flush here what its scripts have written by other means.
extern std::atomic<void (*)()> g_before_print;

void print_impl(std::span<Any const> values);
void print_error_impl(std::span<Any const> values);

}  // namespace internal

/// Writes the plain texts of the values, with nothing between them, as one line of standard output, and flushes it.
/// The line ends at its first zero byte. A failed write is not reported.
template <class... Args>
void print(Args const&... values) {
    internal::print_impl(std::initializer_list<Any>{Any(values)...});
}

/// The same for standard error.
template <class... Args>
void print_error(Args const&... values) {
    internal::print_error_impl(std::initializer_list<Any>{Any(values)...});
}

}  // namespace quor
