#pragma once

#include "quor/core/handle/handle.h"
#include "quor/core/object/object_value_weak_ref.h"

namespace quor {

/// A reference that does not keep its target alive. Every other handle's cast resolves one; this one's does not.
class WeakRef_Generic : public internal::generic_handle<WeakRef_Generic, Any> {
public:
    using generic_handle::generic_handle;

    /// The shared reference without a target.
    static WeakRef_Generic createInstance() noexcept;

    /// A new reference to the value or, if that is a weak reference, to its target.
    static WeakRef_Generic createInstance(Any const& target);

    /// The target; an empty handle when there is none or it is gone.
    Any resolve() const noexcept {
        auto const* reference = object_if<internal::object_value_weak_ref>();
        return reference ? reference->resolve() : Any();
    }

    static WeakRef_Generic cast(Any const& value);

    /// Whether the target matches the type, or is gone.
    static bool castInstance(WeakRef_Generic const& reference, Type const& target);

    static constexpr internal::cast_rule kCast{.kinds = internal::object_kind::weak_ref};
    static internal::native_class definition;
};

template <class T>
class WeakRef : public internal::typed_handle<WeakRef<T>, WeakRef_Generic, T> {
public:
    using WeakRef::typed_handle::typed_handle;
    WeakRef() noexcept : WeakRef::typed_handle(internal::unchecked, WeakRef_Generic::createInstance()) {}
    explicit WeakRef(T const& target)
        : WeakRef::typed_handle(internal::unchecked, WeakRef_Generic::createInstance(target)) {}

    Option<T> resolve() const noexcept { return internal::as_handle<Option<T>>(WeakRef_Generic::resolve()); }
};

}  // namespace quor
