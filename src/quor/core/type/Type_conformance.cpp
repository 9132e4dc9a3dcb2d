// Conformance is decided from the parts of both sides. No predicate is tried on a sample value.

#include <algorithm>

#include "quor/builtins/lazy/Computed.h"
#include "quor/core/callable/closure.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;
using std::ranges::all_of;
using std::ranges::any_of;

namespace {

bool part_conforms_to_part(Any const& part, Any const& target);

bool try_custom_conformed_by(Any const& type, Any const& candidate) {
    borrowed<Any> const hook = constant_field(type, Type::$_conformed_by);
    return hook->is(object_kind::callable) && is_true_for(*hook, candidate);
}

/// T for the class `Computed<T>`.
Option<Type> lazy_value_type(Any const& cls) {
    return type_argument_of(cls.object<object_value_class>(), Computed_Generic::definition);
}

/// Every value of `type` is one of `target`, as far as the parts of `type` tell.
bool parts_conform_to(Type const& type, Any const& target) {
    if (type.isUnconstrained()) return type.isUntyped();
    value_vector const parts = type_parts_unsafe(type);
    auto const conforms = [&](Any const& part) { return part_conforms_to_part(part, target); };
    if (type.isIntersection()) return any_of(parts, conforms);
    if (type.isDifference()) return !parts.empty() && conforms(parts.front());
    return all_of(parts, conforms);
}

/// For a part that is a class or a predicate.
bool conforms_to_parts_of(Any const& part, Type const& target) {
    if (target.isUnconstrained()) return true;
    value_vector const targets = type_parts_unsafe(target);
    auto const conforms = [&](Any const& other) { return part_conforms_to_part(part, other); };
    if (target.isIntersection()) return all_of(targets, conforms);
    if (!target.isDifference()) return any_of(targets, conforms);
    return targets.size() == 2 && conforms(targets[0]) && !conforms(targets[1]) &&
           !part_conforms_to_part(targets[1], part);
}

bool class_conforms_to_class(Any const& part, Any const& target) {
    auto& base = target.object<object_value_class>();
    if (part.object<object_value_class>().is_or_derives_from(base)) return true;
    if (try_custom_conformed_by(base.typemask(), part)) return true;
    Option<Type> const computed = lazy_value_type(target);
    return computed && part_conforms_to_part(part, computed);
}

bool class_conforms_to_part(Any const& part, Any const& target) {
    // Any result may be an error.
    if (part.object<object_value_class>().has(builtin_class::Error)) return true;
    if (Option<Type> const computed = lazy_value_type(part); computed && part_conforms_to_part(computed, target))
        return true;

    part_kind const kind = kind_of_part(target);
    if (kind == part_kind::class_) return class_conforms_to_class(part, target);
    if (kind == part_kind::type) return conforms_to_parts_of(part, as_handle<Type>(target));
    return kind == part_kind::variable;
}

bool function_conforms_to_part(Any const& part, Any const& target) {
    if (auto const* cls = target.object_if<object_value_class>()) {
        Option<Type> const computed = lazy_value_type(target);
        return cls->has(builtin_class::TypeVariable) || (computed && part_conforms_to_part(part, computed));
    }
    if (kind_of_part(target) == part_kind::type) return conforms_to_parts_of(part, as_handle<Type>(target));
    return part.get() == target.get();
}

bool type_conforms_to_part(Type const& type, Any const& target) {
    switch (kind_of_part(target)) {
        case part_kind::class_:
        case part_kind::predicate: return parts_conform_to(type, target);
        case part_kind::value: return type.conformsTo(as_handle<TypeValue>(target));
        case part_kind::type: return type.conformsTo(as_handle<Type>(target));
        case part_kind::variable: return true;
        case part_kind::other: break;
    }
    return false;
}

bool value_conforms_to_part(Any const& value, Any const& target) {
    part_kind const kind = kind_of_part(target);
    if (kind == part_kind::class_) return is_matching_class(value, as_handle<Class_Generic>(target));
    if (kind == part_kind::type) return as_handle<Type>(target).matches(value);
    return compare_objects_value(value, kind == part_kind::value ? value_of_part(target) : target) == 0;
}

bool part_conforms_to_part(Any const& part, Any const& target) {
    recursion_guard const guard(recursive_operation::conformance, part.get(), target.get());
    if (guard.refused()) return false;

    switch (kind_of_part(part)) {
        case part_kind::class_: return class_conforms_to_part(part, target);
        case part_kind::predicate: return function_conforms_to_part(part, target);
        case part_kind::value: return value_conforms_to_part(value_of_part(part), target);
        case part_kind::type: return type_conforms_to_part(as_handle<Type>(part), target);
        case part_kind::variable: return true;
        case part_kind::other: break;
    }
    return false;
}

bool intersection_conforms_to_intersection(Type const& type, Type const& other) {
    return all_of(type_parts_unsafe(other), [&](Any const& target) { return parts_conform_to(type, target); });
}

}  // namespace

bool Type::conformsTo(Class_Generic const& cls) const { return parts_conform_to(*this, cls); }

bool Type::conformsTo(I_Callable<Boolean> const& predicate) const { return parts_conform_to(*this, predicate); }

bool Type::conformsTo(TypeValue const& value) const {
    Option<TypeValue> const own = toTypeValue();
    return own && compare_objects_value(value_of_part(own), value.value()) == 0;
}

bool Type::conformsTo(Type const& other) const {
    if (get() == other.get() || other.isUnconstrained()) return true;
    if (isUnconstrained()) return isUntyped();
    if (try_custom_conformed_by(other, *this)) return true;
    if (isIntersection() && other.isIntersection()) return intersection_conforms_to_intersection(*this, other);

    // The parts alone do not show that a difference, or a union that holds one, conforms to its equal.
    return parts_conform_to(*this, other) || ((isDifference() || isUnion()) && *this == other);
}

I_Callable<Boolean> Type::conformancePredicate(Class_Generic const& instantiation) {
    return closure([instantiation](Any const& candidate) {
        object_value_class const& wanted = class_object(instantiation);
        auto const* cls = candidate.object_if<object_value_class>();
        object_value_class const* found = cls ? find_instantiation(*cls, wanted.generic_class()) : nullptr;
        return found && std::ranges::equal(found->type_arguments(), wanted.type_arguments(),
                                           [](Type const& own, Type const& other) { return own.conformsTo(other); });
    });
}

object_value_class const* internal::find_instantiation(object_value_class const& cls,
                                                       object_value_class const* generic) noexcept {
    if (cls.generic_class() == generic) return &cls;
    for (Class_Generic const& ancestor : cls.ancestors())
        if (class_object(ancestor).generic_class() == generic) return &class_object(ancestor);
    return nullptr;
}

}  // namespace quor
