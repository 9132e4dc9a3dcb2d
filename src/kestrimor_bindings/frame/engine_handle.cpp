#include "kestrimor_bindings/frame/engine_handle.h"

namespace quor::kestrimor {

void throw_empty_pointer() { throw Error("Empty pointer."_string); }

}  // namespace quor::kestrimor
