#pragma once

#include "quor/builtins/protocols/I_Map.h"

namespace quor {

/// A map that can be changed.
class I_MutableMap_Generic : public internal::handle<I_MutableMap_Generic, I_Map_Generic> {
public:
    using handle::handle;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_map},
                                               .bit = internal::builtin_class::I_MutableMap};
    static internal::native_class definition;
};

template <class K, class V>
class I_MutableMap : public internal::typed_handle<I_MutableMap<K, V>, I_MutableMap_Generic, K, V> {
public:
    using I_MutableMap::typed_handle::typed_handle;
};

}  // namespace quor
