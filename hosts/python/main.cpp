// Runs a Python script against the library and the embedded engine.

#include <cstdio>
#include <cstdlib>

#include "hosts/engine/kestrimor_engine.h"
#include "hosts/python/kestrimor_python.h"
#include "hosts/script/runtime.h"

namespace {

int fail(char const* message) {
    std::fprintf(stderr, "kestrimor_python: %s\n", message);
    return EXIT_FAILURE;
}

}  // namespace

int main(int count, char** arguments) {
    using namespace kestrimor;

    if (count != 2) return fail("usage: kestrimor_python FILE.py");
    if (!kestrimor_engine_install() || !quor_init()) return fail("The library cannot start.");
    if (!kestrimor_python_start())
        return fail(script::Failure{script::Ref(Quor_Error_Occurred_Take())}.message().c_str());

    bool const ran = kestrimor_python_run_file(arguments[1]);
    bool const stopped = kestrimor_python_stop();
    quor_fini();
    return ran && stopped ? EXIT_SUCCESS : EXIT_FAILURE;
}
