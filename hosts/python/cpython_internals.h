#pragma once

#include "hosts/python/interpreter.h"

// What the host needs of CPython 3.11 that no version promises to keep. Try each anew with another version.

namespace kestrimor::python::internals {

/// The thread that has the interpreter's lock, or null. Unlike `PyThreadState_Get`, it may be asked without the lock.
/// From Python 3.13 on, `PyThreadState_GetUnchecked` promises this.
inline PyThreadState* running_thread() noexcept { return _PyThreadState_UncheckedGet(); }

/// The hash that Python gives an object without a `__hash__` of its own. From 3.13 on, `Py_HashPointer` promises this.
inline Py_hash_t hash_of_address(void const* address) noexcept { return _Py_HashPointer(address); }

/// Whether the object is a bound method that Python makes of a C function, such as `(1).__add__`.
inline bool is_method_wrapper(PyObject* object) noexcept { return Py_IS_TYPE(object, &_PyMethodWrapper_Type); }

/// Has Python call `on_end` with the address of each code object that `watch_code` was given, before that is freed, and
/// also when `watch_code` gets it again. From Python 3.12 on, the functions behind these are called `PyUnstable_...`.
void create_code_watcher(void (*on_end)(void* code));
void watch_code(PyObject* code);

}  // namespace kestrimor::python::internals
