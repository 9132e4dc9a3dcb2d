#pragma once

#include "quor/builtins/protocols/I_Iterable.h"

namespace quor {

/// Values found by immutable keys.
class I_Map_Generic : public internal::handle<I_Map_Generic, I_Iterable_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_map},
                                               .bit = internal::builtin_class::I_Map};
    static internal::native_class definition;
};

template <class K, class V>
class I_Map : public internal::typed_handle<I_Map<K, V>, I_Map_Generic, K, V> {
public:
    using I_Map::typed_handle::typed_handle;
};

}  // namespace quor
