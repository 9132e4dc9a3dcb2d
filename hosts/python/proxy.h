#pragma once

#include "hosts/python/interpreter.h"

// A proxy is the Python object that stands for a runtime object. The caller holds the interpreter's lock.

namespace kestrimor::python {

void create_proxy_type();

Object new_proxy(Quor_Object* object);
bool is_proxy(PyObject* object) noexcept;

/// Borrowed from the proxy.
Quor_Object* handle_of(PyObject* proxy) noexcept;

}  // namespace kestrimor::python
