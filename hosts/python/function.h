#pragma once

#include "hosts/python/interpreter.h"

// Python functions as callables of the runtime. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// Prepares for the first callable.
void create_callable_table();

/// Functions that are equal in Python, as a method is each time it is taken from its object, give the same callable for
/// as long as the runtime keeps it. So `disconnect(f)` finds what `connect(f)` added.
Any to_callable(PyObject* function);

}  // namespace kestrimor::python
