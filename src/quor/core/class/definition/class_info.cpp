/*
 * Builds the record of one class from its declarations, completes it with what the parents provide
 * and hands the finished tables to the class object. The declare functions fill the tables of own
 * members, collect_all merges ancestors, hooks, methods, class properties, fields and properties
 * in that order and stops at the first Error, and take_members moves the result out. This sequence
 * matters: collect_all moves own_fields into members.fields, so a field declared afterwards would
 * be missing from the class. An unchecked definition tolerates some clashes with the parents that
 * are otherwise reported.
 */
#include "quor/core/class/definition/class_info.h"

#include <algorithm>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/logging/logging.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/closure.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor::internal {
namespace {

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
    // The closure keeps the original and deep-clones it at each call. It replaces any initializer
    // taken above, and initial_value is emptied so that the closure is the only source.
    if (I_Cloneable const original = I_Cloneable::cast(field.initial_value)) {
        field.initializer = closure([original] { return original.deepClone(); });
        field.initial_value = {};
    }
}

/// A type that is still a text or a callable is not looked at.
bool is_runtime_only(Any const& declared) {
    if (!is_instance_of(declared, builtin_class::Type)) return false;
    auto const type = as_handle<Type>(declared);
    // An unconstrained type counts as usable, so declare_field accepts it for a persistent field.
    return !type.isUnconstrained() && type.conformsTo(I_RuntimeOnly::getType());
}

/// A new multimethod that has both as overloads. If `existing` is one, a class may be using it, so it is copied.
I_Callable_Generic merge_methods(String const& name, I_Callable_Generic const& existing,
                                 I_Callable_Generic const& added) {
    // Declaring the same multimethod again adds nothing, so no copy is made. A plain function goes
    // on, because it still has to be wrapped.
    if (existing.get() == added.get() && callable_if<object_value_multimethod>(existing)) return existing;

    I_Callable_Generic merged = empty_handle<I_Callable_Generic>();
    if (auto const* overloaded = callable_if<object_value_multimethod>(existing)) {
        merged = as_handle<I_Callable_Generic>(overloaded->clone());
        merged.setImportanceLevel(existing.importanceLevel());
    } else {
        merged = as_handle<I_Callable_Generic>(make_object<object_value_multimethod>());
        merged.object<object_value_multimethod>().add_function(existing);
        copy_annotations(existing, merged);
    }
    auto& multimethod = merged.object<object_value_multimethod>();
    multimethod.rename(name);
    multimethod.add_function(added);
    // The doc of the earlier declaration wins, and the added one is used only when that is empty.
    String const doc = doc_of(existing);
    multimethod.set_doc(doc.isEmpty() ? doc_of(added) : doc);
    copy_annotations(added, merged);
    return merged;
}

// Compares by object identity: own [a, b] and inherited [b, c] give [a, b, c]. Own hooks stay in
// front, and a hook reached through two parents is added once.
void append_new(callable_list& list, callable_list const& inherited) {
    for (I_Callable_Generic const& function : inherited)
        if (std::ranges::find(list, function.get(), &Any::get) == list.end()) list.push_back(function);
}

}  // namespace

// Name clashes are left to collect_all_fields, which knows the fields of the parents.
Option<Error> class_info::declare_field(DefClassEntries kind, String const& field, Option<Field> const& descriptor,
                                        bool holds_items) {
    if (is_extension) return error(kNoFieldsInExtension);
    if (field.isEmpty()) return error("[{}::fields] Expected non-empty field's name.");
    if (kind == DefClassEntries::fields_persistent && is_warning_enabled(WarningID::CLASS_PERSISTENT_FIELD_PUBLIC) &&
        !field.startsWith(u'_'))
        warning("[defclass] [{}::fields] The persistent field doesn't marked as private: {}."_string.arg(name, field));

    field_info& record = own_fields.emplace_back(field);
    if (descriptor) take_attributes(record, descriptor.unwrap());
    record.holds_items = holds_items;
    record.is_local = kind == DefClassEntries::fields_local;
    record.is_versioned = kind == DefClassEntries::fields_versioned;
    // Every kind but plain fields counts as persistent, so local and versioned fields also have to
    // pass the type test below.
    record.is_persistent = kind != DefClassEntries::fields;

    if (!record.is_persistent || !is_runtime_only(record.declared_type)) return {};
    return error("[{}] Unable to use subtype of 'I_RuntimeOnly' with the persistent field: {}:{}.", field,
                 as_handle<Type>(record.declared_type).name());
}

