#include "quor/core/container/content_type.h"

#include "quor/core/type/Type.h"

namespace quor::internal {

content_type::content_type(Type const& type) noexcept : type_(type) {}

Type content_type::get() const { return getter_ ? getter_() : as_handle<Type>(type_); }

Type content_type::get_or(type_getter fallback) const { return *this ? get() : fallback(); }

}  // namespace quor::internal
