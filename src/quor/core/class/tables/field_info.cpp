#include "quor/core/class/tables/field_info.h"

#include "quor/core/callable/I_Callable.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

Option<Type> resolve_declared_type(Any const& declared) {
    if (is_instance_of(declared, builtin_class::Type)) return as_handle<Type>(declared);
    if (String const text = String::cast(declared)) return unless_out_of_memory(Type::parse(text)).toOption();
    if (auto const function = I_Callable<Type>::cast(declared)) return unless_out_of_memory(function()).as<Type>();
    return {};
}

declared_type_cell& declared_type_cell::operator=(declared_type_cell const& other) noexcept {
    store(other.stored());
    return *this;
}

Any declared_type_cell::stored() const noexcept {
    spin_guard const guard(lock_);
    return declared_;
}

void declared_type_cell::store(Any declared) const noexcept {
    spin_guard const guard(lock_);
    declared_.swap(declared);
}

Option<Type> declared_type_cell::resolve(on_failure policy) const {
    Any const declared = stored();
    Option<Type> type = resolve_declared_type(declared);
    if (type.get() != declared.get() && (type || policy == on_failure::forget)) store(type);
    return type;
}

Option<Type> field_info::type() const { return declared_type.resolve(declared_type_cell::on_failure::forget); }

}  // namespace quor::internal
