#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// An object that must not be saved into a storage.
class I_RuntimeOnly : public internal::handle<I_RuntimeOnly, Any> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::callable, internal::object_kind::boxed, internal::object_kind::undefined},
        .bit = internal::builtin_class::I_RuntimeOnly};
    static internal::native_class definition;
};

}  // namespace quor
