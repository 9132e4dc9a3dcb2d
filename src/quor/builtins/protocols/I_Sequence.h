#pragma once

#include "quor/builtins/protocols/I_Iterable.h"

namespace quor {

/// An iterable whose elements have positions.
class I_Sequence_Generic : public internal::handle<I_Sequence_Generic, I_Iterable_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::byte_array, internal::object_kind::list,
                                                         internal::object_kind::string, internal::object_kind::tuple},
                                               .bit = internal::builtin_class::I_Sequence};
    static internal::native_class definition;
};

template <class T>
class I_Sequence : public internal::typed_handle<I_Sequence<T>, I_Sequence_Generic, T> {
public:
    using I_Sequence::typed_handle::typed_handle;
};

}  // namespace quor
