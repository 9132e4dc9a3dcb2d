#pragma once

#include <optional>

#include "hosts/python/interpreter.h"
#include "hosts/script/language.h"
#include "quor/core/support/small_vector.h"

// Converts values between Python and the runtime. The caller holds the interpreter's lock.
// These functions release the lock while they call the runtime. The call may wait until another thread has defined a
// class, and that thread may need the lock to run a validator in Python.

namespace kestrimor::python {

using script::Pairs;

/// Whether a list or a map stays the runtime's own, behind a proxy, or becomes a Python list or dict.
enum class Containers { shared, copied };

Object to_python(Any const& value, Containers containers = Containers::shared);

// For a constant of an enumeration, `to_python` makes a proxy, and these two give its plain number or text.
Object to_int(internal::object_value_integer_base const& integer);
Object to_str(String const& string);

Object to_dict(Pairs const& pairs);

/// A tuple of the values.
Object to_tuple(std::span<Any const> values, Containers containers = Containers::shared);

/// Raises `TypeError` for an object that the runtime has no value for.
Any to_runtime(PyObject* object);

/// The same, but gives nothing for such an object.
std::optional<Any> value_if_any(PyObject* object);

/// The items of a Python list or tuple.
internal::value_vector to_values(PyObject* sequence);

std::string_view utf8_of(PyObject* text);

/// Valid as long as the text. Empty if it is none, or has no UTF-8. Clears the exception that is set.
std::string_view valid_utf8_of(PyObject* text) noexcept;

/// Whether a cast of the value may evaluate a lazy one or run a script. Another thread may be computing that lazy
/// value, and wait for the lock.
bool may_wait(Any const& value) noexcept;

/// A function that gives what a cast, or a function like it, makes of the value.
inline auto examiner_of(Any const& value) {
    return [&value, waits = may_wait(value)](auto const& cast) {
        return waits ? unlocked([&] { return cast(value); }) : cast(value);
    };
}

auto examine(Any const& value, auto const& cast) { return examiner_of(value)(cast); }

}  // namespace kestrimor::python
