#include "quor/builtins/objects/instance_annotations.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/fields.h"
#include "quor/builtins/objects/notification.h"
#include "quor/core/container/equality.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/text/String.h"

namespace quor::internal {

namespace {

object_value_instance* instance_with_slot(Any const& value, uint32_t slot) noexcept {
    auto* const instance = value.object_if<object_value_instance>();
    return instance && slot < instance->slot_count() ? instance : nullptr;
}

void announce_change(object_value_instance const* instance) {
    property_changed(*borrowed<Any>(instance), I_HasAnnotations::$$annotations);
}

}  // namespace

instance_annotations::instance_annotations(Any const& self, uint32_t slot) noexcept
    : instance_(instance_with_slot(self, slot)), slot_(slot) {}

annotation_slot instance_annotations::store() const noexcept {
    return {instance_->lock(), instance_->slots_unsafe()[slot_]};
}

Option<Any> instance_annotations::value(String const& name) const { return instance_ ? store().value(name) : Any(); }

bool instance_annotations::contains(String const& name) const { return instance_ && store().contains(name); }

HashMap<String, Any> instance_annotations::copy() const { return instance_ ? store().copy() : HashMap<String, Any>(); }

bool instance_annotations::set(String const& name, Any const& value) const {
    if (!instance_ || name.isEmpty()) return true;

    bool const makes_map = !instance_->stored_field(slot_).is(object_kind::hash_map);
    if ((makes_map && instance_->is_frozen()) || !store().set(name, value)) return false;

    Any const kept = Any::share(instance_);  // A watcher may let go of it.
    if (makes_map) announce_field_change(*instance_, slot_);
    announce_change(instance_);
    return true;
}

bool instance_annotations::set_unless_equal(String const& name, Any const& new_value) const {
    Any const present = value(name);
    return (present && fast_equal(present, new_value ? new_value : Any::adopt(g_value_none))) || set(name, new_value);
}

void instance_annotations::remove(String const& name) const {
    if (instance_ && store().remove(name)) announce_change(instance_);
}

}  // namespace quor::internal
