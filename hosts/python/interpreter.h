#pragma once

#define PY_SSIZE_T_CLEAN
#include <Python.h>

#include <memory>

#include "hosts/script/runtime.h"

namespace kestrimor::python {

using namespace script;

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

/// Starts the interpreter, and returns without its lock.
void start_interpreter();

/// False before the start, and from the moment the interpreter begins to finalize.
bool is_running() noexcept;

/// Takes the interpreter's lock for a call from the runtime, unless the interpreter no longer runs.
class Entry {
public:
    Entry() noexcept;
    Entry(Entry const&) = delete;
    ~Entry();

    explicit operator bool() const noexcept { return admitted_; }

private:
    bool admitted_;
    PyGILState_STATE state_{};
};

/// Runs `body` without the interpreter's lock: the runtime may wait for a thread that needs it.
auto unlocked(auto const& body) {
    std::unique_ptr<PyThreadState, void (*)(PyThreadState*)> const relock(PyEval_SaveThread(), PyEval_RestoreThread);
    return body();
}

}  // namespace kestrimor::python
