#include "quor/core/class/tables/class_members.h"

#include <algorithm>
#include <utility>

#include "quor/builtins/members/accessors.h"
#include "quor/core/callable/object_value_callable.h"

namespace quor::internal {
namespace {

template <size_t... Slots>
constexpr std::array<method_key, sizeof...(Slots)> method_slot_keys(std::index_sequence<Slots...>) {
    return {method_key(kMethodSlots[Slots])...};
}

constinit auto const kSlotKeys = method_slot_keys(std::make_index_sequence<std::size(kMethodSlots)>());

bool is_independent(I_Callable_Generic const& accessor) { return accessor && accessor.isIndependent(); }

}  // namespace

property_accessors::property_accessors(Property const& property)
    : functions_{property.getter(), as_handle<I_Callable_Generic>(property.setter())},
      independent_{is_independent(functions_[kGetter]), is_independent(functions_[kSetter])} {}

void stop_counting(I_Callable_Generic const& function) noexcept {
    if (auto* const callable = function.object_if<object_value_callable>()) return callable->stop_counting();
    if (function) function.get()->make_static();
}

void class_members::build_caches() {
    methods.shrink_to_fit();
    properties.shrink_to_fit();
    fields.shrink_to_fit();

    accessors_.clear();
    accessors_.reserve(properties.size());
    for (auto const& [name, property] : properties) accessors_.emplace_back(property.value);
    cache_methods();
    cache_fields();
    collect_getters();
}

void class_members::stop_counting_functions() const noexcept {
    for (auto const& [name, method] : methods) stop_counting(method.value);
    for (property_accessors const& accessors : accessors_)
        for (accessor_role const role : {kGetter, kSetter}) stop_counting(accessors[role].function);
}

void class_members::cache_methods() {
    for (method_key const& key : kSlotKeys) {
        uint32_t const position = methods.position_of(key);
        method_slots_[key.slot()] =
            position && !is_abstract_callable(methods.at_position(position).value) ? position : 0;
    }
}

void class_members::cache_fields() {
    auto const items = std::ranges::find(fields, true, &field_info::holds_items);
    items_slot = items == fields.end() ? -1 : static_cast<int32_t>(items - fields.begin());
    intercepts_fields = method_slots_[Any::$__fieldValue__.slot()] || method_slots_[Any::$__setFieldValue__.slot()];
}

void class_members::collect_getters() {
    if (fields.empty()) return;
    for (field_info& field : fields) {
        field.getter_methods.clear();
        field.getter_properties.clear();
    }

    auto const read_by = [this](Any const& getter) -> field_info* {
        auto const name = field_read_by(getter);
        uint32_t const* slot = name ? field_indices.find(*name) : nullptr;
        return slot ? &fields[*slot] : nullptr;
    };
    for (auto const& [name, method] : methods)
        if (field_info* field = read_by(method.value)) field->getter_methods.push_back(name);
    for (auto const& [name, property] : properties)
        if (field_info* field = read_by((*accessors_of(name))[kGetter].function))
            field->getter_properties.push_back(name);
}

}  // namespace quor::internal
