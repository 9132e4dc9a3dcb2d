#pragma once

#include "quor/core/handle/Any.h"

// What the C interface holds for the calling thread, and releases when that ends.

namespace quor::capi {

/// Borrowed; null when the slot is empty.
internal::object_value* last_error() noexcept;

/// Puts an Error, or nothing, into the slot and returns what it held.
Any exchange_last_error(Any error) noexcept;

/// Keeps the owners of the texts that a binding has lent, in place of those of the previous binding.
void keep_bound_texts(Any owners) noexcept;

/// Keeps a lazy value's result, into which a pointer is being lent, in place of the oldest one kept.
void keep_lazy_result(Any result) noexcept;

}  // namespace quor::capi
