#pragma once

#include "quor/core/class/Class.h"

// A name may be bare, or stand behind the dotted name of a module or of a class. A bare name is looked for in module
// `quor`, then in all the others. What is not found, malformed or ambiguous is None.

namespace quor {

/// Also instantiates a generic: "quor.HashMap<String, List<Integer>>".
Option<Class_Generic> find_class(String const& name);

/// A function of a module, a class, or a method of a class.
Option<I_Callable_Generic> find_function(String const& name);

}  // namespace quor
