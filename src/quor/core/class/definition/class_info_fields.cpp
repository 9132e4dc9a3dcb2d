#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/core/callable/closure.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/inspection/display.h"

namespace quor::internal {
namespace {

constexpr char const* kNoFieldsInExtension = "[{}::fields] Unable to add new fields from an extension.";

void take_attributes(field_info& field, Field const& descriptor) {
    field.doc = descriptor.doc();
    field.declared_type = Field::$_type.raw(descriptor);
    field.is_indexed = descriptor.isIndexed();
    field.initial_value = descriptor.initialValue();
    field.initializer = descriptor.initializer();
    if (Option<Integer> const index = descriptor.fixedIndex()) field.fixed_index = index.unwrap().value();
    if (Field::$_annotations.raw(descriptor)) {
        for (auto const& [key, value] : descriptor.annotations().object<object_value_hash_map>().copy_pairs_unsafe())
            field.annotations.emplace_back(key.asOr<String>(), value);
    }

    // Each instance gets a copy of its own of a mutable value.
    if (!field.initial_value || I_Immutable::cast(field.initial_value)) return;
    if (I_Cloneable const original = I_Cloneable::cast(field.initial_value)) {
        field.initializer = closure([original] { return original.deepClone(); });
        field.initial_value = {};
    }
}

/// A type that is still a text or a callable is not looked at.
bool is_runtime_only(Any const& declared) {
    if (!is_instance_of(declared, builtin_class::Type)) return false;
    auto const type = as_handle<Type>(declared);
    return !type.isUnconstrained() && type.conformsTo(I_RuntimeOnly::getType());
}

}  // namespace

template <DefClassEntries Kind>
Option<Error> class_info::read_fields(arguments items) {
    if (is_extension) return error(kNoFieldsInExtension);
    for (Any const& item : items) {
        auto const pair = named_pair(item);
        Option<Field> const descriptor = pair ? pair->second.as<Field>() : Option<Field>();
        String const field = descriptor ? pair->first : String::cast(item);
        if (!field) return error("[{}::fields] Expected field's declaration but found: {}.", display(item));
        if (Option<Error> failure = declare_field(Kind, field, descriptor)) return failure;
    }
    return {};
}

template Option<Error> class_info::read_fields<DefClassEntries::fields>(arguments);
template Option<Error> class_info::read_fields<DefClassEntries::fields_local>(arguments);
template Option<Error> class_info::read_fields<DefClassEntries::fields_persistent>(arguments);
template Option<Error> class_info::read_fields<DefClassEntries::fields_versioned>(arguments);

Option<Error> class_info::declare_field(DefClassEntries kind, String const& field, Option<Field> const& descriptor,
                                        bool holds_items) {
    if (is_extension) return error(kNoFieldsInExtension);
    if (field.isEmpty()) return error("[{}::fields] Expected non-empty field's name.");
    if (kind == DefClassEntries::fields_persistent && is_warning_enabled(WarningID::CLASS_PERSISTENT_FIELD_PUBLIC) &&
        !field.startsWith(u'_'))
        warning("[defclass] [{}::fields] The persistent field doesn't marked as private: {}."_string.arg(name, field));

    field_info& record = own_fields_.emplace_back(field);
    if (descriptor) take_attributes(record, descriptor.unwrap());
    record.holds_items = holds_items;
    record.is_local = kind == DefClassEntries::fields_local;
    record.is_versioned = kind == DefClassEntries::fields_versioned;
    record.is_persistent = kind != DefClassEntries::fields;

    if (!record.is_persistent || !is_runtime_only(record.declared_type)) return {};
    return error("[{}] Unable to use subtype of 'I_RuntimeOnly' with the persistent field: {}:{}.", field,
                 as_handle<Type>(record.declared_type).name());
}

Option<Error> class_info::collect_all_fields() {
    for (Class_Generic const& parent : parents)
        if (Option<Error> failure = inherit_fields(class_object(parent))) return failure;

    // Instances, subclasses and instantiations rely on the number of slots.
    if (extended_class && extended_class->is_layout_fixed() && members_.fields.size() > extended_class->field_count())
        return error(kNoFieldsInExtension);

    if (Option<Error> failure = place_fixed_fields()) return failure;
    for (field_info& field : own_fields_) {
        if (members_.field_indices.insert(field.name, static_cast<uint32_t>(members_.fields.size()))) {
            members_.fields.push_back(std::move(field));
        } else if (auto failure =
                       conflict("[{}] Field name '{}' already used in the parent class.", field.name.name())) {
            return failure;
        }
    }
    return {};
}

Option<Error> class_info::inherit_fields(object_value_class const& parent) {
    for (field_info const& field : parent.members().fields) {
        if (members_.field_indices.insert(field.name, static_cast<uint32_t>(members_.fields.size()))) {
            members_.fields.push_back(field);
        } else if (!is_unchecked &&
                   members_.fields[*members_.field_indices.find(field.name)].definer != field.definer) {
            return error("[{}] Field name '{}' already used in the parent class '{}'.", field.name.name(),
                         parent.name());
        }
    }
    return {};
}

Option<Error> class_info::place_fixed_fields() {
    auto const inherited = std::ssize(members_.fields);
    auto const count = std::ssize(own_fields_);

    // A swap can bring a fixed field to a position that the pass has left behind.
    bool moved = true;
    for (int64_t pass = 0; moved && pass < count; ++pass) {
        moved = false;
        for (field_info& field : own_fields_) {
            if (!field.fixed_index) continue;
            int64_t const index = *field.fixed_index;
            Option<Error> failure;
            if (index < 0 || index >= inherited + count) {
                failure = conflict(
                    "[{}] The field '{}' has fixed index {} that is out of range for the class with {} fields.",
                    field.name.name(), index, count);
            } else if (index < inherited) {
                failure = conflict("[{}] The field '{}' has fixed index {} that is already used by parent class.",
                                   field.name.name(), index);
            } else if (field_info& occupant = own_fields_[index - inherited]; occupant.fixed_index != index) {
                std::swap(field, occupant);
                moved = true;
            }
            if (failure) return failure;
        }
    }
    return {};
}

Option<Error> class_info::check_fixed_fields() const {
    bool any_fixed = false;
    for (int64_t slot = 0; field_info const& field : members_.fields) {
        if (field.fixed_index.value_or(slot) != slot)
            return error("[{}] The fixed field '{}' has index {}, but expected {}.", field.name.name(), slot,
                         *field.fixed_index);
        any_fixed |= field.fixed_index.has_value();
        ++slot;
    }
    if (any_fixed && (methods.all.contains(Any::$__fieldValue__) || methods.all.contains(Any::$__setFieldValue__)))
        return error(
            "[{}] Unable to use magic methods '__fieldValue__' and '__setFieldValue__' in class with fixed fields.");
    return {};
}

}  // namespace quor::internal
