#pragma once

#include "hosts/python/interpreter.h"
#include "quor/core/error/Error.h"

// Failures on their way between Python and the runtime. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// Makes `QuorError`, and its kinds that Python's `IndexError` and `TypeError` catch too, and gives them to scripts.
void create_exception_classes();

/// Sets the Python exception for the C++ exception being handled.
void raise_current() noexcept;

/// Clears the Python exception that is set, and returns it as an Error that becomes the same exception again when it
/// comes back to Python.
Error take_error();

/// A Ctrl-C or an exit on its way through the runtime to this thread's Python code, or null. It fell into a function
/// that the runtime called, and the runtime may drop the Error.
inline constinit thread_local PyObject* t_interrupt = nullptr;

/// Raises that exception, if there is one, in place of any other.
bool raise_interrupt() noexcept;

/// Runs `body` for the runtime, from any thread: under the interpreter's lock, and with a Python exception as an Error.
/// After such an interrupt that is the Error at once, until the runtime has returned to the script.
Any in_python(auto const& body) {
    Entry const entry;
    if (!entry) return Error("Python is not running.");
    try {
        if (raise_interrupt()) throw Raised();
        return body();
    } catch (Raised) {
        return take_error();
    }
}

}  // namespace kestrimor::python
