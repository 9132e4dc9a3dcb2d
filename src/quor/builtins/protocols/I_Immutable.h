#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A value that never changes, and so may be a key.
class I_Immutable : public internal::handle<I_Immutable, Any> {
public:
    using handle::handle;

    template <internal::native_value T>
    I_Immutable(T const& value) : handle(internal::unchecked, value) {}

    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::boolean, internal::object_kind::byte_array, internal::object_kind::class_,
                  internal::object_kind::float_, internal::object_kind::integer, internal::object_kind::string,
                  internal::object_kind::undefined},
        .bit = internal::builtin_class::I_Immutable};
    static internal::native_class definition;
};

}  // namespace quor
