#include "hosts/python/interpreter.h"

#include <pthread.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "hosts/python/cpython_internals.h"
#include "hosts/python/exceptions.h"
#include "hosts/python/held.h"
#include "hosts/script/members.h"
#include "quor/core/support/recursion_guard.h"

// The interpreter keeps memory to the end, and holds pointers in arenas that the leak checker does not search.
// Weak, as a host may have its own.
extern "C" [[gnu::weak]] char const* __lsan_default_suppressions() { return "leak:libpython\n"; }

namespace kestrimor::python {
namespace {

constinit std::atomic<bool> g_running{false};
constinit std::atomic<bool> g_ended{false};
constinit std::atomic<int> g_entries{0};
constinit thread_local int t_entries = 0;

/// The interpreter's last exit handler: refuses further calls of foreign threads and waits for those under way.
/// Nobody waits for Python's own threads: one may be a daemon, and another may be ending the process.
/// Ctrl-C ends the wait.
PyObject* close_entrance(PyObject*, PyObject*) {
    g_running = false;
    try {
        tie_to_modules();
    } catch (Raised) {
        return nullptr;
    }
    while (g_entries > 0) {
        unlocked([] { std::this_thread::sleep_for(std::chrono::milliseconds(1)); });
        if (PyErr_CheckSignals() < 0) return nullptr;
    }
    Py_RETURN_NONE;
}

constinit PyMethodDef g_close_entrance{"close_entrance", close_entrance, METH_NOARGS, nullptr};

bool register_exit_handler() noexcept {
    Object const module(PyImport_ImportModule("atexit"));
    return module &&
           Object(PyObject_CallMethod(module.get(), "register", "N", PyCFunction_New(&g_close_entrance, nullptr)));
}

/// Also exits, as the program does after `--version`.
void check(PyStatus const& status) {
    if (PyStatus_IsExit(status)) std::exit(status.exitcode);
    if (PyStatus_Exception(status))
        throw Error("Python cannot start: {}"_string.arg(status.err_msg ? status.err_msg : ""));
}

void configure(PyConfig& config, int count, char** arguments) {
    // The standard library must be that of the linked interpreter, whichever Python is first on the path.
    check(PyConfig_SetBytesString(&config, &config.home, PYTHON_PREFIX));
    if (count > 0) {
        // A virtual environment is known by the folder of the link that started the program, and leads back to this
        // one.
        check(PyConfig_SetBytesString(&config, &config.program_name, arguments[0]));
        check(PyConfig_SetBytesString(&config, &config.base_executable,
                                      std::filesystem::read_symlink("/proc/self/exe").c_str()));
        check(PyConfig_SetBytesArgv(&config, count, arguments));
    } else {
        check(PyConfig_SetBytesString(&config, &config.program_name, PYTHON_PROGRAM));
    }
    check(Py_InitializeFromConfig(&config));
}

}  // namespace

void raise(PyObject* type, std::string const& message) {
    PyErr_SetString(type, message.c_str());
    throw Raised();
}

void require_stack() {
    if (internal::stack_is_nearly_exhausted())
        raise(PyExc_RecursionError, "the stack is too short for values nested so deeply");
}

Object owned(PyObject* new_reference) {
    if (!new_reference) throw Raised();
    return Object(new_reference);
}

void start_interpreter(int count, char** arguments) {
    if (Py_IsInitialized()) throw Error("Python has been started already.");

    PyPreConfig preconfig;
    (count > 0 ? PyPreConfig_InitPythonConfig : PyPreConfig_InitIsolatedConfig)(&preconfig);
    if (count == 0) preconfig.utf8_mode = 1;
    check(Py_PreInitializeFromBytesArgs(&preconfig, count, arguments));

    PyConfig config;
    (count > 0 ? PyConfig_InitPythonConfig : PyConfig_InitIsolatedConfig)(&config);
    std::unique_ptr<PyConfig, void (*)(PyConfig*)> const cleared(&config, PyConfig_Clear);
    configure(config, count, arguments);

    // A forked process lacks the other threads, so it must not wait for their calls when it ends.
    pthread_atfork(nullptr, nullptr, [] { g_entries = t_entries; });
    g_running = register_exit_handler();
    PyEval_SaveThread();
    if (!g_running) throw Error("Python cannot start: no exit handler.");
}

bool is_running() noexcept { return g_running; }

void end_calls() noexcept { g_ended = true; }
bool has_ended() noexcept { return g_ended; }

Entry::Entry() noexcept
    : known_thread_(PyGILState_GetThisThreadState()),
      had_lock_(known_thread_ && known_thread_ == internals::running_thread()) {
    if (known_thread_) {
        admitted_ = !g_ended;
        if (admitted_ && !had_lock_) PyEval_RestoreThread(known_thread_);
        return;
    }
    ++t_entries;
    ++g_entries;
    admitted_ = g_running;
    if (admitted_) state_ = PyGILState_Ensure();
}

Entry::~Entry() {
    if (known_thread_) {
        if (admitted_ && !had_lock_) PyEval_SaveThread();
        return;
    }
    if (admitted_) PyGILState_Release(state_);
    --g_entries;
    --t_entries;
}

void pause_for_signals() {
    std::this_thread::sleep_for(std::chrono::nanoseconds(100));
    if (!is_running()) return;
    script::checked(in_python([]() -> Any {
        check(PyErr_CheckSignals());
        return {};
    }));
}

}  // namespace kestrimor::python
