#include "quor/core/class/descriptor_annotations.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/notification.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/text/String.h"

namespace quor::internal {
namespace {

constinit property_key const $$annotations{"annotations"};

}  // namespace

descriptor_annotations::descriptor_annotations(Any const& descriptor, fixed_field_key const& field) noexcept
    : descriptor_(descriptor), field_(field) {}

annotation_slot descriptor_annotations::slot() const noexcept {
    auto const& instance = descriptor_.object<object_value_instance>();
    std::span<Any> const slots = instance.slots_unsafe();
    return {instance.lock(), field_.index() < slots.size() ? slots[field_.index()] : no_slot_};
}

HashMap<String, Any> descriptor_annotations::copy() const { return slot().copy(); }

void descriptor_annotations::set(String const& name, Any const& value) const {
    bool const needs_new_map = !field_.raw(descriptor_).is(object_kind::hash_map);
    if (name.isEmpty() || (needs_new_map && descriptor_.get()->is_frozen())) return;
    if (slot().set(name, value)) property_changed(descriptor_, $$annotations);
}

void descriptor_annotations::remove(String const& name) const {
    if (slot().remove(name)) property_changed(descriptor_, $$annotations);
}

}  // namespace quor::internal
