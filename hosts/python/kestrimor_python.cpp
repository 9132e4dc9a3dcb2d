#include "hosts/python/kestrimor_python.h"

#include <cstdio>
#include <cstdlib>

#include "hosts/python/conversion.h"
#include "hosts/python/evaluation.h"
#include "hosts/python/function.h"
#include "hosts/python/proxy.h"
#include "hosts/script/last_error.h"
#include "quor/core/module/modules.h"

using namespace kestrimor::python;

namespace {

void add_builtin(char const* name, PyObject* value) { check(PyDict_SetItemString(PyEval_GetBuiltins(), name, value)); }

void expose_module(char const* name) {
    Object const module = to_python(quor::find_module(name));
    add_builtin(name, module.get());
    check(PyDict_SetItemString(PyImport_GetModuleDict(), name, module.get()));
}

bool start(int count = 0, char** arguments = nullptr) {
    return kestrimor::script::succeeds([&] {
        start_interpreter(count, arguments);
        in_python([] {
            create_proxy_type();
            create_callable_table();
            add_builtin("QuorError", create_exception_class());
            expose_module("quor");
            expose_module("kestrimor");
            load_evaluator();
        });
        define_python_language();
    });
}

}  // namespace

bool kestrimor_python_start() { return start(); }

int kestrimor_python_main(int count, char** arguments) {
    if (!start(count, arguments)) {
        std::fprintf(stderr, "%s\n", quor::Error::cast(quor::capi::exchange_last_error({})).what());
        return EXIT_FAILURE;
    }
    PyGILState_Ensure();
    return Py_RunMain();
}

bool kestrimor_python_stop() {
    if (!is_running()) return true;
    PyGILState_Ensure();
    return Py_FinalizeEx() == 0;
}
