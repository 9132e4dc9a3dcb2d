#include "hosts/engine/kestrimor_engine.h"

namespace {

// Before main(), so that the parameters of a test suite can hold strings.
[[maybe_unused]] bool const installed = kestrimor_engine_install();

}  // namespace
