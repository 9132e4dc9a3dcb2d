#pragma once

#include "quor/core/handle/Any.h"

namespace quor {

/// The method that a call of `name` on `object` uses: its own, its class's, or its prototype's, bound to that.
Option<I_Callable_Generic> method_of(Any const& object, meta_method_untyped name);

}  // namespace quor
