#pragma once

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// A reference that does not keep its target alive. The target is never itself a weak reference.
class object_value_weak_ref final : public object_value {
public:
    static constexpr object_kind kKind = object_kind::weak_ref;

    /// A new weak reference to the value's object or, if the value is a weak reference, to its target.
    static instance_ptr<object_value_weak_ref> create(Any const& value) {
        auto const* other = value.object_if<object_value_weak_ref>();
        return make_object<object_value_weak_ref>(other ? other->target_ : weak_hold(value.get()));
    }

    explicit object_value_weak_ref(weak_hold const& target) noexcept : object_value(kKind), target_(target) {}
    constexpr explicit object_value_weak_ref(lifetime life) noexcept : object_value(kKind, life) {}

    /// The target, or an empty handle when there is none or it is gone.
    Any resolve() const noexcept { return target_.resolve(); }
    weak_hold const& target() const noexcept { return target_; }

private:
    weak_hold const target_;
};

/// The shared static weak reference without a target.
extern object_value* const g_value_weak_ref_empty;

}  // namespace quor::internal
