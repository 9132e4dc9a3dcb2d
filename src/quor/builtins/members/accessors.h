#pragma once

#include <cstdint>
#include <optional>

#include "quor/core/callable/I_Callable.h"

// The callables that stand in for a native function in a member's declaration. Making one touches no Type.

namespace quor::internal {

/// The placeholder of an abstract method or getter: every call gives an Error.
I_Callable_Generic make_abstract_callable(type_getter result);
bool is_abstract_callable(Any const& value) noexcept;

/// These reach the field by its fixed index if there is one, else by name.
I_Callable_Generic make_field_getter(meta_field_untyped field, std::optional<uint32_t> index, type_getter type);
I_Callable_Generic make_field_setter(meta_field_untyped field, std::optional<uint32_t> index, type_getter type,
                                     Option<String> const& transaction);

/// Calls the method of its one argument.
I_Callable_Generic make_method_getter(meta_method_untyped method);

/// The member behind such an accessor; nothing for any other value.
std::optional<meta_field_untyped> field_read_by(Any const& getter) noexcept;
std::optional<meta_field_untyped> field_written_by(Any const& setter) noexcept;
std::optional<meta_method_untyped> method_read_by(Any const& getter) noexcept;

}  // namespace quor::internal
