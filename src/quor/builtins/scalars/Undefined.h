#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// The value of what has not been given one.
class Undefined : public internal::handle<Undefined, Any> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::undefined}};
    static internal::native_class definition;
};

}  // namespace quor
