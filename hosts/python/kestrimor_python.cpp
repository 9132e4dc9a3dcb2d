#include "hosts/python/kestrimor_python.h"

#include <cerrno>
#include <cstdio>
#include <filesystem>

#include "hosts/python/conversion.h"
#include "hosts/python/evaluation.h"
#include "hosts/python/function.h"
#include "hosts/python/proxy.h"
#include "hosts/script/language.h"

using namespace kestrimor::python;

namespace {

void add_builtin(char const* name, PyObject* value) { check(PyDict_SetItemString(PyEval_GetBuiltins(), name, value)); }

void expose_module(char const* name) {
    Object const module = to_python(call("quor.find_module", {new_string(name)}));
    add_builtin(name, module.get());
    check(PyDict_SetItemString(PyImport_GetModuleDict(), name, module.get()));
}

FILE* open_script(char const* path) {
    // A folder can be opened, and would run as an empty script.
    std::error_code ignored;
    if (!std::filesystem::is_directory(path, ignored)) return std::fopen(path, "rb");
    errno = EISDIR;
    return nullptr;
}

}  // namespace

bool kestrimor_python_start() {
    return succeeds([] {
        start_interpreter();
        in_python([] {
            create_proxy_type();
            add_builtin("QuorError", create_exception_class());
            expose_module("quor");
            expose_module("kestrimor");
            load_evaluator();
            define_function_class();
        });
        define_python_language();
    });
}

bool kestrimor_python_run_file(char const* path) {
    if (!is_running()) return false;

    FILE* const file = open_script(path);
    if (!file) {
        std::perror(path);
        return false;
    }

    // Not an `Entry`: `sys.exit` finalizes the interpreter from in here, and that waits for all entries to end.
    PyGILState_STATE const state = PyGILState_Ensure();
    bool const succeeded = PyRun_SimpleFileEx(file, path, /*closeit=*/1) == 0;
    PyGILState_Release(state);
    return succeeded;
}

bool kestrimor_python_stop() {
    if (!is_running()) return true;
    PyGILState_Ensure();
    return Py_FinalizeEx() == 0;
}