void class_info::declare_method(meta_method_untyped method, I_Callable_Generic const& function, Any const& overridden,
                                bool final) {
    // Only an `__init__` that overrides nothing and has the default importance is raised to
    // primary; any other level stays.
    if (overridden) {
        methods.redeclared.insert(method, as_handle<Class_Generic>(overridden));
    } else if (method == Any::$__init__ && function.importanceLevel() == kImportanceDefault) {
        function.setImportanceLevel(kImportancePrimary);
    }

    if (I_Callable_Generic* existing = methods.own.find(method)) {
        *existing = merge_methods(method.name(), *existing, function);
        // The merged multimethod has to go into both tables: take_members hands over `all`, which
        // would otherwise keep the earlier callable.
        methods.all.find(method)->value = *existing;
    } else {
        methods.declare(method, function);
    }
    // The flag is set but not cleared here, so one final overload makes the whole method final,
    // whichever comes first.
    if (final) methods.all.find(method)->is_final = true;
}

void class_info::declare_abstract_method(meta_method_untyped method, I_Callable_Generic const& placeholder) {
    // Other kinds of placeholder have no signature to ask for, so they are declared without a
    // warning.
    auto const* callable = placeholder.object_if<object_value_callable>();
    if (is_warning_enabled(WarningID::CLASS_ABSTRACT_METHOD_WITHOUT_SIGNATURE) && callable &&
        !callable->signature_stored() && method != Any::$__init__)
        warning("[defclass] [{}::{}] Abstract method without signature."_string.arg(name, method.name()));
    methods.declare_abstract(method, placeholder);
}

void class_info::declare_property(meta_property_untyped property, Property const& value, Any const& overridden) {
    properties.declare(property, value);
    if (overridden) properties.redeclared.insert(property, as_handle<Class_Generic>(overridden));
}

// Entries are compared by generic alone, so the first mapping stays and a later one for the same
// generic is dropped.
void class_info::declare_generic_parent(generic_parent const& parent) {
    auto const is_same_generic = [&](generic_parent const& entry) {
        return entry.generic.get() == parent.generic.get();
    };
    if (std::ranges::none_of(members.generic_parents, is_same_generic)) members.generic_parents.push_back(parent);
}

Option<Error> class_info::collect_all() {
    // Direct parents come first, in their declared order. If A and B both derive from Root, the
    // list is A, B, Root, with the shared ancestor once.
    ancestors = parents;
    for (Class_Generic const& handle : parents) {
        object_value_class const& parent = class_object(handle);
        for (Class_Generic const& ancestor : parent.ancestors())
            if (!contains_object(ancestors, ancestor)) ancestors.push_back(ancestor);
        // The four hook lists are merged by one rule through pointers to members. A new kind of
        // hook has to be listed here to be inherited.
        for (callable_list class_members::* hooks : {&class_members::finalizers, &class_members::post_initializers,
                                                     &class_members::validators, &class_members::watchers})
            append_new(members.*hooks, parent.members().*hooks);
    }

    if (Option<Error> failure = methods.collect_all()) return failure;
    methods.collect_all_abstract();
    if (Option<Error> failure = collect_all_class_properties()) return failure;
    if (Option<Error> failure = collect_all_fields()) return failure;
    if (Option<Error> failure = properties.collect_all()) return failure;
    properties.collect_all_abstract();
    return {};
}

Option<Error> class_info::collect_all_class_properties() {
    // A copy, because class_properties grows in the loop and an own property, which overrides
    // without comparison, could no longer be told from an inherited one.
    auto const own = class_properties;
    for (Class_Generic const& handle : parents) {
        object_value_class const& parent = class_object(handle);
        if (!parent.has_dynamic_properties()) continue;

        for (auto const& [key, value] :
             parent.dynamic_properties().object<object_value_hash_map>().copy_pairs_unsafe()) {
            meta_property_untyped const property = as_handle<String>(key);
            if (own.contains(property) || !parent.find_property(property)) continue;
            // The first parent to supply a property wins. A later one has to hold an equal value:
            // 5 and 5 pass, 5 and 6 are an Error unless the definition is unchecked.
            if (class_properties.insert(property, as_handle<Property>(value))) continue;
            if (!is_unchecked && compare_objects_value(*class_properties.find(property), value) != 0)
                return error("[{}] Class property '{}' found in some parents but not overridden.", key);
        }
    }
    return {};
}

