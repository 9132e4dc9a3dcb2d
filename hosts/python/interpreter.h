#pragma once

#define PY_SSIZE_T_CLEAN
#include <Python.h>

#include <memory>
#include <string>

#include "quor/core/error/Error.h"

namespace kestrimor::python {

using namespace quor;

/// Thrown while a Python exception is set.
struct Raised {};

[[noreturn]] void raise(PyObject* type, std::string const& message);

struct Release {
    void operator()(PyObject* object) const noexcept { Py_DECREF(object); }
};

using Object = std::unique_ptr<PyObject, Release>;

/// Takes over the result of a Python function, and throws `Raised` if that failed.
Object owned(PyObject* new_reference);

inline void check(int status) {
    if (status < 0) throw Raised();
}

/// Raises `RecursionError` if the stack is nearly used up. Python's own limit does not depend on its size.
void require_stack();

/// Keeps an exception that is on its way up from the Python code that a release runs.
class PendingException {
public:
    PendingException() noexcept { PyErr_Fetch(&type_, &value_, &traceback_); }
    PendingException(PendingException const&) = delete;
    ~PendingException() { PyErr_Restore(type_, value_, traceback_); }

private:
    PyObject* type_;
    PyObject* value_;
    PyObject* traceback_;
};

/// Starts the interpreter, and returns without its lock. With arguments it is set up as the program `python3` would be,
/// and otherwise it leaves the environment, the signals and the locale to the host.
void start_interpreter(int count = 0, char** arguments = nullptr);

/// False before the start, and from the moment the interpreter begins to finalize.
bool is_running() noexcept;

/// Refuses every further call from the runtime, also on the thread that finalizes.
void end_calls() noexcept;
bool has_ended() noexcept;

/// Takes the interpreter's lock for a call from the runtime, unless the thread has it. False if the call is refused:
/// Python's own threads may call until `end_calls`, and others only while `is_running`.
class Entry {
public:
    Entry() noexcept;
    Entry(Entry const&) = delete;
    ~Entry();

    explicit operator bool() const noexcept { return admitted_; }

private:
    PyThreadState* const known_thread_;
    bool const had_lock_;
    bool admitted_ = true;
    PyGILState_STATE state_{};
};

/// The yield hook of a program that runs scripts on its main thread: a signal such as Ctrl-C ends the wait.
void pause_for_signals();

/// Runs `body` without the interpreter's lock: the runtime may wait for a thread that needs it.
auto unlocked(auto const& body) {
    struct Relock {
        ~Relock() { PyEval_RestoreThread(thread); }
        PyThreadState* const thread = PyEval_SaveThread();
    } const relock;
    return body();
}

}  // namespace kestrimor::python
