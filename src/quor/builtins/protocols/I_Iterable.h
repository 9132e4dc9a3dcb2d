#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A value that can hand out an iterator over its elements.
class I_Iterable_Generic : public internal::handle<I_Iterable_Generic, Any> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::byte_array, internal::object_kind::hash_map, internal::object_kind::hash_set,
                  internal::object_kind::list, internal::object_kind::string, internal::object_kind::tuple},
        .bit = internal::builtin_class::I_Iterable};
    static internal::native_class definition;
};

template <class T>
class I_Iterable : public internal::typed_handle<I_Iterable<T>, I_Iterable_Generic, T> {
public:
    using I_Iterable::typed_handle::typed_handle;
};

}  // namespace quor
