#pragma once

#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/scalars/None.h"

namespace quor {

/// A map that can be changed. A hash map tests keys and values against its types and coerces none.
class I_MutableMap_Generic : public internal::generic_handle<I_MutableMap_Generic, I_Map_Generic> {
public:
    using generic_handle::generic_handle;

    Result<None> set(Any const& key, Any const& value) const;
    /// For a caller that has tested the types itself.
    Result<None> setChecked(Any const& key, Any const& value) const;
    /// The value that was removed. None when there is no such key, and for a frozen hash map.
    Result<Any> remove(Any const& key) const;
    Result<None> clear() const;
    /// A hash map takes all of the pairs or none.
    Result<None> extend(I_Map<I_Immutable, Any> const& other) const;

    /// Whether the map's key type conforms to `keys`, and its value type is `values` or `Untyped`.
    static bool castInstance(I_MutableMap_Generic const& map, Type const& keys, Type const& values) noexcept;
    /// The class for these types. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& keys, Type const& values);
    /// A new Type, standing for `cls`, of the maps that `castInstance` accepts.
    static Type getTypeInstance(Type const& keys, Type const& values, Class_Generic const& cls);

    static inline constinit meta_method<None> const $clear{"clear"};
    static inline constinit meta_method<None> const $extend{"extend"};
    static inline constinit meta_method<Any> const $remove{"remove"};
    static inline constinit meta_method<None> const $set{"set"};

    static bool is_mutable_map_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_map},
                                               .bit = internal::builtin_class::I_MutableMap,
                                               .test = is_mutable_map_box};
    static internal::native_class definition;
};

template <class K, class V>
class I_MutableMap : public internal::typed_map<I_MutableMap<K, V>, I_MutableMap_Generic, K, V> {
public:
    using I_MutableMap::typed_map::typed_map;
};

}  // namespace quor
