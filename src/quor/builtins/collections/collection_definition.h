#pragma once

#include "quor/builtins/protocols/collections/element_types.h"

// What the definitions of lists, maps and sets, and of their protocols, share.

namespace quor::internal {

/// Whether values of the type may be the keys of a map or the items of a set. A type variable is let through.
bool may_be_key_type(Type const& type);

/// A collection of runtime-only values is runtime-only itself.
void inherit_runtime_only(object_value_class& cls, std::span<Type const> contents);

/// Has a call of the class run one of these: the first for no argument, the second for an iterable.
void set_constructors(object_value_class& cls, I_Callable_Generic const& empty, I_Callable_Generic const& from_items);

/// The `__init__` of a class that has such constructors. It only documents them.
void describe_constructors(Option<I_Iterable_Generic> const& source);

}  // namespace quor::internal
