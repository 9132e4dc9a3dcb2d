#pragma once

#include "quor/builtins/protocols/collections/I_Tuple.h"

namespace quor {

/// Values found by immutable keys. A key that is not immutable is in no map.
class I_Map_Generic : public internal::generic_handle<I_Map_Generic, I_Iterable_Generic> {
public:
    using element_type = I_Tuple<I_Immutable, Any>;
    using generic_handle::generic_handle;

    Result<Boolean> contains(Any const& key) const;
    using Any::get;
    /// The value, or `def` when there is no such key.
    Result<Any> get(Any const& key, Any const& def = {}) const;
    Result<Boolean> isEmpty() const;
    Result<Integer> length() const;
    Result<I_Sequence<Any>> keys() const;
    Result<I_Sequence<Any>> values() const;
    // These two throw the Error they meet.
    Type keysType() const;
    Type valuesType() const;

    /// A new, empty hash map.
    static I_Map_Generic createInstance(Type const& keys, Type const& values);
    /// For filling a hash map that nobody else can see yet: no check, no notification. A key keeps its first value.
    void setUnsafe(Any const& key, Any const& value) const;

    /// "[Class::get] Returned invalid value: {}."
    static Error errorInvalidValue(I_Map_Generic const& map, Any const& value);

    /// Whether the map's key and value types conform to these.
    static bool castInstance(I_Map_Generic const& map, Type const& keys, Type const& values) noexcept;
    /// The class for these types. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& keys, Type const& values);
    /// A new Type, standing for `cls`, of the maps whose key and value types conform to these.
    static Type getTypeInstance(Type const& keys, Type const& values, Class_Generic const& cls);

    static inline constinit meta_method<Any> const $get{"get"};
    static inline constinit meta_property<I_Sequence_Generic> const $$keys{"keys"};
    static inline constinit meta_property<Type> const $$keysType{"keysType"};
    static inline constinit meta_property<I_Sequence_Generic> const $$values{"values"};
    static inline constinit meta_property<Type> const $$valuesType{"valuesType"};

    static bool is_map_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::hash_map}, .bit = internal::builtin_class::I_Map, .test = is_map_box};
    static internal::native_class definition;
};

namespace internal {

/// The base of a typed map handle: a range-for loop yields its pairs.
template <class Self, class Untyped, class K, class V>
class typed_map : public typed_iterable<Self, Untyped, I_Tuple<K, V>, K, V> {
public:
    using typed_map::typed_iterable::typed_iterable;
};

}  // namespace internal

/// A map whose key type conforms to K and whose value type conforms to V.
template <class K, class V>
class I_Map : public internal::typed_map<I_Map<K, V>, I_Map_Generic, K, V> {
public:
    using I_Map::typed_map::typed_map;
};

}  // namespace quor
