#pragma once

#include "hosts/python/interpreter.h"

// The parts of CPython 3.11 that the host needs and another version may lack or change.

namespace kestrimor::python::internals {

/// The thread that has the interpreter's lock, or null. Unlike `PyThreadState_Get`, this may be called without the
/// lock. Python 3.13 makes it public as `PyThreadState_GetUnchecked`.
inline PyThreadState* running_thread() noexcept { return _PyThreadState_UncheckedGet(); }

/// The hash of an object whose class defines no `__hash__`. Python 3.13 makes it public as `Py_HashPointer`.
inline Py_hash_t hash_of_address(void const* address) noexcept { return _Py_HashPointer(address); }

/// Whether the object is a bound method that Python makes of a C function, such as `(1).__add__`.
inline bool is_method_wrapper(PyObject* object) noexcept { return Py_IS_TYPE(object, &_PyMethodWrapper_Type); }

/// Whether the type computes this attribute of its objects, as `type` does `__name__` and `__class__`.
inline bool is_computed(PyTypeObject* type, PyObject* name) noexcept {
    PyObject* const found = _PyType_Lookup(type, name);
    return found && Py_TYPE(found)->tp_descr_set;
}

/// Python calls `on_end` with the address of a watched code object before it frees the object, and also when
/// `watch_code` is called for that object again. Python 3.12 renames the functions behind these to `PyUnstable_...`.
void create_code_watcher(void (*on_end)(void* code));
void watch_code(PyObject* code);

}  // namespace kestrimor::python::internals
