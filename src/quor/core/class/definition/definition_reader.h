#pragma once

#include <span>

#include "quor/core/error/Error.h"

// Reads what a script declares of a class. Each function gives the first Error.

namespace quor::internal {

class class_info;

/// Reads a whole definition list.
Option<Error> read_definition(class_info& definition, List<Any> const& list);

/// The class's name, or the class to extend. It is read first.
Option<Error> read_leading_item(class_info& definition, Any const& item);

/// The kind, then its arguments.
Option<Error> read_entry(class_info& definition, std::span<Any const> entry);

/// True for a name with type parameters, such as "Map<K, V>".
bool declares_parameters(String const& class_name);

}  // namespace quor::internal
