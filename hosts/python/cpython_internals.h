#pragma once

#include "hosts/python/interpreter.h"

// The parts of CPython that the host needs and another version may lack or change.

namespace kestrimor::python::internals {

/// The thread that has the interpreter's lock, or null. Unlike `PyThreadState_Get`, this may be called without the
/// lock.
PyThreadState* running_thread() noexcept;

/// Whether the type computes this attribute of its objects, as `type` does `__name__` and `__class__`.
inline bool is_computed(PyTypeObject* type, PyObject* name) noexcept {
    PyObject* const found = _PyType_Lookup(type, name);
    return found && Py_TYPE(found)->tp_descr_set;
}

/// Python calls `on_end` with the address of a watched code object before it frees the object, and also when
/// `watch_code` is called for that object again.
void create_code_watcher(void (*on_end)(void* code));
void watch_code(PyObject* code);

}  // namespace kestrimor::python::internals
