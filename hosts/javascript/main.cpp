// JavaScript, with the library and the embedded engine.

#include <cstdio>
#include <cstdlib>

#include "hosts/engine/kestrimor_engine.h"
#include "hosts/javascript/kestrimor_javascript.h"
#include "quor/core/module/quor_init.h"

int main(int count, char** arguments) {
    if (kestrimor_engine_install() && quor_init()) return kestrimor_javascript_main(count, arguments);
    std::fputs("The library cannot start.\n", stderr);
    return EXIT_FAILURE;
}
