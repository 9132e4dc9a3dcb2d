#pragma once

#include "hosts/python/interpreter.h"

// Converts dates, times, spans of time and decimals, for which the runtime and Python's standard library each have a
// type. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// The value of Python's own that equals the runtime's, such as a `datetime.date`, or the number of an enumeration's
/// constant. Null if there is none, as for a date beyond Python's calendar.
Object plain_value_of(Any const& value);

/// The nanoseconds of a time or a span that its plain value lacks, as Python counts only microseconds. Needs no lock.
int64_t nanoseconds_beyond(Any const& value);

/// The runtime's value for one of Python's dates, times, spans or decimals; an empty handle for any other object.
Any to_runtime_counterpart(PyObject* object);

}  // namespace kestrimor::python
