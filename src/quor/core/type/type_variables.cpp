#include <algorithm>
#include <span>

#include "quor/core/error/Error.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

/// Replaces the type variables of a generic by the arguments of one instantiation.
class type_binder {
public:
    /// `self` is what `@Self` becomes; empty to keep it.
    type_binder(object_value_class const& instantiation, Any self)
        : arguments_(instantiation.type_arguments()), self_(std::move(self)) {
        if (auto const* generic = instantiation.generic_class(); generic && generic->parameter_count() > 0)
            names_ = generic->members().parameter_names;
    }

    Type bind(Type const& type) const {
        if (type.isUnconstrained()) return type;
        recursion_guard const guard(recursive_operation::reflection, type.get(), this);
        if (guard.refused()) throw error_recursion();

        std::vector<Any> parts;
        for (Any const& part : type_parts_unsafe(type)) parts.push_back(bind_part(part));
        if (type.isDifference())
            return parts.size() == 2 ? type_single_unsafe(parts[0]).difference(type_single_unsafe(parts[1])) : type;
        return type.isIntersection() ? type_intersection_unsafe(parts) : type_union_of_unsafe(parts);
    }

private:
    Any bind_part(Any const& part) const {
        part_kind const kind = kind_of_part(part);
        if (kind == part_kind::variable) return bind_variable(as_handle<TypeVariable>(part));
        if (kind == part_kind::class_) return bind_class(part.object<object_value_class>());
        return kind == part_kind::type ? bind(as_handle<Type>(part)) : part;
    }

    Any bind_variable(TypeVariable const& variable) const {
        String const name = variable.name();
        for (size_t i = 0; i < std::min(names_.size(), arguments_.size()); ++i)
            if (names_[i] == name) return arguments_[i];
        return self_ && name == "Self" ? self_ : variable;
    }

    Class_Generic bind_class(object_value_class const& cls) const {
        if (!cls.generic_class()) return cls.handle();
        type_vector arguments;
        for (Type const& argument : cls.type_arguments()) arguments.push_back(bind(argument));
        return cls.generic_class()->instantiate(std::move(arguments)).unwrapOr(cls.handle());
    }

    std::span<String const> names_;
    std::span<Type const> const arguments_;
    Any const self_;
};

}  // namespace

bool internal::is_generic(Any const& part) {
    recursion_guard const guard(recursive_operation::reflection, part.get());
    if (guard.refused()) return false;
    if (auto const* cls = part.object_if<object_value_class>())
        return std::ranges::any_of(cls->type_arguments(), is_generic);
    if (kind_of_part(part) != part_kind::type) return kind_of_part(part) == part_kind::variable;
    return std::ranges::any_of(type_parts_unsafe(as_handle<Type>(part)), is_generic);
}

Type internal::bind_type_variables(Type const& type, object_value_class const& instantiation, Any const& self) {
    return type_binder(instantiation, self).bind(type);
}

}  // namespace quor
