#pragma once

#include <initializer_list>
#include <vector>

#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/builtins/protocols/I_Cloneable.h"

namespace quor {

/// The built-in set. Two items are one when they have the same `hash_of` and compare equal.
///
/// An empty handle, as a cast may give, reads as an empty set and answers a change with an Error.
class HashSet_Generic : public internal::generic_handle<HashSet_Generic, I_MutableSet_Generic, I_Cloneable> {
public:
    using generic_handle::generic_handle;

    HashSet_Generic clone() const;
    Result<HashSet_Generic> deepClone() const;

    bool contains(I_Immutable const& value) const;
    bool isEmpty() const noexcept;
    int64_t length() const noexcept;
    /// A snapshot.
    std::vector<I_Immutable> copyItems() const;

    /// An empty set is cleared even when it is frozen.
    Result<None> clear() const;
    /// A frozen set gives the Error whether or not the value is there.
    Result<Boolean> remove(I_Immutable const& value) const;

    // The caller vouches for the element types.
    Result<Boolean> insertChecked(I_Immutable const& value) const;
    Result<None> swapChecked(HashSet_Generic const& other) const;

    /// Whether the set's element type is exactly `element`.
    static bool castInstance(HashSet_Generic const& set, Type const& element);
    /// A new Type, standing for `cls`, of the sets that `castInstance` accepts.
    static Type getTypeInstance(Type const& element, Class_Generic const& cls);

    static inline constinit meta_method<None> const $swap{"swap"};

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_set}};
    static internal::native_class definition;
};

template <class T>
class HashSet : public internal::typed_iterable<HashSet<T>, HashSet_Generic, T, T> {
public:
    using HashSet::typed_iterable::typed_iterable;

    HashSet() : HashSet(internal::unchecked, I_Set_Generic::createInstance(T::getType())) {}
    HashSet(std::initializer_list<T> values) : HashSet() {
        this->reserveUnsafe(values.size());
        for (T const& value : values) this->insertUnsafe(internal::as_handle<I_Immutable>(value));
    }
};

}  // namespace quor
