#pragma once

#include "hosts/python/interpreter.h"

// A proxy is the Python object that stands for a runtime object. The caller holds the interpreter's lock.

namespace kestrimor::python {

void create_proxy_types();

Object new_proxy(Any value);
bool is_proxy(PyObject* object) noexcept;

/// Lives in the proxy.
Any const& value_of(PyObject* proxy) noexcept;

/// Whether the object only stands for another value: a lazy value for its result, a database value for its content.
bool is_stand_in(PyObject* proxy) noexcept;
/// That value as Python sees it.
Object value_behind(PyObject* stand_in);

/// What takes part in an operation: the value that the object stands for, or else the object itself.
Object operand_of(PyObject* object);

}  // namespace kestrimor::python
