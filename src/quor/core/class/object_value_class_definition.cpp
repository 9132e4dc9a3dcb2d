#include <algorithm>
#include <utility>

#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

/// What only a class's first definition must give: an extension keeps each unless it gives its own.
void keep_declarations(class_members& extended, class_members const& before) {
    extended.doc = before.doc;
    extended.parameter_names = before.parameter_names;
    if (!extended.type_mask_function) extended.type_mask_function = before.type_mask_function;
    if (extended.parameter_defaults.empty()) extended.parameter_defaults = before.parameter_defaults;

    std::vector<generic_parent> const added = std::exchange(extended.generic_parents, before.generic_parents);
    for (generic_parent const& parent : added) {
        std::erase_if(extended.generic_parents,
                      [&](generic_parent const& old) { return old.generic.get() == parent.generic.get(); });
        extended.generic_parents.push_back(parent);
    }
}

}  // namespace

object_value_class::transaction::transaction(object_value_class& cls)
    : class_(cls), previous_(&cls.state()), previous_values_(cls.values_.get()), overlay_(cls.overlay_.copy()) {
    annotation_slot(annotations_lock_, annotations_).copy_from(cls.own_annotations());
}

object_value_class::transaction::~transaction() {
    if (!previous_) return;
    class_.overlay_.replace(std::move(overlay_));  // First, so that a reader misses no property.
    class_.state_.revert_to(*previous_);
    class_.values_.revert_to(previous_values_);
    class_.own_annotations().replace(std::move(annotations_));
}

void object_value_class::transaction::commit() {
    class_state const& current = class_.state();
    auto const for_each_new_parent = [&](auto const& change) {
        for (Class_Generic const& parent : current.parents) {
            if (contains_object(previous_->parents, parent) || contains_object(current.parents_by_validators, parent))
                continue;
            spin_guard const guard(parent.get()->lock());
            change(class_object(parent));
        }
    };

    // Room first, so that all the parents learn of the class or none does.
    for_each_new_parent([](object_value_class& parent) {
        if (size_t const count = parent.children_.size(); count == parent.children_.capacity())
            parent.children_.reserve(2 * count + 1);
    });
    for_each_new_parent([this](object_value_class& parent) {
        parent.fix_layout();
        parent.children_.emplace_back(&class_);
    });
    previous_ = nullptr;
}

void object_value_class::init_from(class_info& definition) {
    class_state state = this->state();
    class_members members = definition.take_members(*this);
    if (definition.is_extension) {
        keep_declarations(members, *state.members);
    } else {
        state.parameter_count = definition.parameters_count;
    }
    state.finalized |= definition.is_finalized;
    state.importance = definition.importance.value_or(state.importance);
    state.field_count = static_cast<uint32_t>(members.fields.size());

    state.ancestors.clear();
    state.ancestors.reserve(definition.ancestors.size());
    state.ancestor_set.reserve(definition.ancestors.size());
    for (Class_Generic const& ancestor : definition.ancestors)
        if (ancestor.get() != this) state.add_ancestor(ancestor);
    for (Class_Generic const& parent : definition.parents)
        if (parent.get() != this) state.add_parent(parent);

    for (auto const& [name, value] : definition.annotations) own_annotations().set(name, value);

    // The new tables hold what the overlay did. It goes last, so that a reader misses no property.
    adopt_members(state, std::move(members), overlay_use::ignored);
    state_.publish(std::move(state));
    overlay_.replace({});
}

Option<Error> object_value_class::run_validators(validation mode) noexcept {
    for (I_Callable_Generic const& validator : members().validators) {
        Result<Any> const verdict = validator(handle());
        if (verdict.isError() && (mode == validation::binding || BadAlloc::is_the_instance(verdict)))
            return verdict.error();
    }
    return {};
}

bool object_value_class::update_from_parent(object_value_class const& parent, class_members const& before) {
    class_state state = this->state();
    if (state.shares_members && state.members == &parent.members()) return true;

    bool changed = false;
    for (Class_Generic const& ancestor : parent.ancestors()) {
        // The validators decide for each instantiation anew.
        if (generic_ == &parent && contains_object(parent.state().parents_by_validators, ancestor)) continue;
        if (!state.add_ancestor(ancestor)) continue;
        state.builtin_mask |= class_object(ancestor).builtin_mask();
        changed = true;
    }

    if (state.shares_members) {
        state.members = &parent.members();
        cache_properties(state, overlay_use::consulted);
    } else {
        class_info inherited(/*extension=*/true, /*generic=*/false, /*unchecked=*/true);
        inherited.parents.push_back(parent.handle());
        class_members members = *state.members;
        changed |= inherited.methods.follow_parent(members, before);
        changed |= inherited.properties.follow_parent(members, before);
        if (!changed) return false;
        adopt_members(state, std::move(members), overlay_use::consulted);
    }
    state_.publish(std::move(state));
    return true;
}

}  // namespace quor::internal
