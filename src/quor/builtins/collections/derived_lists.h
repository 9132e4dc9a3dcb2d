#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/mutable/list_editor.h"
#include "quor/core/object/MessageId.h"

// The hooks through which the class `List` prepares its instantiations, the classes derived from them, and their
// instances.

namespace quor::internal {

/// Settles the element type of a concrete list class, gives it a raw list for each instance and, if it is an
/// instantiation of `List` itself, constructors that make list objects.
Result<None> list_validator(Class_Generic const& derived);

/// The class's watcher. A RESET of the instance goes on to its raw list, and a new raw list resets the instance.
void on_list_instance_notified(Any const& instance, MessageId message, Any const& value);

/// How an instance of a class derived from `List` refuses items.
inline constexpr list_refusals kDerivedListRefusals{.name = list_refusals::naming::owner_class,
                                                    .append = "[{}::append] An invalid item.",
                                                    .append_at = "[{}::appendAt] An invalid item.",
                                                    .set = "[{}::set] An invalid item."};

}  // namespace quor::internal
