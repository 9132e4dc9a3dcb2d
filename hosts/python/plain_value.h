#pragma once

#include "hosts/python/interpreter.h"

// Values that the runtime and Python's standard library each have a type for: dates and times, spans of time, decimals.
// The caller holds the interpreter's lock.

namespace kestrimor::python {

/// What Python has in the place of the runtime's value, which may keep its proxy: a date, or the number of an
/// enumeration's constant. Null for anything else, and for a date beyond Python's calendar.
Object plain_value_of(Any const& value);

/// The nanoseconds by which a time, or a span, is past that plain value.
int64_t nanoseconds_beyond(Any const& value);

/// The runtime's value for one of Python's dates, times, spans or decimals; an empty handle for any other object.
Any to_runtime_counterpart(PyObject* object);

}  // namespace kestrimor::python
