#include "hosts/python/cpython_internals.h"

#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

namespace {

bool is_in_python(void* code) noexcept {
    Dl_info asked, python;
    return dladdr(code, &asked) && dladdr(reinterpret_cast<void*>(&PyEval_RestoreThread), &python) &&
           asked.dli_fbase == python.dli_fbase;
}

}  // namespace

/// Takes the place of the C library's function for the whole process. Once the interpreter finalizes, it calls this on
/// every other thread that wants its lock. That would unwind the stack, and `noexcept` functions of ours on it would
/// end the process. So such a thread sleeps until the process ends. From Python 3.14 on, Python itself does so.
extern "C" void pthread_exit(void* result) {
    while (is_in_python(__builtin_return_address(0))) pause();
    reinterpret_cast<decltype(&pthread_exit)>(dlsym(RTLD_NEXT, "pthread_exit"))(result);
    __builtin_unreachable();
}

namespace kestrimor::python::internals {
namespace {

/// Where a code object keeps its own address.
Py_ssize_t g_slot = -1;

}  // namespace

void create_code_watcher(void (*on_end)(void* code)) { g_slot = _PyEval_RequestCodeExtraIndex(on_end); }

void watch_code(PyObject* code) { check(_PyCode_SetExtra(code, g_slot, code)); }

}  // namespace kestrimor::python::internals
