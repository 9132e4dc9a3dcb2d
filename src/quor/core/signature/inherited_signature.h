#pragma once

#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/object_value_callable.h"

namespace quor::internal {

/// What an overriding method stores in place of a signature, until it is asked for one. Scripts never see it.
class inherited_signature final : public object_value {
public:
    /// `parent` is a callable object.
    explicit inherited_signature(I_Callable_Generic parent) noexcept
        : object_value(object_kind::undefined), parent_(std::move(parent)) {}

    /// Null for any other value.
    static inherited_signature const* held_by(Any const& stored) noexcept;

    /// The parent's signature as an instance of the child's class sees it. A method and its clones share this object.
    Result<Signature> resolve_for(object_value_callable const& child) const noexcept;

private:
    I_Callable_Generic const parent_;
};

}  // namespace quor::internal
