#include "hosts/python/cpython_internals.h"

#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

// The names that later versions give to functions of Python 3.11.
#if PY_VERSION_HEX < 0x030C0000
#define PyUnstable_Code_SetExtra _PyCode_SetExtra
#define PyUnstable_Eval_RequestCodeExtraIndex _PyEval_RequestCodeExtraIndex
#endif
#if PY_VERSION_HEX < 0x030D0000
#define PyThreadState_GetUnchecked _PyThreadState_UncheckedGet
#endif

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

PyThreadState* running_thread() noexcept { return PyThreadState_GetUnchecked(); }

void create_code_watcher(void (*on_end)(void* code)) { g_extra_index = PyUnstable_Eval_RequestCodeExtraIndex(on_end); }

void watch_code(PyObject* code) { check(PyUnstable_Code_SetExtra(code, g_extra_index, code)); }

}  // namespace kestrimor::python::internals
