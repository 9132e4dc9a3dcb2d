#include "kestrimor_bindings/frame/engine_handle.h"

namespace quor::kestrimor {

void throw_empty_pointer() { throw Error("Empty pointer."_string); }

void refuse_frozen(Any const& object) {
    if (object && object.get()->is_frozen()) throw Error::frozen();
}

}  // namespace quor::kestrimor
