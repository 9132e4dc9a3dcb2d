#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/support/recursion_guard.h"

namespace quor::internal {
namespace {

String instantiation_name(String const& generic, std::span<Type const> arguments) {
    std::string name = generic.toStdString() + '<';
    for (Type const& type : arguments) {
        if (&type != arguments.data()) name += ", ";
        name += type.name().viewUtf8();
    }
    return name + '>';
}

/// The instantiation of the parent that goes with these arguments of the generic derived from it.
Result<Class_Generic> instantiate_parent(generic_parent const& parent, type_vector const& arguments) {
    if (!parent.map_arguments) return class_object(parent.generic).instantiate(type_vector(arguments));

    auto const given = object_value_list::create(value_vector(arguments.begin(), arguments.end()), &Type::getType);
    auto const mapped = Result<List_Generic>::from(parent.map_arguments.unwrap()(given)).evaluate();
    if (mapped.isError()) return mapped.error();

    type_vector types;
    if (auto const list = raw_list_value(mapped)) {
        for (Any const& item : list->copy_and_load_items()) {
            auto const type = Result<Type>::from(item).evaluate();
            if (type.isError()) return type.error();
            types.push_back(type.unwrap());
        }
    }
    return class_object(parent.generic).instantiate(std::move(types));
}

}  // namespace

object_value_class::object_value_class(object_value_class& generic, type_vector&& arguments, String name)
    : object_value(kKind), name_(std::move(name)), generic_(&generic), type_arguments_(std::move(arguments)) {
    generic.keep_for_ever();
    generic.fix_layout();

    class_state const& source = generic.state();
    class_state state{.members = source.members,
                      .shares_members = true,
                      .builtin_mask = generic.own_mask_,
                      .field_count = source.field_count,
                      .finalized = source.finalized,
                      .property_slots = source.property_slots,
                      .field_initializers = source.field_initializers};
    for (Class_Generic const& ancestor : source.ancestors)
        if (!contains_object(source.parents_by_validators, ancestor)) state.add_ancestor(ancestor);
    for (Class_Generic const& parent : source.parents)
        if (!contains_object(source.parents_by_validators, parent)) state.add_parent(parent);
    state.parents.push_back(generic.handle());
    state.add_ancestor(generic.handle());

    if (Any factory = generic.factory()) values_.publish({.factory = std::move(factory)});
    overlay_.replace(generic.overlay_.copy());
    state_.publish(std::move(state));
}

Option<Error> object_value_class::derive_from_generic_parents() {
    for (generic_parent const& declared : members().generic_parents) {
        Result<Class_Generic> const instantiated = instantiate_parent(declared, type_arguments_);
        if (instantiated.isError()) return instantiated.error();

        object_value_class const& parent = instantiated.object<object_value_class>();
        change_state([&](class_state& state) {
            state.add_parent(parent.handle());
            for (Class_Generic const& ancestor : parent.ancestors())
                if (class_object(ancestor).generic_) state.add_ancestor(ancestor);
        });
        for (field_initializer const& entry : parent.state().field_initializers)
            set_field_initializer_unsafe(parent.members().fields[entry.index].name, entry.initializer);
    }
    return {};
}

Result<Class_Generic> object_value_class::instantiate(type_vector&& arguments) {
    int32_t const count = parameter_count();
    if (count == 0) return Error("Must be called for generic classes only: {}."_string.arg(name_));

    std::vector<Type> const& defaults = members().parameter_defaults;
    while (arguments.size() < defaults.size()) arguments.push_back(defaults[arguments.size()]);
    if (count > 0 && std::cmp_not_equal(count, arguments.size()))
        return Error("Parameters count mismatch: {}."_string.arg(name_));
    return instantiation_for(std::move(arguments), validation::binding);
}

Class_Generic object_value_class::instantiate_unsafe(type_vector&& arguments) {
    return instantiation_for(std::move(arguments), validation::advisory).unwrap();
}

Result<Class_Generic> object_value_class::instantiation_for(type_vector&& arguments, validation mode) {
    if (object_value_class const* known = instantiations_.find(arguments)) [[likely]]
        return known->handle();

    definition_guard const guard;
    if (object_value_class const* known = instantiations_.find(arguments)) return known->handle();

    // A validator may ask for the very class that it is validating.
    for (object_value_class const* pending : under_validation_)
        if (has_same_parameters(*pending, arguments)) return pending->handle();

    recursion_guard const depth(recursive_operation::definition);
    if (depth.refused()) return error_recursion();
    return make_instantiation(std::move(arguments), mode);
}

Result<Class_Generic> object_value_class::create_instance_unsafe(type_vector&& arguments, String name) {
    auto const made = make_object<object_value_class>(*this, std::move(arguments), std::move(name));
    if (Option<Error> const error = made->derive_from_generic_parents()) return error.unwrap();
    return made->handle();
}

Result<Class_Generic> object_value_class::make_instantiation(type_vector&& arguments, validation mode) {
    String name = instantiation_name(name_, arguments);
    Result<Class_Generic> created = create_instance_unsafe(std::move(arguments), std::move(name));
    if (created.isError()) return created;
    auto const made = as_handle<instance_ptr<object_value_class>>(std::move(created));

    // The validator of a parent may have made the same instantiation meanwhile.
    if (object_value_class const* known = instantiations_.find(made->type_arguments_)) return known->handle();

    under_validation_.push_front(&*made);
    Option<Error> const refusal = made->run_validators(mode);
    under_validation_.pop_front();
    if (refusal) return refusal.unwrap();

    made->keep_for_ever();
    made->settle_properties();
    instantiations_.insert(*made);
    return made->handle();
}

}  // namespace quor::internal
