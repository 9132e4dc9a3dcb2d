#pragma once

#include "quor/core/text/String.h"

namespace quor {

/// An object with a name.
class I_HasName : public internal::handle<I_HasName, Any> {
public:
    using handle::handle;

    /// Empty for a value that has no usable name. Only callables, classes, enumeration values and instances have one.
    String name() const;

    static inline constinit meta_property<String> const $$name{"name"};

    static bool has_name_property(Any const& value);
    static constexpr internal::cast_rule kCast{
        .kinds = {internal::object_kind::callable, internal::object_kind::class_},
        .bit = internal::builtin_class::I_HasName,
        .test = has_name_property};
    static internal::native_class definition;
};

template <class Base>
class internal::protocol_operations<I_HasName, Base> : public Base {
public:
    protocol_operations(unchecked_t, Any value) noexcept : Base(unchecked, std::move(value)) {}

    String name() const { return borrowed<I_HasName>(this->get())->name(); }
};

}  // namespace quor
