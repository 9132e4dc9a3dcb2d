#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A value that can be copied.
class I_Cloneable : public internal::handle<I_Cloneable, Any> {
public:
    using handle::handle;

    Result<I_Cloneable> clone() const;
    Result<I_Cloneable> deepClone() const;

    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::boolean, internal::object_kind::byte_array, internal::object_kind::float_,
                  internal::object_kind::hash_map, internal::object_kind::hash_set, internal::object_kind::integer,
                  internal::object_kind::list, internal::object_kind::string, internal::object_kind::tuple},
        .bit = internal::builtin_class::I_Cloneable,
        .walks_prototypes = false};
    static internal::native_class definition;
};

}  // namespace quor
