#pragma once

#include <cstdint>

#include "quor/core/handle/Union.h"

// Reading and assigning the fields of instances. The plain forms are `Any::fieldValue` and `Any::setFieldValue`:
// they see through lazy values and weak references and let a class take over with a magic method. The raw forms do
// neither. Both go on to the prototype when the object has no such field.
//
// An assignment refuses a frozen object, coerces the value to the field's type, and tells the watchers of the field
// and of the getters that read it. An object with watchers of its own skips a value equal to the one it holds.

namespace quor {

/// The field's value, empty for a slot that was never set; or an Error.
Any raw_field_value_of(Any const& object, meta_field_untyped field);

Result<None> raw_set_field_value(Any const& object, meta_field_untyped field, Any value);

namespace internal {

/// These two assign the field and give its previous value, or the Error.
Any exchange_field_value_impl(Any const& object, meta_field_untyped field, Any value);
Any raw_exchange_field_value_impl(Any const& object, meta_field_untyped field, Any value);

/// These two reach a slot of the instance that `object` is or stands for. No magic method or prototype is asked.
Any field_value_by_index_impl(Any const& object, uint32_t index);
Result<None> set_field_value_by_index_impl(Any const& object, uint32_t index, Any const& value);

/// Tells the watchers of the instance and of its class that the field, and the getters that read it, have changed.
void announce_field_change(object_value_instance const& instance, uint32_t slot);

}  // namespace internal

}  // namespace quor
