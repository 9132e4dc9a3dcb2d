#include "fuzz/support/target.h"

#include <cstdio>
#include <cstdlib>

#include "hosts/engine/kestrimor_engine.h"
#include "quor/core/module/quor_init.h"

void fuzz::require(bool holds, std::source_location where) {
    if (holds) return;
    std::fprintf(stderr, "%s:%u: the property does not hold\n", where.file_name(), where.line());
    std::abort();
}

uint8_t fuzz::take_byte(std::string_view& input) {
    if (input.empty()) return 0;
    auto const byte = static_cast<uint8_t>(input.front());
    input.remove_prefix(1);
    return byte;
}

int LLVMFuzzerInitialize(int*, char***) {
    fuzz::require(kestrimor_engine_install() && quor_init());
    return 0;
}

int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size) {
    fuzz::run({reinterpret_cast<char const*>(data), size});
    return 0;
}
