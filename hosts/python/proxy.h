#pragma once

#include "hosts/python/interpreter.h"

// A proxy is the Python object that stands for a runtime object. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// One type for what can be called and one for all else, so that `callable` tells.
void create_proxy_types();

Object new_proxy(Any value);
bool is_proxy(PyObject* object) noexcept;

/// Lives in the proxy.
Any const& value_of(PyObject* proxy) noexcept;

bool is_lazy(PyObject* proxy) noexcept;
/// The result of a lazy value as Python sees it.
Object result_behind(PyObject* lazy);

}  // namespace kestrimor::python
