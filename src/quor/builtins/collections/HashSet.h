#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_MutableSet.h"

namespace quor {

/// The built-in set.
class HashSet_Generic : public internal::handle<HashSet_Generic, I_MutableSet_Generic, I_Cloneable> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_set}};
    static internal::native_class definition;
};

template <class T>
class HashSet : public internal::typed_handle<HashSet<T>, HashSet_Generic, T> {
public:
    using HashSet::typed_handle::typed_handle;
};

}  // namespace quor