Option<Error> class_info::collect_all_fields() {
    for (Class_Generic const& parent : parents)
        if (Option<Error> failure = inherit_fields(class_object(parent))) return failure;

    // Instances, subclasses and instantiations rely on the number of slots.
    if (extended_class && extended_class->is_layout_fixed() && members.fields.size() > extended_class->field_count())
        return error(kNoFieldsInExtension);

    // Must run after the inheritance, because fixed indices count inherited slots, and before the
    // loop, because the order of own_fields becomes the order of the slots.
    if (Option<Error> failure = place_fixed_fields()) return failure;
    for (field_info& field : own_fields) {
        // The index is the size before the push, which is the slot the field is about to get. A
        // refused insert means that the name is taken, and an unchecked definition then leaves
        // this record out.
        if (members.field_indices.insert(field.name, static_cast<uint32_t>(members.fields.size()))) {
            members.fields.push_back(std::move(field));
        } else if (auto failure =
                       conflict("[{}] Field name '{}' already used in the parent class.", field.name.name())) {
            return failure;
        }
    }
    return {};
}

Option<Error> class_info::inherit_fields(object_value_class const& parent) {
    for (field_info const& field : parent.members().fields) {
        // A name that is already present is accepted when both records have the same definer: it
        // is one field reached through two parents, and it keeps one slot.
        if (members.field_indices.insert(field.name, static_cast<uint32_t>(members.fields.size()))) {
            members.fields.push_back(field);
        } else if (!is_unchecked && members.fields[*members.field_indices.find(field.name)].definer != field.definer) {
            return error("[{}] Field name '{}' already used in the parent class '{}'.", field.name.name(),
                         parent.name());
        }
    }
    return {};
}

Option<Error> class_info::place_fixed_fields() {
    // Fixed indices count from the first inherited slot. With 3 inherited and 2 own fields, index
    // 4 means own_fields[1], index 2 belongs to a parent and index 5 is out of range.
    auto const inherited = std::ssize(members.fields);
    auto const count = std::ssize(own_fields);

    // A swap can bring a fixed field to a position that the pass has left behind.
    bool moved = true;
    // With nothing inherited, [a, b fixed at 2, c fixed at 0] becomes [a, c, b] in the first pass
    // and [c, a, b] in the second; the third moves nothing. The limit on passes guarantees an end.
    for (int64_t pass = 0; moved && pass < count; ++pass) {
        moved = false;
        for (field_info& field : own_fields) {
            if (!field.fixed_index) continue;
            int64_t const index = *field.fixed_index;
            Option<Error> failure;
            if (index < 0 || index >= inherited + count) {
                // In an unchecked definition conflict gives no Error, and the field stays where it
                // is.
                failure = conflict(
                    "[{}] The field '{}' has fixed index {} that is out of range for the class with {} fields.",
                    field.name.name(), index, count);
            } else if (index < inherited) {
                failure = conflict("[{}] The field '{}' has fixed index {} that is already used by parent class.",
                                   field.name.name(), index);
            } else if (field_info& occupant = own_fields[index - inherited]; occupant.fixed_index != index) {
                std::swap(field, occupant);
                moved = true;
            }
            if (failure) return failure;
        }
    }
    return {};
}

class_members class_info::take_members(object_value_class& cls) {
    // Definers are assigned before the tables are moved out below, while they still hold the
    // entries.
    methods.assign_definer(cls);
    properties.assign_definer(cls);
    // Inherited records bring their definer along, so an empty one marks a field of this
    // definition. inherit_fields relies on it when a subclass meets the same field twice.
    for (field_info& field : members.fields)
        if (!field.definer) field.definer = &cls;

    members.methods = std::move(methods.all);
    members.abstract_methods = std::move(methods.abstract);
    members.properties = std::move(properties.all);
    members.abstract_properties = std::move(properties.abstract);
    // A data member is not moved implicitly on return, so without std::move the tables would be
    // copied.
    return std::move(members);
}

bool class_info::derives_from(object_value_class const& cls) const noexcept {
    // An instantiation among the ancestors also counts for its generic. The list is complete only
    // after collect_all.
    return std::ranges::any_of(ancestors, [&](Class_Generic const& ancestor) {
        return ancestor.get() == &cls || class_object(ancestor).generic_class() == &cls;
    });
}

void class_info::warning(String const& text) {
    log_warning(text);
    warnings.push_back(text);
}

}  // namespace quor::internal
