#include "quor/core/object/object_value_instance.h"

#include <memory>

#include "quor/core/class/Class.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/container.h"
#include "quor/core/object/object_value_external.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

void run_finalizers(Any const& self) noexcept {
    for (I_Callable_Generic const& finalizer : self.object<object_value_instance>().class_value().members().finalizers)
        (void)finalizer(self);
}

[[gnu::noinline]] Any load_field(object_value_instance const& instance, uint32_t slot, Any external) {
    return load_if_external(std::move(external), instance, [&] { return &instance.slots_unsafe()[slot]; });
}

}  // namespace

instance_ptr<object_value_instance> object_value_instance::create(object_value_class& cls) {
    uint32_t const slot_count = cls.slot_count_for_new_instance();
    return make_object_with_tail<object_value_instance, Any>(slot_count, cls, slot_count);
}

instance_ptr<object_value_instance> object_value_instance::create(Class_Generic const& cls) {
    return create(cls.object<object_value_class>());
}

object_value_instance::object_value_instance(object_value_class& cls, uint32_t slot_count) noexcept
    : object_value(kKind), slot_count_(slot_count), class_(cls) {
    class_.retain();
    std::ranges::uninitialized_value_construct(slots_unsafe());
}

object_value_instance::~object_value_instance() {
    // Last first, so that a subscription ends before the earlier field that it watches announces its own end.
    std::destroy(slots_unsafe().rbegin(), slots_unsafe().rend());
    class_.release();
}

instance_ptr<object_value_class> object_value_instance::effective_class_value() const {
    if (I_Callable_Generic const* getter = class_.property_slot(Any::$$__class__)) {
        // The getter may ask for the object's class too, and so may a host that passes the object to it.
        recursion_guard const guard(recursive_operation::presentation, this, getter);
        Any const answer = guard.refused() ? Any() : (*getter)(*borrowed<Any>(this));
        if (auto presented = Class_Generic::cast(answer))
            return as_handle<instance_ptr<object_value_class>>(std::move(presented));
    }
    return as_handle<instance_ptr<object_value_class>>(Any::share(&class_));
}

[[gnu::flatten]] Any object_value_instance::field_value_unsafe(uint32_t slot) const {
    Any value = stored_field(slot);
    if (value.is(object_kind::external)) [[unlikely]]
        value = load_field(*this, slot, std::move(value));
    return value;
}

Any object_value_instance::stored_field(uint32_t slot) const noexcept {
    if (slot >= slot_count_) return {};
    spin_guard const guard(lock());
    return slots_unsafe()[slot];
}

void object_value_instance::own_if_items(uint32_t slot, Any const& value) noexcept {
    if (static_cast<int32_t>(slot) != class_.members().items_slot) return;
    if (value.is(object_kind::list) || value.is(object_kind::hash_map))
        value.object<object_value_container>().add_owner(*this);
}

bool object_value_instance::keeps_items_in(object_value const& container) const noexcept {
    auto const slot = static_cast<uint32_t>(class_.members().items_slot);  // -1, for none, exceeds every slot.
    if (slot >= slot_count_) return false;
    // Takes no reference to the container: its release might be the last and run code, while the caller may be in a
    // turn of `outdating`.
    spin_guard const guard(lock());
    return slots_unsafe()[slot].get() == &container;
}

Any object_value_instance::exchange_field(uint32_t slot, Any value) noexcept {
    if (slot >= slot_count_) return {};
    own_if_items(slot, value);
    spin_guard const guard(lock());
    slots_unsafe()[slot].swap(value);
    return value;
}

bool object_value_instance::exchange_field_if(uint32_t slot, Any const& expected, Any& value) noexcept {
    own_if_items(slot, value);
    spin_guard const guard(lock());
    Any& content = slots_unsafe()[slot];
    if (content.get() != expected.get()) return false;
    content.swap(value);
    return true;
}

void object_value_instance::initilize_field_unsafe(uint32_t slot, Any value) noexcept {
    if (slot >= slot_count_) return;
    own_if_items(slot, value);
    slots_unsafe()[slot] = std::move(value);
}

void object_value_instance::on_release_last_strong() noexcept {
    class_members const& members = class_.members();
    if (!has_watchers() && members.watchers.empty() && members.finalizers.empty()) return destroy();
    announce_and_destroy(run_finalizers);
}

}  // namespace quor::internal
