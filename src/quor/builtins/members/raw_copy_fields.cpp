#include "quor/builtins/members/raw_copy_fields.h"

#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_instance.h"

namespace quor {

Result<None> raw_copy_fields(Any const& source, Any const& destination) {
    auto const* from = source.object_if<internal::object_value_instance>();
    auto* to = destination.object_if<internal::object_value_instance>();
    if (!from) return Error("Source object is invalid."_string);
    if (!to) return Error("Destination object is invalid."_string);
    if (!from->class_value().is_or_derives_from(to->class_value()))
        return Error("Destination class is not the same or an ancestor of source class."_string);

    for (auto const& [name, source_slot] : from->class_value().members().field_indices)
        if (int32_t const slot = to->class_value().find_field(name); slot >= 0)
            to->exchange_field(slot, from->stored_field(source_slot));
    return None();
}

}  // namespace quor
