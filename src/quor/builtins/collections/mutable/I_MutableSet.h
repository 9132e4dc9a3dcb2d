#pragma once

#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/scalars/None.h"

namespace quor {

/// A set that can be changed. A hash set tests each new item against its element type, and then whether it is frozen.
class I_MutableSet_Generic : public internal::generic_handle<I_MutableSet_Generic, I_Set_Generic> {
public:
    using generic_handle::generic_handle;

    Result<None> clear() const;
    /// A hash set takes all of the items or none.
    Result<None> extend(I_Iterable<Any> const& items) const;
    /// Whether the item was added. A hash set never stores an Error this way.
    Result<Boolean> insert(Any const& item) const;
    /// Whether the item was there.
    Result<Boolean> remove(Any const& item) const;

    /// Whether the set's element type is `element`, or `Untyped`.
    static bool castInstance(I_MutableSet_Generic const& set, Type const& element) noexcept;
    /// The class for that element type. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& element);
    /// A new Type of the sets that `castInstance` accepts.
    static Type getTypeInstance(Type const& element);

    static inline constinit meta_method<None> const $clear{"clear"};
    static inline constinit meta_method<None> const $extend{"extend"};
    static inline constinit meta_method<Boolean> const $insert{"insert"};
    static inline constinit meta_method<Boolean> const $remove{"remove"};

    static bool is_mutable_set_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::hash_set},
                                               .bit = internal::builtin_class::I_MutableSet,
                                               .test = is_mutable_set_box};
    static internal::native_class definition;
};

template <class T>
class I_MutableSet : public internal::typed_iterable<I_MutableSet<T>, I_MutableSet_Generic, T, T> {
public:
    using I_MutableSet::typed_iterable::typed_iterable;
};

}  // namespace quor
