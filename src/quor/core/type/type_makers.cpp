#include "quor/core/type/type_makers.h"

#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

bool is_anything(Any const&) noexcept { return true; }

/// One of the Types that exist once in a process.
Type const& shared_type(once<Type>& cell, char const* name, type_description (*describe)()) {
    return cell.get(name, [&] {
        type_description description = describe();
        description.name = String(name);
        return make_type(description);
    });
}

Type make_plain_class_type(Class_Generic const& cls) {
    return make_class_type(cls, closure([cls](Any const& value) { return kind_of(value, cls); }));
}

Type type_class(Class_Generic const& cls) {
    if (!cls) return type_void();
    if (Any type = class_object(cls).typemask()) return as_handle<Type>(std::move(type));
    return as_handle<Type>(class_object(cls).offer_typemask(make_plain_class_type(cls)));
}

Type type_callable(I_Callable_Generic const& function) {
    if (function.is(object_kind::callable)) return make_type({.predicate = function, .parts = {function}});
    return make_type({.predicate = closure([function](Any const& value) { return is_true_for(function, value); }),
                      .parts = {function}});
}

Type type_value(TypeValue const& part) {
    auto const is_equal = [only = part.value()](Any const& value) { return compare_objects_value(value, only) == 0; };
    return make_type({.predicate = closure(is_equal), .parts = {part}, .flags = type_flags_t::TypeValue});
}

Type type_variable(TypeVariable const& variable) {
    return make_type({.predicate = make_constant_callable(false),
                      .parts = {variable},
                      .flags = type_flags_t::TypeVariable,
                      .name = variable.name()});
}

}  // namespace

Type::Type(Class_Generic const& cls) : Type(type_class(cls)) {}

Type::Type(I_Callable<Boolean> const& predicate) : Type(type_callable(predicate)) {}

Type::Type(TypeValue const& value) : Type(type_value(value)) {}

Type::Type(TypeVariable const& variable) : Type(type_variable(variable)) {}

Type const& Any::getType() {
    static constinit once<Type> cell;
    return shared_type(cell, "Any", []() -> type_description {
        return {.predicate = closure<&is_anything>(),
                .flags = type_flags_t::Any,
                .doc =
                    "Unconstrained type that matches any value.\n\n**C++**\n\n"
                    "Wrapper around Quor objects with smart pointer semantics (intrusive ref-counting).\n"
                    "Provides access to properties, methods, and fields.\n\n"
                    "Specialized wrappers (Boolean, Integer, String, etc.) add static typing and implicit "
                    "conversions.\nUse WeakRef to break reference cycles."_string};
    });
}

Type const& Untyped::getType() {
    static constinit once<Type> cell;
    return shared_type(cell, "Untyped", []() -> type_description {
        return {.predicate = closure<&is_anything>(),
                .flags = type_flags_t::Untyped,
                .doc =
                    "Special type to use with untyped languages (like JavaScript or Python).\n"
                    "Here we cannot declare, for example, I_Callable<String> or I_Sequence<Integer>. But we need "
                    "to create such values for function arguments. So the solution is mark such values as untyped.\n"
                    "Another purpose is to use it for function parameters that refer to a dynamic type that doesn't "
                    "have a C++ class wrapper. Or to avoid recursion when defining types.In such cases, it is "
                    "necessary to specify the type as 'Untyped' and, if possible, provide the type as a "
                    "string."_string};
    });
}

Type const& internal::type_void() {
    static constinit once<Type> cell;
    return shared_type(cell, "Void", []() -> type_description { return {.predicate = make_constant_callable(false)}; });
}

Type internal::make_type(type_description const& description) {
    // Frozen, because scripts can reach the list through the field.
    auto const parts = object_value_list::create(value_vector(description.parts), &TypePart::getType);
    parts->freeze();

    auto const type = as_handle<Type>(Type::definition.allocate());
    Type::$_predicate.store(type, description.predicate);
    Type::$_parts.store(type, parts);
    Type::$_flags.store(type, static_cast<int>(description.flags));
    Type::$_name.store(type, description.name);
    Type::$_doc.store(type, description.doc);
    Type::$_conformed_by.store(type, description.conformed_by);
    return type;
}

Type internal::make_predicate_type(I_Callable_Generic const& predicate, String name, Option<String> doc) {
    predicate.object<object_value_callable>().rename(std::move(name));
    return make_type({.predicate = predicate, .parts = {predicate}, .doc = std::move(doc)});
}

Type internal::make_class_type(Class_Generic const& cls, I_Callable_Generic predicate,
                               Option<I_Callable_Generic> conformed_by) {
    return make_type({.predicate = std::move(predicate), .parts = {cls}, .conformed_by = std::move(conformed_by)});
}

Type internal::make_class_type(Class_Generic const& cls, cast_rule const& rule) {
    return make_class_type(cls, closure([&rule](Any const& value) { return matches_rule(value, rule); }));
}

Type internal::make_instantiation_type(Class_Generic const& cls, instantiation_test test, variance rule) {
    object_value_class const& object = class_object(cls);
    if (!object.generic_class())
        return object.origin() && object.origin()->has_own_type() ? Type(cls) : make_plain_class_type(cls);

    auto const is_instance = [cls, test](Any const& value) { return test(value, class_object(cls).type_arguments()); };
    if (rule == variance::invariant) return make_class_type(cls, closure(is_instance));
    return make_class_type(cls, closure(is_instance), I_Callable_Generic(Type::conformancePredicate(cls)));
}

}  // namespace quor
