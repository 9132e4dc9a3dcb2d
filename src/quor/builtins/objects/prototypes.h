#pragma once

#include "quor/core/handle/Any.h"

// An object's prototype is a second object to which casts and member lookups fall back. The plain forms see through
// lazy values and weak references and let a class take over with `__prototype__` and `__setPrototype__`.

namespace quor {

/// Empty when there is none.
Any prototype_of(Any const& object);
Any raw_prototype_of(Any const& object) noexcept;

/// None clears the prototype, and the object itself is ignored. It works on a frozen object too, and tells nobody.
void set_prototype_of(Any const& object, Any const& prototype);
void raw_set_prototype_of(Any const& object, Any const& prototype);

}  // namespace quor
