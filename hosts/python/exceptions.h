#pragma once

#include "hosts/python/interpreter.h"
#include "quor/core/error/Error.h"

// Converts between Python's exceptions and the runtime's Errors. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// Creates the built-in exception `QuorError` and its subclasses, such as one that is also an `IndexError`.
void create_exception_classes();

/// Sets the Python exception for the C++ exception being handled.
void raise_current() noexcept;

/// Clears the Python exception that is set, and returns it as an Error. Raised in Python, that becomes the same
/// exception again.
Error take_error();

/// The Ctrl-C or exit that has ended a Python function which the runtime called on this thread, or null. The script
/// that called the runtime must get it even if the runtime drops the Error.
inline constinit thread_local PyObject* t_interrupt = nullptr;

/// Raises `t_interrupt`, if it is set, in place of any other exception.
bool raise_interrupt() noexcept;

/// Runs `body` for the runtime, on any thread: takes the interpreter's lock, and returns a Python exception as an
/// Error. While `t_interrupt` is set, it returns that at once, so that the runtime soon gets back to the script.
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
