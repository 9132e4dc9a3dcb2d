#pragma once

#include "hosts/python/interpreter.h"

namespace kestrimor::python {

/// Prepares the interpreter for evaluations. The caller holds its lock.
void load_evaluator();

/// The positional parameters of a function as the runtime writes a signature. The caller holds the lock.
Object signature_text(PyObject* function);

/// Defines the class through which the runtime evaluates Python. The caller does not hold the lock.
void define_python_language();

}  // namespace kestrimor::python
