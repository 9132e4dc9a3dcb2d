#pragma once

#include "hosts/python/interpreter.h"

// What Python's own tools ask of an object, such as `isinstance`, `help`, `inspect` and `pickle`.

namespace kestrimor::python {

/// Completes the types of the proxies. The caller holds the interpreter's lock.
void load_protocol();

}  // namespace kestrimor::python
