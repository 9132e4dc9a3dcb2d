#pragma once

#include <optional>
#include <span>

#include "hosts/python/interpreter.h"

namespace kestrimor::python {

/// The runtime's value for one side of an operator; nothing if it has none, so that Python asks the other side.
std::optional<Any> value_for_operator(Object const& side);

/// The functions behind Python's operators and its conversions, such as `str` and `int`, for a type of proxies.
std::span<PyType_Slot const> operator_slots();

/// The number as Python's own, with all its digits, which `+` may round.
PyObject* to_plain_number(PyObject* self, PyObject*);

PyObject* format(PyObject* self, PyObject* pattern);

}  // namespace kestrimor::python
