#pragma once

#include "hosts/python/interpreter.h"

// Python functions as callables of the runtime. A C callback has no data and no signature of its own, so each function
// becomes an instance of a callable class that holds both. The caller holds the interpreter's lock.

namespace kestrimor::python {

void define_function_class();

/// The same callable for as long as the runtime keeps it, so that `disconnect(f)` finds what `connect(f)` added.
Ref to_callable(PyObject* function);

}  // namespace kestrimor::python
