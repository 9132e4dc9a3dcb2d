#include "quor/core/container/deferred_type.h"

#include "quor/core/type/Type.h"

namespace quor::internal {

deferred_type::deferred_type(Type const& type) noexcept : type_(type) {}

Type deferred_type::get() const { return getter_ ? getter_() : as_handle<Type>(type_); }

Type deferred_type::get_or(type_getter fallback) const { return *this ? get() : fallback(); }

}  // namespace quor::internal
