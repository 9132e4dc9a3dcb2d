#include <algorithm>
#include <utility>

#include "quor/builtins/members/accessors.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

template <size_t... Slots>
constexpr std::array<property_key, sizeof...(Slots)> property_slot_keys(std::index_sequence<Slots...>) {
    return {property_key(kPropertySlots[Slots])...};
}

constinit auto const kSlotKeys = property_slot_keys(std::make_index_sequence<std::size(kPropertySlots)>());
constexpr int kClassSlot = slot_of(kPropertySlots, "__class__");
constexpr int kHashSlot = slot_of(kPropertySlots, "__hash__");

void cache_getter(class_state& state, int slot, stored_function const& getter) {
    // A class that finds its own methods, or presents another class, must be asked for the others by name.
    bool const cacheable =
        slot == kClassSlot || slot == kHashSlot ||
        (!state.property_slots[kClassSlot].function && !state.members->methods.contains(Any::$__method__));
    state.property_slots[slot] =
        cacheable && !is_abstract_callable(getter.function) ? cached_getter{getter.function} : cached_getter();
}

template <class Table, class Name>
auto const* value_in(Table const& table, Name name) noexcept {
    auto const* member = table.find(name);
    return member ? &member->value : nullptr;
}

template <class Table, class Name>
object_value_class* definer_in(Table const& implemented, Table const& abstract, Name name) noexcept {
    auto const* member = implemented.find(name);
    if (!member) member = abstract.find(name);
    return member ? member->definer : nullptr;
}

}  // namespace

I_Callable_Generic const* object_value_class::find_abstract_method(meta_method_untyped name) const noexcept {
    return value_in(members().abstract_methods, name);
}

Property const* object_value_class::find_abstract_property(meta_property_untyped name) const noexcept {
    return value_in(members().abstract_properties, name);
}

Property object_value_class::find_property(meta_property_untyped name) const noexcept {
    return overlay_.steadily([&] {
        if (auto const added = overlay_.find(name)) return added->member.value;
        Property const* property = value_in(members().properties, name);
        return property ? *property : empty_handle<Property>();
    });
}

stored_function object_value_class::find_accessor(meta_property_untyped name, accessor_role role) const noexcept {
    return overlay_.steadily([&] {
        if (auto const added = overlay_.find(name)) return added->accessors[role];
        property_accessors const* accessors = members().accessors_of(name);
        return accessors ? (*accessors)[role] : stored_function();
    });
}

stored_function object_value_class::find_property_getter(meta_property_untyped name) const noexcept {
    return find_accessor(name, kGetter);
}

stored_function object_value_class::find_property_setter(meta_property_untyped name) const noexcept {
    return find_accessor(name, kSetter);
}

object_value_class* object_value_class::defining_class_of_method(meta_method_untyped name) const noexcept {
    return definer_in(members().methods, members().abstract_methods, name);
}

object_value_class* object_value_class::defining_class_of_property(meta_property_untyped name) const noexcept {
    return overlay_.steadily([&] {
        auto const added = overlay_.find(name);
        return added ? added->member.definer : definer_in(members().properties, members().abstract_properties, name);
    });
}

bool object_value_class::is_method_final(meta_method_untyped name) const noexcept {
    auto const* method = members().methods.find(name);
    return method && method->is_final;
}

property_table object_value_class::properties() const {
    return overlay_.steadily([this] {
        property_overlay::table const later = overlay_.copy();
        property_table all = members().properties;
        for (auto const& [name, added] : later) all.assign(name, added.member);
        return all;
    });
}

void object_value_class::adopt_members(class_state& state, class_members&& members, overlay_use overlay) {
    class_members& snapshot = snapshots_.emplace_front(std::move(members));
    snapshot.build_caches();
    if (is_static()) snapshot.stop_counting_functions();
    state.members = &snapshot;
    state.shares_members = false;
    cache_properties(state, overlay);
}

void object_value_class::cache_properties(class_state& state, overlay_use overlay) const {
    auto const refill = [&](property_key const& key) {
        auto const added = overlay == overlay_use::consulted ? overlay_.find(key) : std::nullopt;
        property_accessors const* accessors = added ? &added->accessors : state.members->accessors_of(key);
        cache_getter(state, key.slot(), accessors ? (*accessors)[kGetter] : stored_function());
    };
    refill(kSlotKeys[kClassSlot]);
    std::ranges::for_each(kSlotKeys, refill);
}

void object_value_class::change_method(meta_method_untyped name, class_member<I_Callable_Generic> method) {
    if (state().shares_members) return;
    class_members const& before = members();
    class_members changed = before;
    changed.methods.assign(name, std::move(method));
    change_state([&](class_state& state) { adopt_members(state, std::move(changed), overlay_use::consulted); });
    for (object_value_class* instantiation : instantiations()) instantiation->update_from_parent(*this, before);
}

void object_value_class::set_parameter_defaults(std::vector<Type> defaults) {
    change_state([&](class_state& state) {
        class_members changed = members();
        changed.parameter_defaults = std::move(defaults);
        adopt_members(state, std::move(changed), overlay_use::consulted);
    });
}

void object_value_class::add_class_method_unsafe(meta_method_untyped name, object_value_class* definer,
                                                 I_Callable_Generic method) {
    definition_guard const guard;
    if (!find_method(name)) change_method(name, {std::move(method), definer});
}

void object_value_class::patch_method_unsafe(meta_method_untyped name, I_Callable_Generic const& method) {
    definition_guard const guard;
    if (auto const* present = members().methods.find(name))
        change_method(name, {method, present->definer, present->is_final});
}

void object_value_class::add_class_property_unsafe(meta_property_untyped name, object_value_class* definer,
                                                   Property const& property) {
    definition_guard const guard;
    if (find_property(name)) return;
    class_member<Property> const member{property, definer};
    overlay_.assign(name, {member, property_accessors(property)});
}

void object_value_class::patch_property_unsafe(meta_property_untyped name, Property const& property) {
    definition_guard const guard;
    if (!find_property(name)) return;
    property_accessors const accessors(property);
    overlay_.assign(name, {{property, defining_class_of_property(name)}, accessors});
    if (int const slot = slot_of(kPropertySlots, name.view()); slot != kNoSlot)
        change_state([&](class_state& state) { cache_getter(state, slot, accessors[kGetter]); });
}

}  // namespace quor::internal
