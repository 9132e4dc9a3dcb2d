#pragma once

#include "hosts/python/interpreter.h"
#include "hosts/script/language.h"
#include "quor/core/support/small_vector.h"

// Values and failures on their way between Python and the runtime. The caller holds the interpreter's lock.
// They let go of it around each call of a runtime function that may wait: one may need a class that another thread is
// defining, while that thread's validator waits for the interpreter.

namespace kestrimor::python {

using script::Pairs;

/// Whether a list or a map stays the runtime's own, behind a proxy, or becomes a Python list or dict.
enum class Containers { shared, copied };

Object to_python(Any const& value, Containers containers = Containers::shared);

// These two also take a constant of an enumeration, which `to_python` gives a proxy.
Object to_int(internal::object_value_integer_base const& integer);
Object to_str(String const& string);

Object to_dict(Pairs const& pairs);

/// A tuple of the values.
Object to_tuple(std::span<Any const> values, Containers containers = Containers::shared);

/// Raises `TypeError` for an object that the runtime has no value for.
Any to_runtime(PyObject* object);

/// The items of a Python list or tuple.
internal::value_vector to_values(PyObject* sequence);

std::string_view utf8_of(PyObject* text);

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
