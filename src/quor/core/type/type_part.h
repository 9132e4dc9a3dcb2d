#pragma once

#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/TypeValue.h"

// What the sources of the type system share about the parts of a Type.

namespace quor::internal {

enum class part_kind : uint8_t { class_, predicate, value, type, variable, other };

/// Judges the object itself: nothing is unwrapped and no prototype is asked.
inline part_kind kind_of_part(Any const& part) noexcept {
    if (part.is(object_kind::class_)) return part_kind::class_;
    if (is_instance_of(part, builtin_class::Type)) return part_kind::type;
    if (part.is(object_kind::callable) || is_instance_of(part, builtin_class::I_Callable)) return part_kind::predicate;
    if (is_instance_of(part, builtin_class::TypeValue)) return part_kind::value;
    return is_instance_of(part, builtin_class::TypeVariable) ? part_kind::variable : part_kind::other;
}

/// What a field of the Type holds that never changes. All threads use the same Types, and would wait for each other at
/// a lock or a count of references.
inline borrowed<Any> constant_field(Any const& type, fixed_field_key const& field) noexcept {
    // A script's class may only present itself as Type: its instances have other fields, which can change.
    auto const* instance = type.object_if<object_value_instance>();
    bool const is_type = instance && instance->class_value().has(builtin_class::Type);
    return borrowed<Any>(is_type ? instance->slots_unsafe()[field.index()].get() : nullptr);
}

/// The only part of the Type; empty when it has none or several.
Any only_part(Type const& type);

/// The value of a part that is a TypeValue.
inline Any value_of_part(Any const& part) { return TypeValue::$_value.raw(part); }

/// The hash by which tables find a Type.
uint64_t table_hash_of_type(Any const& type);

/// Whether the callable gives TRUE for the value.
inline bool is_true_for(Any const& callable, Any const& value) noexcept {
    return borrowed<I_Callable_Generic>(callable.get())->call({&value, 1}).isTrue();
}

/// Whether the value itself belongs to the Type, and not only a prototype of it.
inline bool holds_for(Type const& type, Any const& value) noexcept {
    borrowed<Any> const test = constant_field(type, Type::$_predicate);
    return test->is(object_kind::callable) && is_true_for(*test, value);
}

/// Whether the class is the native generic or an instantiation of it. Asking does not define the generic.
inline bool is_made_from(object_value_class const& cls, native_class const& generic) noexcept {
    return (cls.generic_class() ? *cls.generic_class() : cls).origin() == &generic;
}

/// The first type argument, if the class is an instantiation of the native generic.
inline Option<Type> type_argument_of(object_value_class const& cls, native_class const& generic) {
    if (!is_made_from(cls, generic) || cls.type_arguments().empty()) return {};
    return cls.type_arguments().front();
}

/// True for the classes `None` and `Undefined`.
bool is_absence_class(object_value_class const& cls) noexcept;

/// The class itself, else its first ancestor, that is an instantiation of `generic`; null when there is none.
object_value_class const* find_instantiation(object_value_class const& cls, object_value_class const* generic) noexcept;

/// Whether a type variable occurs anywhere in the part.
bool is_generic(Any const& part);

/// The Type with the type arguments of the instantiation in place of its generic's type variables. `@Self` becomes
/// `self`, or stays when that is empty.
Type bind_type_variables(Type const& type, object_value_class const& instantiation, Any const& self);

}  // namespace quor::internal
