#include "quor/core/signature/inherited_signature.h"

#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {

inherited_signature const* inherited_signature::held_by(Any const& stored) noexcept {
    return stored.is(object_kind::undefined) ? dynamic_cast<inherited_signature const*>(stored.get()) : nullptr;
}

Result<Signature> inherited_signature::resolve_for(object_value_callable const& child) const noexcept {
    return catching([&]() -> Result<Signature> {
        // The parent may inherit its own in turn, through a hierarchy of any depth.
        if (stack_is_nearly_exhausted()) return error_recursion();

        auto const& parent = parent_.object<object_value_callable>();
        Any const stored = parent.signature_stored();
        Result<Signature> const signature =
            stored.is(object_kind::string)
                ? parse_signature_with_types(as_handle<String>(stored), child.generate_signature(nullptr))
                : parent.signature();

        auto const cls = Class_Generic::cast(child.declaring_context());
        if (signature.isError() || !cls) return signature;
        return signature.unwrap().bindInstance(cls, parent.declaring_context().as<Class_Generic>(), true);
    });
}

}  // namespace quor::internal
