#pragma once

#include "quor/core/handle/Any.h"
#include "quor/core/object/MessageId.h"

// Every watcher has been called when one of these returns. What the watchers answer is dropped.

namespace quor {

/// Tells the watchers of the object that `object` is or stands for: its class's first, then its own.
/// If its class has `__notifyWatchers__`, that is called instead.
void notify(Any const& object, MessageId id, Any const& value = {});

/// The same without the magic method.
void raw_notify(Any const& object, MessageId id, Any const& value = {});

namespace internal {

/// As `notify`, for an instance whose dependent lazy values have been outdated already.
void tell_watchers(Any const& instance, MessageId id, Any const& value);

}  // namespace internal

// Each sends its message with the member's name.
void field_changed(Any const& object, meta_field_untyped field);
void method_changed(Any const& object, meta_method_untyped method);
void property_changed(Any const& object, meta_property_untyped property);

// These two tell the watchers that the class declares, with nothing in the place of the instance.
void independent_method_changed(Class_Generic const& cls, meta_method_untyped method);
void independent_property_changed(Class_Generic const& cls, meta_property_untyped property);

}  // namespace quor
