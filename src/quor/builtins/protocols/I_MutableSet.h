#pragma once

#include "quor/builtins/protocols/I_Set.h"

namespace quor {

/// A set that can be changed.
class I_MutableSet_Generic : public internal::handle<I_MutableSet_Generic, I_Set_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_set},
                                               .bit = internal::builtin_class::I_MutableSet};
    static internal::native_class definition;
};

template <class T>
class I_MutableSet : public internal::typed_handle<I_MutableSet<T>, I_MutableSet_Generic, T> {
public:
    using I_MutableSet::typed_handle::typed_handle;
};

}  // namespace quor
