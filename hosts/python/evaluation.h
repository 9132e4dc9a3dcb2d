#pragma once

namespace kestrimor::python {

/// Prepares the interpreter for evaluations. The caller holds its lock.
void load_evaluator();

/// Defines the class through which the runtime evaluates Python. The caller does not hold the lock.
void define_python_language();

}  // namespace kestrimor::python
