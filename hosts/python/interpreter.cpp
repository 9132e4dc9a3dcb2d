#include "hosts/python/interpreter.h"

#include <atomic>

// The interpreter keeps memory to the end, and holds pointers in arenas that the leak checker does not search.
extern "C" char const* __lsan_default_suppressions() { return "leak:libpython\n"; }

namespace kestrimor::python {
namespace {

constinit std::atomic<bool> g_running{false};
constinit std::atomic<int> g_entries{0};

/// The interpreter's last exit handler: refuses further calls and waits for those under way.
PyObject* close_entrance(PyObject*, PyObject*) {
    g_running = false;
    unlocked([] {
        while (int const entries = g_entries) g_entries.wait(entries);
    });
    Py_RETURN_NONE;
}

constinit PyMethodDef g_close_entrance{"close_entrance", close_entrance, METH_NOARGS, nullptr};

bool register_exit_handler() noexcept {
    Object const module(PyImport_ImportModule("atexit"));
    return module &&
           Object(PyObject_CallMethod(module.get(), "register", "N", PyCFunction_New(&g_close_entrance, nullptr)));
}

}  // namespace

void raise(PyObject* type, std::string const& message) {
    PyErr_SetString(type, message.c_str());
    throw Raised();
}

Object owned(PyObject* new_reference) {
    if (!new_reference) throw Raised();
    return Object(new_reference);
}

void start_interpreter() {
    if (Py_IsInitialized()) fail("Python has been started already.");

    // Signals and the locale stay the host's.
    PyPreConfig preconfig;
    PyPreConfig_InitIsolatedConfig(&preconfig);
    preconfig.utf8_mode = 1;
    PyStatus status = Py_PreInitialize(&preconfig);

    // The standard library must be that of the linked interpreter, whichever Python is first on the path.
    PyConfig config;
    PyConfig_InitIsolatedConfig(&config);
    if (!PyStatus_Exception(status)) status = PyConfig_SetBytesString(&config, &config.program_name, PYTHON_PROGRAM);
    if (!PyStatus_Exception(status)) status = Py_InitializeFromConfig(&config);
    PyConfig_Clear(&config);
    if (PyStatus_Exception(status)) fail(std::string("Python cannot start: ") + (status.err_msg ? status.err_msg : ""));

    g_running = register_exit_handler();
    PyEval_SaveThread();
    if (!g_running) fail("Python cannot start: no exit handler.");
}

bool is_running() noexcept { return g_running; }

Entry::Entry() noexcept {
    ++g_entries;
    admitted_ = g_running;
    if (admitted_) state_ = PyGILState_Ensure();
}

Entry::~Entry() {
    if (admitted_) PyGILState_Release(state_);
    if (--g_entries == 0) g_entries.notify_all();
}

}  // namespace kestrimor::python
