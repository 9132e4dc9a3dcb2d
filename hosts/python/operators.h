#pragma once

#include <span>

#include "hosts/python/interpreter.h"

namespace kestrimor::python {

/// The functions behind Python's operators for a type of proxies.
std::span<PyType_Slot const> operator_slots();

/// Writes a lazy value as its result is written.
PyObject* format(PyObject* self, PyObject* pattern);

}  // namespace kestrimor::python
