#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A value that never changes, and so may be a key. None, lists and callables are not such values.
class I_Immutable : public internal::handle<I_Immutable, Any> {
public:
    using handle::handle;

    template <internal::native_value T>
    I_Immutable(T const& value) : handle(internal::unchecked, value) {}

    /// Any class may define this property to give its instances a hash of their own.
    static inline constexpr meta_property<Integer> $$__hash__{"__hash__"};

    /// True for a tuple of immutable items, a frozen map or set of an immutable type, and a constant box.
    static bool has_immutable_content(Any const& value);
    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::boolean, internal::object_kind::byte_array, internal::object_kind::class_,
                  internal::object_kind::float_, internal::object_kind::integer, internal::object_kind::string,
                  internal::object_kind::undefined},
        .bit = internal::builtin_class::I_Immutable,
        .test = has_immutable_content,
        .walks_prototypes = false};
    static internal::native_class definition;
};

}  // namespace quor
