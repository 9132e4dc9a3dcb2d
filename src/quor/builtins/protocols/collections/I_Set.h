#pragma once

#include "quor/builtins/protocols/collections/I_Iterable.h"

namespace quor {

/// Distinct immutable values.
class I_Set_Generic : public internal::generic_handle<I_Set_Generic, I_Iterable_Generic> {
public:
    using element_type = I_Immutable;
    using generic_handle::generic_handle;

    Result<Boolean> isEmpty() const;
    Result<Integer> length() const;

    /// A new, empty hash set.
    static I_Set_Generic createInstance(Type const& element);
    // For filling a hash set that nobody else can see yet: neither its type nor its frozen flag is looked at.
    void insertUnsafe(I_Immutable const& value) const;
    void reserveUnsafe(size_t count) const;

    /// Whether the set's element type conforms to `element`.
    static bool castInstance(I_Set_Generic const& set, Type const& element) noexcept;
    /// The class for that element type. Throws the Error of a failed instantiation.
    static Class_Generic genericInstance(Type const& element);
    /// A new Type of the sets whose element type conforms to `element`.
    static Type getTypeInstance(Type const& element);

    static bool is_set_box(Any const& value) noexcept;
    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::hash_set}, .bit = internal::builtin_class::I_Set, .test = is_set_box};
    static internal::native_class definition;
};

/// A set whose element type conforms to T.
template <class T>
class I_Set : public internal::typed_iterable<I_Set<T>, I_Set_Generic, T, T> {
public:
    using I_Set::typed_iterable::typed_iterable;
};

}  // namespace quor
