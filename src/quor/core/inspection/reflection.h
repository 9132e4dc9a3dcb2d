#pragma once

#include <cstdint>

#include "quor/core/handle/Any.h"
#include "quor/core/type/Type.h"

namespace quor {

/// The class of a value. Lazy values are evaluated, weak references resolved, and `__class__` is honoured.
/// A `__class__` that gives no class is ignored, and a tuple that is nested too deeply is of the generic `Tuple`.
Class_Generic class_of(Any const& value);

/// The exact class: that of the lazy value or weak reference itself, and the one an instance was created with.
Class_Generic raw_class_of(Any const& value);

/// The intersection of the classes of the value and its prototypes.
Type type_of(Any const& value);

/// Whether the value is of the class or of one derived from it.
bool kind_of(Any const& value, Class_Generic const& cls);

/// The address of the value's object, unwrapped; 0 for an empty handle.
int64_t object_id(Any const& value);

}  // namespace quor
