#pragma once

#include <initializer_list>
#include <utility>
#include <vector>

#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/protocols/I_Cloneable.h"

namespace quor {
namespace internal {

/// A new, empty map. Its Types are not made until somebody asks for them.
Any new_hash_map(type_getter keys, type_getter values);

}  // namespace internal

/// The built-in map. Two keys are one when they have the same `hash_of` and compare equal.
///
/// A frozen map answers a change with `Error::frozen()`, but `set` and `clear` succeed if they would change nothing.
/// An empty handle, as a cast may give, reads as an empty map and answers a change with an Error.
class HashMap_Generic : public internal::generic_handle<HashMap_Generic, I_MutableMap_Generic, I_Cloneable> {
public:
    using generic_handle::generic_handle;

    HashMap_Generic clone() const;
    /// The keys are shared.
    Result<HashMap_Generic> deepClone() const;
    /// A copy with other types, for which the caller vouches.
    I_Map_Generic toHashMapChecked(Type const& keyType, Type const& valueType) const;

    bool contains(I_Immutable const& key) const;
    bool isEmpty() const noexcept;
    int64_t length() const noexcept;

    // Snapshots, all three in one order. A value that fails to load is its Error in `copyPairs`.
    I_Sequence<I_Immutable> keys() const;
    I_Sequence<Any> values() const;
    std::vector<std::pair<I_Immutable, Any>> copyPairs() const;

    Result<None> clear() const;
    /// The value that was removed; nothing when there is no such key or the map is frozen.
    Any remove(I_Immutable const& key) const;
    Result<None> set(I_Immutable const& key, Any const& value) const;

    // The caller vouches for the types.
    Result<None> setChecked(I_Immutable const& key, Any const& value) const;
    Result<None> extendChecked(I_Map<I_Immutable, Any> const& other) const;
    Result<None> swapChecked(HashMap_Generic const& other) const;

    /// For a map that nobody else can see yet: no check, no notification.
    void replaceUnsafe(std::initializer_list<std::pair<I_Immutable, Any>> pairs) const;

    /// Whether the map's key and value types are exactly these.
    static bool castInstance(HashMap_Generic const& map, Type const& keys, Type const& values);
    /// A new Type, standing for `cls`, of the maps that `castInstance` accepts.
    static Type getTypeInstance(Type const& keys, Type const& values, Class_Generic const& cls);

    static inline constinit meta_method<None> const $swap{"swap"};

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_map}};
    static internal::native_class definition;
};

template <class K, class V>
class HashMap : public internal::typed_map<HashMap<K, V>, HashMap_Generic, K, V> {
public:
    using HashMap::typed_map::typed_map;

    HashMap() : HashMap(internal::unchecked, internal::new_hash_map(&K::getType, &V::getType)) {}
    HashMap(std::initializer_list<std::pair<K, V>> pairs) : HashMap() {
        for (auto const& [key, value] : pairs) this->setUnsafe(key, value);
    }
    /// A map of one entry.
    explicit HashMap(K const& key, V const& value) : HashMap({{key, value}}) {}

    /// Tests no types: by a `HashMap<String, Any>` made from a `HashMap<String, Integer>`, a text gets into that.
    Result<None> set(K const& key, V const& value) const {
        return this->setChecked(*internal::borrowed<I_Immutable>(key.Any::get()), value);
    }
    Result<None> extend(I_Map<K, V> const& other) const {
        return this->extendChecked(internal::as_handle<I_Map<I_Immutable, Any>>(other));
    }

    template <class K2, class V2>
    HashMap<K2, V2> toHashMap() const {
        return internal::as_handle<HashMap<K2, V2>>(this->toHashMapChecked(K2::getType(), V2::getType()));
    }
};

}  // namespace quor
