#pragma once

#include "quor/core/handle/handle.h"

namespace quor {

/// A value that can be copied. An immutable scalar is its own copy; no other copy is frozen.
class I_Cloneable : public internal::handle<I_Cloneable, Any> {
public:
    using handle::handle;

    /// The copy shares the children.
    Result<I_Cloneable> clone() const noexcept;
    /// The children are copied too, one that is reached twice twice. A value that contains itself gives an Error.
    Result<I_Cloneable> deepClone() const noexcept;

    // What a class binds as its `clone` and `deepClone`. Each makes an instance of the object's class, with no
    // initialisation run, from all fields or from the persistent ones.

    /// The fields' values are shared.
    static Result<I_Cloneable> copyFields(I_Cloneable const& object) noexcept;
    static Result<I_Cloneable> copyPersistentFields(I_Cloneable const& object) noexcept;
    /// The fields' values are cloned.
    static Result<I_Cloneable> cloneFields(I_Cloneable const& object) noexcept;
    static Result<I_Cloneable> clonePersistentFields(I_Cloneable const& object) noexcept;
    /// The fields' values are cloned deeply.
    static Result<I_Cloneable> deepCloneFields(I_Cloneable const& object) noexcept;
    static Result<I_Cloneable> deepClonePersistentFields(I_Cloneable const& object) noexcept;

    static inline constinit meta_method<I_Cloneable> const $clone{"clone"};
    static inline constinit meta_method<I_Cloneable> const $deepClone{"deepClone"};

    static bool is_copyable_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::boolean, internal::object_kind::byte_array, internal::object_kind::callable,
                  internal::object_kind::float_, internal::object_kind::hash_map, internal::object_kind::hash_set,
                  internal::object_kind::integer, internal::object_kind::list, internal::object_kind::string,
                  internal::object_kind::tuple},
        .bit = internal::builtin_class::I_Cloneable,
        .test = is_copyable_box,
        .walks_prototypes = false};
    static internal::native_class definition;
};

template <class Base>
class internal::protocol_operations<I_Cloneable, Base> : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}

    Result<I_Cloneable> clone() const noexcept { return borrowed<I_Cloneable>(this->get())->clone(); }
    Result<I_Cloneable> deepClone() const noexcept { return borrowed<I_Cloneable>(this->get())->deepClone(); }
};

}  // namespace quor
