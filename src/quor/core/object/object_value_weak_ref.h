#pragma once

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// A reference that does not keep its target alive. The target is never itself a weak reference.
class object_value_weak_ref final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::weak_ref;

    /// What a new weak reference to the value aims at: its object or, if it is a weak reference, that one's target.
    static weak_hold target_value(Any const& value) noexcept {
        auto const* other = value.object_if<object_value_weak_ref>();
        return other ? other->target_ : weak_hold(value.get());
    }

    static instance_ptr<object_value_weak_ref> create(Any const& value) {
        return make_object<object_value_weak_ref>(target_value(value));
    }

    explicit object_value_weak_ref(weak_hold const& target) noexcept : object_value(kKind), target_(target) {}
    constexpr explicit object_value_weak_ref(lifetime life) noexcept : object_value(kKind, life) {}

    /// The target, or an empty handle when there is none or it is gone.
    Any resolve() const noexcept { return target_.resolve(); }
    weak_hold const& target() const noexcept { return target_; }

private:
    weak_hold const target_;
};

/// The target of a weak reference; any other value as it is.
inline Any resolve_if_weak(Any const& value) noexcept {
    auto const* reference = value.object_if<object_value_weak_ref>();
    return reference ? reference->resolve() : value;
}

/// The shared static weak reference without a target.
extern object_value* const g_value_weak_ref_empty;

}  // namespace quor::internal
