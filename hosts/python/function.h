#pragma once

#include "hosts/python/interpreter.h"

// Python functions as callables of the runtime. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// Prepares for the first callable.
void create_callable_table();

/// A function, and also a method each time it is taken from its object, gives the same callable for as long as the
/// runtime keeps it. So `disconnect(f)` finds what `connect(f)` added.
Any to_callable(PyObject* function);

}  // namespace kestrimor::python
