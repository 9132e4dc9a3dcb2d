#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_MutableMap.h"

namespace quor {
namespace internal {

/// A new, empty map. Its Types are not made until somebody asks for them.
Any new_hash_map(type_getter keys, type_getter values);

}  // namespace internal

/// The built-in map.
class HashMap_Generic : public internal::handle<HashMap_Generic, I_MutableMap_Generic, I_Cloneable> {
public:
    using handle::handle;

    /// Stores the pair without testing its types.
    void setUnsafe(Any key, Any value) const;

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_map}};
    static internal::native_class definition;
};

template <class K, class V>
class HashMap : public internal::typed_handle<HashMap<K, V>, HashMap_Generic, K, V> {
public:
    using HashMap::typed_handle::typed_handle;
    HashMap() : HashMap::typed_handle(internal::unchecked, internal::new_hash_map(&K::getType, &V::getType)) {}
};

}  // namespace quor
