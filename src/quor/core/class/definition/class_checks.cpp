#include "quor/core/class/definition/class_checks.h"

#include <algorithm>

#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/members/accessors.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

constexpr size_t kMaxFields = 255;

Option<Error> check_parameters(class_info const& definition) {
    if (definition.is_extension || definition.is_generic == (definition.parameters_count != 0)) return {};
    return definition.error(definition.is_generic ? "[{}] Use defclass to define a regular class."
                                                  : "[{}] Use defgeneric to define a generic.");
}

Option<Error> check_abstract(class_info const& definition) {
    if (definition.extended_class && definition.extended_class->is_abstract()) return {};
    bool const complete = definition.methods.abstract.empty() && definition.properties.abstract.empty();
    if (definition.is_abstract != complete) return {};
    if (complete) return definition.error("[{}] No need to define the class as abstract.");
    return definition.methods.abstract.empty()
               ? definition.error("[{}] Unimplemented properties: {}.", definition.properties.list_unimplemented())
               : definition.error("[{}] Unimplemented methods: {}.", definition.methods.list_unimplemented());
}

Option<Error> check_field_count(class_info const& definition) {
    if (definition.members.fields.size() <= kMaxFields) return {};
    return definition.error("[{}] Too many fields in the class.");
}

Option<Error> check_default_parameters(class_info const& definition) {
    size_t const count = definition.members.parameter_defaults.size();
    if (count > 0 && !definition.is_generic)
        return definition.error(
            "[{}] For regular classes default parameters should be specified by '__init__' method.");
    if (definition.parameters_count > 0 && std::cmp_greater(count, definition.parameters_count))
        return definition.error("[{}] Too many default parameters.");
    return {};
}

Option<Error> check_independent_methods(class_info const& definition) {
    for (auto const& [method, function] : definition.methods.own) {
        auto const* callable = function.object_if<object_value_callable>();
        if (callable && callable->is_method_pointer() && callable->is_independent())
            return definition.error("[{}] Independent method must not be created from method pointer: {}.",
                                    method.name());
    }
    return {};
}

Option<Error> check_abstract_methods(class_info const& definition) {
    for (auto const& [method, function] : definition.methods.own)
        if (is_abstract_callable(function))
            return definition.error("[{}] Unable to use abstract function '{}' as method.", method.name());
    return {};
}

bool is_valid_getter(class_info const& definition, I_Callable_Generic const& getter) {
    if (!getter) return false;
    if (!getter.is(object_kind::class_)) {
        int32_t const count = getter.parameterCount();
        if (count >= 0 && count != (getter.isIndependent() ? 0 : 1)) return false;
    }
    if (auto const field = field_read_by(getter)) return definition.members.field_indices.contains(*field);
    auto const method = method_read_by(getter);
    return !method || definition.methods.all.contains(*method) || definition.methods.abstract.contains(*method);
}

bool is_valid_setter(class_info const& definition, I_Callable_Generic const& setter) {
    if (!setter) return true;
    int32_t const count = setter.parameterCount();
    auto const field = field_written_by(setter);
    return count != 0 && count <= 2 && (!field || definition.members.field_indices.contains(*field));
}

Option<Error> check_properties(class_info const& definition) {
    for (auto const& [key, property] : definition.properties.own) {
        if (!is_valid_getter(definition, property.getter()))
            return definition.error("[{}] The property has invalid getter: {}.", key.name());
        if (!is_valid_setter(definition, as_handle<I_Callable_Generic>(property.setter())))
            return definition.error("[{}] The property has invalid setter: {}.", key.name());
    }
    return {};
}

Option<Error> check_overriding(class_info const& definition) {
    if (Option<Error> failure = definition.methods.check_delete()) return failure;
    if (Option<Error> failure = definition.methods.check_override()) return failure;
    if (Option<Error> failure = check_abstract_methods(definition)) return failure;
    if (Option<Error> failure = check_properties(definition)) return failure;
    if (Option<Error> failure = definition.properties.check_delete()) return failure;
    return definition.properties.check_override();
}

Option<Error> check_extension(class_info const& definition) {
    if (!definition.is_extension || definition.modules.empty()) return {};
    return definition.error("[{}] Extension cannot change module of a class.");
}

Option<Error> check_fixed_fields(class_info const& definition) {
    bool any_fixed = false;
    for (int64_t slot = 0; field_info const& field : definition.members.fields) {
        if (field.fixed_index.value_or(slot) != slot)
            return definition.error("[{}] The fixed field '{}' has index {}, but expected {}.", field.name.name(), slot,
                                    *field.fixed_index);
        any_fixed |= field.fixed_index.has_value();
        ++slot;
    }
    if (any_fixed && (definition.methods.all.contains(Any::$__fieldValue__) ||
                      definition.methods.all.contains(Any::$__setFieldValue__)))
        return definition.error(
            "[{}] Unable to use magic methods '__fieldValue__' and '__setFieldValue__' in class with fixed fields.");
    return {};
}

Option<Error> check_finalized_parent(class_info const& definition) {
    for (Class_Generic const& handle : definition.parents) {
        object_value_class const& parent = class_object(handle);
        if (parent.is_finalized() && &parent != definition.extended_class)
            return definition.error("[{}] Unable to use finalized class '{}' as parent.", parent.name());
    }
    return {};
}

Option<Error> check_instantiate_parent(class_info const& definition) {
    for (Class_Generic const& handle : definition.parents) {
        object_value_class const& parent = class_object(handle);
        if (parent.parameter_count() == 0 || &parent == definition.extended_class) continue;

        auto const is_declared = [&](generic_parent const& entry) { return entry.generic.get() == &parent; };
        auto const is_instantiation = [&](Class_Generic const& cls) {
            return class_object(cls).generic_class() == &parent;
        };
        if (std::ranges::none_of(definition.members.generic_parents, is_declared) &&
            std::ranges::none_of(definition.parents, is_instantiation))
            return definition.error("[{}] The parent generic class must be instantiated: {}.", parent.name());
    }
    return {};
}

}  // namespace

Option<Error> check_errors(class_info const& definition) {
    for (auto const check :
         {check_parameters, check_abstract, check_field_count, check_default_parameters, check_independent_methods,
          check_overriding, check_extension, check_fixed_fields, check_finalized_parent, check_instantiate_parent})
        if (Option<Error> failure = check(definition)) return failure;
    return {};
}

void check_warnings(class_info& definition) {
    if (definition.modules.empty()) return;

    char16_t const initial = definition.name.at(0);
    if (is_warning_enabled(WarningID::CLASS_NAME_FIRST_NOT_UPPER) && initial >= u'a' && initial <= u'z')
        definition.warning(
            "[defclass] [{}] A name of a class must be started with an uppercase letter."_string.arg(definition.name));

    if (!is_warning_enabled(WarningID::CLASS_MISSING_DOC) || definition.is_extension) return;
    if (!definition.members.doc || as_handle<String>(definition.members.doc).isEmpty())
        definition.warning("[defclass] [{}] Missing documentation."_string.arg(definition.name));

    auto const check_documented = [&](auto const& declared, char const* what) {
        for (auto const& [member, value] : declared)
            if (!member.view().starts_with('_') && doc_of(value).isEmpty())
                definition.warning(
                    "[defclass] [{}:{}] Missing {}'s documentation."_string.arg(definition.name, member.name(), what));
    };
    check_documented(definition.methods.own_abstract, "abstract method");
    check_documented(definition.methods.own, "method");
    check_documented(definition.properties.own_abstract, "abstract property");
    check_documented(definition.properties.own, "property");
}

}  // namespace quor::internal
