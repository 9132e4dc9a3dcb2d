#pragma once

#include "quor/builtins/protocols/collections/I_Iterable.h"

// How sequences, maps and sets are measured.

namespace quor::internal {

/// The size of a built-in collection or a box; for any other value its `__len__`.
Result<Integer> collection_length(Any const& collection);
/// Likewise, with `__isEmpty__`. A box that cannot tell is empty.
Result<Boolean> collection_is_empty(Any const& collection);

/// The inherited `__isEmpty__`: whether the length is less than 1. It is lazy if the length is.
Result<Boolean> is_empty_by_length(Any const& collection);

template <class Collection>
Result<Boolean> default_is_empty(Collection const& self) {
    return is_empty_by_length(self);
}

}  // namespace quor::internal
