#pragma once

#include "hosts/python/interpreter.h"

namespace kestrimor::python {

/// Prepares the interpreter for evaluations. The caller holds its lock.
void load_evaluator();

/// A function as the runtime sees it.
struct Description {
    /// Empty for a lambda.
    Ref name;
    /// Its positional parameters, without their defaults.
    Ref signature_text;
    /// Of the last parameters. Undefined stands in for a default that would not come back from the runtime as it went.
    Ref defaults;
    /// FALSE if the first parameter is `self`.
    Ref is_independent;
};

/// The caller holds the lock.
Description describe(PyObject* function);

/// The runtime's tuple as arguments for the function, with its own defaults in place of their stand-ins.
/// The caller holds the lock.
Object to_arguments(PyObject* function, Quor_Object* values);

/// Defines the class through which the runtime evaluates Python. The caller does not hold the lock.
void define_python_language();

}  // namespace kestrimor::python
