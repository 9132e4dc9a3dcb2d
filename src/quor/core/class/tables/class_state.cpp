#include "quor/core/class/tables/class_state.h"

#include <algorithm>

#include "quor/core/class/object_value_class.h"

namespace quor::internal {

bool contains_object(std::span<Class_Generic const> classes, Any const& cls) noexcept {
    return std::ranges::find(classes, cls.get(), &Any::get) != classes.end();
}

bool class_state::add_ancestor(Class_Generic const& ancestor) {
    if (contains_object(ancestors, ancestor)) return false;
    ancestors.push_back(ancestor);
    for (object_value const* cls : {&class_object(ancestor), class_object(ancestor).generic_class()})
        if (cls && std::ranges::find(ancestor_set, cls) == ancestor_set.end()) ancestor_set.push_back(cls);
    return true;
}

void class_state::add_parent(Class_Generic const& parent) {
    if (!contains_object(parents, parent)) parents.push_back(parent);
    add_ancestor(parent);
    builtin_mask |= class_object(parent).builtin_mask();
}

}  // namespace quor::internal
