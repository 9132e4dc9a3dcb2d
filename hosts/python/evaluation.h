#pragma once

#include <vector>

#include "hosts/python/interpreter.h"
#include "quor/core/signature/Signature.h"

namespace kestrimor::python {

/// The file that a traceback names for the code that carries out evaluations.
inline constexpr char kEvaluatorFile[] = "<evaluator>";

/// Prepares the interpreter for evaluations. The caller holds its lock.
void load_evaluator();

/// A function as the runtime sees it.
struct Description {
    /// Empty for a lambda.
    String name;
    /// The positional parameters with their defaults. Undefined stands in for a default that would not come back from
    /// the runtime as it went.
    Signature signature;
    std::vector<Any> defaults;
    /// False if the first parameter is `self`.
    bool is_independent;
};

/// The caller holds the lock.
Description describe(PyObject* function);

/// The values as a tuple of arguments for the function, with its own defaults in place of their stand-ins.
/// The caller holds the lock.
Object to_arguments(PyObject* function, internal::argument_span values);

/// Defines the class through which the runtime evaluates Python. The caller does not hold the lock.
void define_python_language();

}  // namespace kestrimor::python
