#include "quor/core/class/tables/field_info.h"

#include "quor/core/callable/I_Callable.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/type/type_part.h"

namespace quor::internal {

Option<Type> resolve_declared_type(Any const& declared) {
    if (is_instance_of(declared, builtin_class::Type)) return as_handle<Type>(declared);
    if (String const text = String::cast(declared)) return unless_out_of_memory(Type::parse(text)).toOption();
    if (auto const function = I_Callable<Type>::cast(declared)) return unless_out_of_memory(function()).as<Type>();
    return {};
}

Option<Type> field_type_cell::resolve() const {
    if (object_value const* const type = lasting_.load(std::memory_order_acquire))
        return as_handle<Option<Type>>(Any::share(type));

    auto const [declared, instantiation] = [this] {
        spin_guard const guard(lock_);
        return std::pair(declared_, instantiation_);
    }();
    Option<Type> type = resolve_declared_type(declared);
    if (!type) return type;
    if (type.get() == declared.get() && !instantiation) {
        if (type.get()->is_static()) lasting_.store(type.get(), std::memory_order_release);
        return type;
    }
    if (instantiation && is_generic(type)) type = bind_type_variables(type.unwrap(), *instantiation, {});

    Any resolved = type;
    spin_guard const guard(lock_);
    declared_.swap(resolved);
    instantiation_ = nullptr;
    return type;
}

}  // namespace quor::internal
