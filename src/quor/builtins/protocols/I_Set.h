#pragma once

#include "quor/builtins/protocols/I_Iterable.h"

namespace quor {

/// Distinct immutable values.
class I_Set_Generic : public internal::handle<I_Set_Generic, I_Iterable_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_set},
                                               .bit = internal::builtin_class::I_Set};
    static internal::native_class definition;
};

template <class T>
class I_Set : public internal::typed_handle<I_Set<T>, I_Set_Generic, T> {
public:
    using I_Set::typed_handle::typed_handle;
};

}  // namespace quor
