#pragma once

#include "hosts/python/interpreter.h"

// A proxy is the Python object that stands for a runtime object. The caller holds the interpreter's lock.

namespace kestrimor::python {

void create_proxy_type();

Object new_proxy(Any value);
bool is_proxy(PyObject* object) noexcept;

/// Lives in the proxy.
Any const& value_of(PyObject* proxy) noexcept;

}  // namespace kestrimor::python
