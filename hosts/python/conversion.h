#pragma once

#include "hosts/python/interpreter.h"

// Values and failures on their way between Python and the runtime. The caller holds the interpreter's lock.
// They let go of it around each call of a runtime function: one may wait for a class that another thread is defining,
// while that thread's validator waits for the interpreter.

namespace kestrimor::python {

/// Whether a list or a map stays the runtime's own, behind a proxy, or becomes a Python list or dict.
enum class Containers { shared, copied };

Object to_python(Quor_Object* value, Containers containers = Containers::shared);
Object to_dict(Pairs const& pairs);

/// Raises `TypeError` for an object that the runtime has no value for.
Ref to_runtime(PyObject* object);

/// A list of the items of a Python list or tuple.
Ref to_list(PyObject* sequence);

/// Makes `QuorError`, and returns it borrowed.
PyObject* create_exception_class();

/// Sets the Python exception for the C++ exception being handled.
void raise_current() noexcept;

/// Clears the Python exception that is set, and throws it as a `Failure`.
[[noreturn]] void fail_with_exception();

/// Runs `body` for the runtime, from any thread: under the interpreter's lock, and with its exception as a `Failure`.
auto in_python(auto const& body) {
    Entry const entry;
    if (!entry) fail("Python is not running.");
    try {
        return body();
    } catch (Raised) {
        fail_with_exception();
    }
}

}  // namespace kestrimor::python
