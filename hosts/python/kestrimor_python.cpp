#include "hosts/python/kestrimor_python.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "hosts/python/conversion.h"
#include "hosts/python/evaluation.h"
#include "hosts/python/exceptions.h"
#include "hosts/python/function.h"
#include "hosts/python/protocol.h"
#include "hosts/python/proxy.h"
#include "hosts/script/last_error.h"
#include "hosts/script/members.h"
#include "quor/core/inspection/print.h"
#include "quor/core/module/main_thread.h"
#include "quor/core/module/modules.h"

using namespace kestrimor::python;

namespace {

void add_builtin(char const* name, PyObject* value) { check(PyDict_SetItemString(PyEval_GetBuiltins(), name, value)); }

void expose_modules() {
    for (auto const& [name, module] : quor::internal::registered_modules()) {
        std::string const path = name.toStdString();
        Object const proxy = to_python(module);
        if (path.find('.') == path.npos) add_builtin(path.c_str(), proxy.get());
        check(PyDict_SetItemString(PyImport_GetModuleDict(), path.c_str(), proxy.get()));
    }
}

/// Whatever starts another interpreter, as `multiprocessing` does, needs one with the library in it. The name under
/// which the program was started need not lead to one.
void name_program() {
    std::filesystem::path const program = std::filesystem::read_symlink("/proc/self/exe");
    Object const path = owned(PyUnicode_EncodeFSDefault(PySys_GetObject("executable")));
    std::error_code failure;
    if (std::filesystem::equivalent(PyBytes_AS_STRING(path.get()), program, failure)) return;
    check(PySys_SetObject("executable", owned(PyUnicode_DecodeFSDefault(program.c_str())).get()));
}

/// As `quor.print` does: a host may print next, or just exit.
void print_by_lines() {
    PyRun_SimpleString("import sys\nif sys.stdout: sys.stdout.reconfigure(line_buffering=True)\ndel sys");
}

/// Called before the runtime prints, so that its output comes after what Python has printed.
void flush_output() {
    Entry const entry;
    if (!entry) return;  // `in_python` would make an Error, and the host's handler would hear of it.
    (void)in_python([]() -> quor::Any {
        PyObject* const output = PySys_GetObject("stdout");
        if (output && output != Py_None) owned(PyObject_CallMethod(output, "flush", nullptr));
        return {};
    });
}

bool start(int count = 0, char** arguments = nullptr) {
    return kestrimor::script::succeeds([&] {
        start_interpreter(count, arguments);
        kestrimor::script::checked(in_python([&]() -> quor::Any {
            create_proxy_types();
            create_callable_table();
            create_exception_classes();
            expose_modules();
            load_evaluator();
            load_protocol();
            count > 0 ? name_program() : print_by_lines();
            return {};
        }));
        define_python_language();
        quor::internal::g_before_print = flush_output;
    });
}

}  // namespace

bool kestrimor_python_start() { return start(); }

int kestrimor_python_main(int count, char** arguments) {
    if (!start(count, arguments)) {
        std::fprintf(stderr, "%s\n", quor::Error::cast(quor::capi::exchange_last_error({})).what());
        return EXIT_FAILURE;
    }
    quor::internal::g_yield = pause_for_signals;
    PyGILState_Ensure();
    return Py_RunMain();
}

bool kestrimor_python_stop() {
    if (!is_running()) return true;
    PyGILState_Ensure();
    return Py_FinalizeEx() == 0;
}
