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

/// Replaces the C library's function in the whole process. Once Python finalizes, it ends every other thread that asks
/// for its lock by `pthread_exit`. That unwinds the thread's stack, and the process would abort at the first `noexcept`
/// function there. So a call from Python sleeps until the process ends, as Python 3.14 does itself.
extern "C" void pthread_exit(void* result) {
    while (is_in_python(__builtin_return_address(0))) pause();
    reinterpret_cast<decltype(&pthread_exit)>(dlsym(RTLD_NEXT, "pthread_exit"))(result);
    __builtin_unreachable();
}

namespace kestrimor::python::internals {
namespace {

/// The index of the data that Python passes to `on_end`: each watched code object has its own address there.
Py_ssize_t g_extra_index = -1;

}  // namespace

void create_code_watcher(void (*on_end)(void* code)) { g_extra_index = _PyEval_RequestCodeExtraIndex(on_end); }

void watch_code(PyObject* code) { check(_PyCode_SetExtra(code, g_extra_index, code)); }

}  // namespace kestrimor::python::internals
