#pragma once

#include <span>

#include "hosts/python/interpreter.h"

namespace kestrimor::python {

/// The functions behind Python's operators and its conversions, such as `str` and `int`, for a type of proxies.
std::span<PyType_Slot const> operator_slots();

/// The proxy's value as a number of Python's own, with all digits of a decimal. Python's unary `+` would round it.
PyObject* to_plain_number(PyObject* self, PyObject*);

PyObject* format(PyObject* self, PyObject* pattern);

}  // namespace kestrimor::python
