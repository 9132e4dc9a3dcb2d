#pragma once

#include "quor/core/handle/Any.h"

// What the C interface holds for the calling thread, and releases when that ends.

namespace quor::capi {

/// Borrowed; null when the slot is empty.
internal::object_value* last_error() noexcept;

/// Puts an Error, or nothing, into the slot and returns what it held.
Any exchange_last_error(Any error) noexcept;

/// Leaves the slot as it was before a scope in which the host's code runs.
class last_error_guard {
public:
    last_error_guard() noexcept : kept_(Any::share(last_error())) {}
    last_error_guard(last_error_guard const&) = delete;
    ~last_error_guard() { exchange_last_error(kept_); }

private:
    Any const kept_;
};

/// Keeps the owners of the texts that a binding has lent, in place of those of the previous binding.
void keep_bound_texts(Any owners) noexcept;

/// Keeps a lazy value's result or an instance's text, into which a pointer is being lent, in place of the oldest kept.
void keep_lazy_result(Any result) noexcept;

}  // namespace quor::capi
