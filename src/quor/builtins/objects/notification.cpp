#include "quor/builtins/objects/notification.h"

#include "quor/builtins/members/member_search.h"
#include "quor/core/object/watchers_notifier.h"

namespace quor {

namespace {

using namespace internal;

/// Returns false when the object's class has no `__notifyWatchers__`.
bool send_through_class(Any const& object, MessageId id, Any const& value) {
    auto const* hook = magic_method(object, Any::$__notifyWatchers__);
    if (hook) (void)(*hook)(object, id, value);
    return hook;
}

void send_to_class_watchers(Class_Generic const& cls, MessageId id, String const& name) {
    if (!cls) return;
    for (I_Callable_Generic const& watcher : class_object(cls).members().watchers)
        call_watcher(watcher, borrowed_arguments(Any(), Any(id), name));
}

}  // namespace

void notify(Any const& object, MessageId id, Any const& value) {
    if (is_wrapped(object)) return notify(unwrap(object), id, value);
    if (!send_through_class(object, id, value)) raw_notify(object, id, value);
}

void raw_notify(Any const& object, MessageId id, Any const& value) {
    if (is_wrapped(object)) return raw_notify(unwrap(object), id, value);
    if (object) object.get()->notify(id, value);
}

void internal::tell_watchers(Any const& instance, MessageId id, Any const& value) {
    if (!send_through_class(instance, id, value) && !instance.get()->is_silenced())
        watchers_notifier::of(*instance.get()).call_watchers(id, value);
}

void field_changed(Any const& object, meta_field_untyped field) {
    notify(object, MessageId::FIELD_CHANGED, field.name());
}

void method_changed(Any const& object, meta_method_untyped method) {
    notify(object, MessageId::METHOD_CHANGED, method.name());
}

void property_changed(Any const& object, meta_property_untyped property) {
    notify(object, MessageId::PROPERTY_CHANGED, property.name());
}

void independent_method_changed(Class_Generic const& cls, meta_method_untyped method) {
    send_to_class_watchers(cls, MessageId::METHOD_CHANGED, method.name());
}

void independent_property_changed(Class_Generic const& cls, meta_property_untyped property) {
    send_to_class_watchers(cls, MessageId::PROPERTY_CHANGED, property.name());
}

}  // namespace quor
