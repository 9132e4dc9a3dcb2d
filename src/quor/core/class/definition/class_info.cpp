#include "quor/core/class/definition/class_info.h"

#include <algorithm>

#include "quor/builtins/logging/logging.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

constexpr size_t kMaxFields = 255;

void append_new(callable_list& list, callable_list const& inherited) {
    for (I_Callable_Generic const& function : inherited)
        if (std::ranges::find(list, function.get(), &Any::get) == list.end()) list.push_back(function);
}

}  // namespace

Option<Error> class_info::collect_all() {
    ancestors = parents;
    for (Class_Generic const& handle : parents) {
        object_value_class const& parent = class_object(handle);
        for (Class_Generic const& ancestor : parent.ancestors())
            if (!contains_object(ancestors, ancestor)) ancestors.push_back(ancestor);
        for (callable_list class_members::* hooks : {&class_members::finalizers, &class_members::post_initializers,
                                                     &class_members::validators, &class_members::watchers})
            append_new(members_.*hooks, parent.members().*hooks);
    }

    if (Option<Error> failure = methods.collect_all()) return failure;
    methods.collect_all_abstract();
    if (Option<Error> failure = collect_all_class_properties()) return failure;
    if (Option<Error> failure = collect_all_fields()) return failure;
    if (Option<Error> failure = properties.collect_all()) return failure;
    properties.collect_all_abstract();
    return {};
}

class_members class_info::take_members(object_value_class& cls) {
    methods.assign_definer(cls);
    properties.assign_definer(cls);
    for (field_info& field : members_.fields)
        if (!field.definer) field.definer = &cls;

    members_.methods = std::move(methods.all);
    members_.abstract_methods = std::move(methods.abstract);
    members_.properties = std::move(properties.all);
    members_.abstract_properties = std::move(properties.abstract);
    return std::move(members_);
}

bool class_info::derives_from(object_value_class const& cls) const noexcept {
    return std::ranges::any_of(ancestors, [&](Class_Generic const& ancestor) {
        return ancestor.get() == &cls || class_object(ancestor).generic_class() == &cls;
    });
}

Option<Error> class_info::check_errors() const {
    for (auto const check :
         {&class_info::check_parameters, &class_info::check_abstract, &class_info::check_field_count,
          &class_info::check_default_parameters, &class_info::check_independent_methods, &class_info::check_overriding,
          &class_info::check_extension, &class_info::check_fixed_fields, &class_info::check_finalized_parent,
          &class_info::check_instantiate_parent})
        if (Option<Error> failure = (this->*check)()) return failure;
    return {};
}

Option<Error> class_info::check_parameters() const {
    if (is_extension || is_generic == (parameters_count != 0)) return {};
    return error(is_generic ? "[{}] Use defclass to define a regular class."
                            : "[{}] Use defgeneric to define a generic.");
}

Option<Error> class_info::check_abstract() const {
    if (extended_class && extended_class->is_abstract()) return {};
    bool const complete = methods.abstract.empty() && properties.abstract.empty();
    if (is_abstract != complete) return {};
    if (complete) return error("[{}] No need to define the class as abstract.");
    return methods.abstract.empty() ? error("[{}] Unimplemented properties: {}.", properties.list_unimplemented())
                                    : error("[{}] Unimplemented methods: {}.", methods.list_unimplemented());
}

Option<Error> class_info::check_field_count() const {
    if (members_.fields.size() <= kMaxFields) return {};
    return error("[{}] Too many fields in the class.");
}

Option<Error> class_info::check_default_parameters() const {
    size_t const count = members_.parameter_defaults.size();
    if (count > 0 && !is_generic)
        return error("[{}] For regular classes default parameters should be specified by '__init__' method.");
    if (parameters_count > 0 && std::cmp_greater(count, parameters_count))
        return error("[{}] Too many default parameters.");
    return {};
}

Option<Error> class_info::check_overriding() const {
    if (Option<Error> failure = methods.check_delete()) return failure;
    if (Option<Error> failure = methods.check_override()) return failure;
    if (Option<Error> failure = check_abstract_methods()) return failure;
    if (Option<Error> failure = check_properties()) return failure;
    if (Option<Error> failure = properties.check_delete()) return failure;
    return properties.check_override();
}

Option<Error> class_info::check_extension() const {
    if (!is_extension || modules.empty()) return {};
    return error("[{}] Extension cannot change module of a class.");
}

Option<Error> class_info::check_finalized_parent() const {
    for (Class_Generic const& handle : parents) {
        object_value_class const& parent = class_object(handle);
        if (parent.is_finalized() && &parent != extended_class)
            return error("[{}] Unable to use finalized class '{}' as parent.", parent.name());
    }
    return {};
}

Option<Error> class_info::check_instantiate_parent() const {
    for (Class_Generic const& handle : parents) {
        object_value_class const& parent = class_object(handle);
        if (parent.parameter_count() == 0 || &parent == extended_class) continue;

        auto const is_declared = [&](generic_parent const& entry) { return entry.generic.get() == &parent; };
        auto const is_instantiation = [&](Class_Generic const& cls) {
            return class_object(cls).generic_class() == &parent;
        };
        if (std::ranges::none_of(members_.generic_parents, is_declared) &&
            std::ranges::none_of(parents, is_instantiation))
            return error("[{}] The parent generic class must be instantiated: {}.", parent.name());
    }
    return {};
}

void class_info::check_warnings() {
    if (modules.empty()) return;

    char16_t const initial = name.at(0);
    if (is_warning_enabled(WarningID::CLASS_NAME_FIRST_NOT_UPPER) && initial >= u'a' && initial <= u'z')
        warning("[defclass] [{}] A name of a class must be started with an uppercase letter."_string.arg(name));

    if (!is_warning_enabled(WarningID::CLASS_MISSING_DOC) || is_extension) return;
    if (!members_.doc || as_handle<String>(members_.doc).isEmpty())
        warning("[defclass] [{}] Missing documentation."_string.arg(name));

    auto const check_documented = [this](auto const& declared, char const* what) {
        for (auto const& [member, value] : declared)
            if (!member.view().starts_with('_') && doc_of(value).isEmpty())
                warning("[defclass] [{}:{}] Missing {}'s documentation."_string.arg(name, member.name(), what));
    };
    check_documented(methods.own_abstract, "abstract method");
    check_documented(methods.own, "method");
    check_documented(properties.own_abstract, "abstract property");
    check_documented(properties.own, "property");
}

void class_info::warning(String const& text) {
    log_warning(text);
    warnings.push_back(text);
}

}  // namespace quor::internal
