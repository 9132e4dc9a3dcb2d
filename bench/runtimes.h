#pragma once

#include <Python.h>
#include <benchmark/benchmark.h>

#include <memory>

#include "quor/core/module/quor_init.h"

namespace bench {

struct python_release {
    void operator()(PyObject* object) const { Py_DECREF(object); }
};

/// Owns one reference to a Python object.
using python_ptr = std::unique_ptr<PyObject, python_release>;

// These two start their runtime before they run the body.

template <void (*Body)(benchmark::State&)>
void in_quor(benchmark::State& state) {
    if (!quor_init()) return state.SkipWithError("the runtime did not start");
    Body(state);
}

template <void (*Body)(benchmark::State&)>
void in_python(benchmark::State& state) {
    if (!Py_IsInitialized()) Py_InitializeEx(0);
    Body(state);
}

}  // namespace bench
