#include <algorithm>

#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"

namespace quor::internal {
namespace {

/// Whether a call with that many arguments leaves no parameter without a value.
bool is_satisfied_by(I_Callable_Generic const& function, int32_t arguments) {
    return function.requiredParameterCount() <= arguments;
}

/// The function, or the first of its overloads, that needs no argument; else empty.
Any without_arguments(I_Callable_Generic const& function) {
    auto const* multimethod = callable_if<object_value_multimethod>(function);
    if (!multimethod) return is_satisfied_by(function, 0) ? Any(function) : Any();
    for (Any const& overload : multimethod->functions())
        if (is_satisfied_by(as_handle<I_Callable_Generic>(overload), 0)) return overload;
    return {};
}

bool is_independent_initializer(I_Callable_Generic const& initializer) {
    return initializer.is(object_kind::class_) || without_arguments(initializer);
}

Any implied_initial_value(object_value_class const& cls) {
    if (cls.default_value()) return cls.default_value();
    if (cls.origin() == &Error::definition) return Error::unknown();
    return {};
}

/// What makes an instance of the class without arguments; empty when nothing does.
Any implied_initializer(object_value_class const& cls) {
    if (cls.is_abstract()) return {};
    if (I_Callable_Generic const factory = cls.factory()) {
        if (!factory.is(object_kind::callable)) return {};
        Any overload = without_arguments(factory);
        return overload || !is_satisfied_by(factory, 0) ? overload : Any(factory);
    }
    I_Callable_Generic const* init = cls.method_slot(Any::$__init__);
    return !init || is_satisfied_by(*init, init->isIndependent() ? 0 : 1) ? Any(cls.handle()) : Any();
}

field_initializer initializer_for(uint32_t slot, Any const& function, object_value_class const* implied_by = nullptr) {
    auto const callable = as_handle<I_Callable_Generic>(function);
    return {slot, callable, implied_by || is_independent_initializer(callable), implied_by};
}

/// The class that makes the instances of the Type; null when there is no single one. For a generic it is the class with
/// the default type arguments, because a call of the generic itself gives a class and no instance.
object_value_class const* single_class_of(Option<Type> const& type) {
    auto* const cls = type ? type.unwrap().toClass().object_if<object_value_class>() : nullptr;
    if (!cls || cls->parameter_count() == 0) return cls;
    return unless_out_of_memory(cls->instantiate({})).object_if<object_value_class>();
}

fields_initialization plan_initialization(class_state const& state, std::vector<field_type_cell> const& types) {
    fields_initialization plan{{}, state.field_initializers};
    for (field_info const& field : state.members->fields) {
        auto const slot = static_cast<uint32_t>(plan.initial_values.size());
        Any value = field.initial_value;
        Any initializer = field.initializer;

        object_value_class const* implied_by = value || initializer ? nullptr : single_class_of(types[slot].resolve());
        if (implied_by) value = implied_initial_value(*implied_by);
        if (implied_by && !value) initializer = implied_initializer(*implied_by);

        // What an instantiation has been given replaces its generic's initialiser.
        bool const replaced =
            state.shares_members && std::ranges::count(state.field_initializers, slot, &field_initializer::index) > 0;
        if (initializer && !replaced) plan.initializers.push_back(initializer_for(slot, initializer, implied_by));
        plan.initial_values.push_back(std::move(value));
    }
    return plan;
}

Any first_value(field_initializer const& entry, Any const& self) {
    if (!entry.implied_by) return entry.independent ? entry.initializer() : entry.initializer(self);

    // A field typed with a class that is being constructed stays empty, or the construction would never end.
    recursion_guard const guard(recursive_operation::construction, entry.implied_by);
    return guard.refused() ? Any() : entry.initializer();
}

}  // namespace

object_value_class* object_value_class::defining_class_of_field(meta_field_untyped name) const noexcept {
    class_members const& all = members();
    uint32_t const* slot = all.field_indices.find(name);
    return slot ? all.fields[*slot].definer : nullptr;
}

Option<Type> object_value_class::field_type(uint32_t slot) const { return field_types(state()).at(slot).resolve(); }

std::vector<field_type_cell> const& object_value_class::field_types(class_state const& state) const {
    return state.field_types.get([&] {
        std::vector<field_type_cell> types;
        types.reserve(state.members->fields.size());
        for (field_info const& field : state.members->fields)
            types.emplace_back(field.declared_type, find_instantiation(*this, field.definer));
        return types;
    });
}

fields_initialization const& object_value_class::fields_initialization_info() const {
    class_state const& current = state();
    return current.initialization.get([&] { return plan_initialization(current, field_types(current)); });
}

void object_value_class::set_field_initializer_unsafe(meta_field_untyped field, I_Callable_Generic const& initializer) {
    int32_t const slot = find_field(field);
    if (slot < 0) return;
    field_initializer const entry = initializer_for(static_cast<uint32_t>(slot), initializer);
    change_state([&](class_state& state) {
        auto const present = std::ranges::find(state.field_initializers, entry.index, &field_initializer::index);
        if (present == state.field_initializers.end()) {
            state.field_initializers.push_back(entry);
        } else {
            *present = entry;
        }
    });
}

void init_fields(object_value_class& cls, Any const& self, object_value_instance& instance) {
    fields_initialization const& info = cls.fields_initialization_info();
    for (uint32_t slot = 0; slot < info.initial_values.size(); ++slot)
        instance.initilize_field_unsafe(slot, info.initial_values[slot]);
    if (info.initializers.empty()) return;

    // An initialiser may hand the instance to another thread, so its result is stored under the lock.
    recursion_guard const under_construction(recursive_operation::construction, &cls);
    for (field_initializer const& entry : info.initializers)
        instance.exchange_field(entry.index, unless_out_of_memory(first_value(entry, self)));
}

}  // namespace quor::internal
