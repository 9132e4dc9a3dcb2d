#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/logging/warnings.h"
#include "quor/builtins/members/accessors.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/class/builders/method_builder.h"
#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"

namespace quor::internal {
namespace {

/// A callable that is no `I_HasName` may still have a property `name`.
String declared_name_of(I_Callable_Generic const& function) {
    if (I_HasName::cast(function)) return name_of(function);
    auto const property = as_handle<Property>(property_of(function, "name"));
    return property ? property.getValue(function).asOr<String>() : String();
}

/// A new multimethod that has both as overloads. If `existing` is one, a class may be using it, so it is copied.
I_Callable_Generic merge_methods(String const& name, I_Callable_Generic const& existing,
                                 I_Callable_Generic const& added) {
    if (existing.get() == added.get() && callable_if<object_value_multimethod>(existing)) return existing;

    I_Callable_Generic merged = empty_handle<I_Callable_Generic>();
    if (auto const* overloaded = callable_if<object_value_multimethod>(existing)) {
        merged = as_handle<I_Callable_Generic>(overloaded->clone());
        merged.setImportanceLevel(existing.importanceLevel());
    } else {
        merged = as_handle<I_Callable_Generic>(make_object<object_value_multimethod>());
        merged.object<object_value_multimethod>().add_function(existing);
        copy_annotations(existing, merged);
    }
    auto& multimethod = merged.object<object_value_multimethod>();
    multimethod.rename(name);
    multimethod.add_function(added);
    String const doc = doc_of(existing);
    multimethod.set_doc(doc.isEmpty() ? doc_of(added) : doc);
    copy_annotations(added, merged);
    return merged;
}

I_Callable_Generic copy_of(I_Callable_Generic const& method) {
    I_Cloneable const cloneable = I_Cloneable::cast(method);
    auto copy = I_Callable_Generic::cast(cloneable ? Any(cloneable.clone()) : Any());
    if (!copy) copy = method.bindMultipleArgumentsImpl({});
    copy.setIndependent(method.isIndependent());  // A binding is made independent, and would never get `self`.
    copy_annotations(method, copy);
    copy.setDeclaringContext(method.declaringContext());
    return copy;
}

void describe_like(object_value_callable& copy, I_Callable_Generic const& model) {
    copy.set_declaring_context(model.declaringContext());
    if (String doc = doc_of(model); !doc.isEmpty()) copy.set_doc(std::move(doc));
    if (int32_t const level = model.importanceLevel(); level != kImportanceDefault) copy.set_importance(level);
}

}  // namespace

String name_of(Any const& value) {
    if (auto const* callable = value.object_if<object_value_callable>()) return callable->name();
    I_HasName const named = I_HasName::cast(value);
    return named ? named.name() : String();
}

void copy_annotations(Any const& from, Any const& to) {
    I_HasAnnotations const source = I_HasAnnotations::cast(from);
    I_HasAnnotations const target = I_HasAnnotations::cast(to);
    if (!source || !target || source.get() == target.get()) return;
    Any const annotations = source.annotations();
    if (auto const* map = annotations.object_if<object_value_hash_map>())
        for (auto const& [name, value] : map->copy_pairs_unsafe()) target.setAnnotation(name.asOr<String>(), value);
}

void class_info::declare_method(meta_method_untyped method, I_Callable_Generic const& function, Any const& overridden,
                                bool final) {
    if (overridden) {
        methods.redeclared.insert(method, as_handle<Class_Generic>(overridden));
    } else if (method == Any::$__init__ && function.importanceLevel() == kImportanceDefault) {
        function.setImportanceLevel(kImportancePrimary);
    }

    if (I_Callable_Generic* existing = methods.own.find(method)) {
        *existing = merge_methods(method.name(), *existing, function);
        methods.all.find(method)->value = *existing;
    } else {
        methods.declare(method, function);
    }
    if (final) methods.all.find(method)->is_final = true;
}

void class_info::declare_abstract_method(meta_method_untyped method, I_Callable_Generic const& placeholder) {
    auto const* callable = placeholder.object_if<object_value_callable>();
    if (is_warning_enabled(WarningID::CLASS_ABSTRACT_METHOD_WITHOUT_SIGNATURE) && callable &&
        !callable->signature_stored() && method != Any::$__init__)
        warning("[defclass] [{}::{}] Abstract method without signature."_string.arg(name, method.name()));
    methods.declare_abstract(method, placeholder);
}

template <bool Final>
Option<Error> class_info::read_methods(arguments items) {
    for (Any const& item : items) {
        auto const function = I_Callable_Generic::cast(item);
        if (!function) return error("[{}::methods] Expected callable objects as methods.");
        String const method = declared_name_of(function);
        if (method.isEmpty()) return error("[{}::methods] Unable to use anonymous function as method.");
        declare_method(method, function, {}, Final);
    }
    return {};
}

template <bool Final>
Option<Error> class_info::read_methods_override(arguments items) {
    return read_by_parent(items, "[{}::methods_override] Invalid 'methods_override' entry.",
                          [this](Class_Generic const& parent, Any const& item) -> Option<Error> {
                              auto const function = I_Callable_Generic::cast(item);
                              if (!function) return error("[{}::methods_override] Invalid methods_override entry.");
                              String const method = name_of(function);
                              if (method.isEmpty())
                                  return error("[{}::methods_override] Expected non-anonymous function.");
                              declare_method(method, function, parent, Final);
                              return {};
                          });
}

template Option<Error> class_info::read_methods<false>(arguments);
template Option<Error> class_info::read_methods<true>(arguments);
template Option<Error> class_info::read_methods_override<false>(arguments);
template Option<Error> class_info::read_methods_override<true>(arguments);

Option<Error> class_info::read_methods_abstract(arguments items) {
    for (Any const& item : items) {
        if (auto const function = I_Callable_Generic::cast(item)) {
            String const method = declared_name_of(function);
            if (method.isEmpty()) return error("[{}::methods_abstract] Expected non-anonymous abstract function.");
            declare_abstract_method(method, function);
            continue;
        }
        String const method = String::cast(item);
        if (!method) return error("[{}::methods_abstract] Invalid entry.");
        if (method.isEmpty()) return error("[{}::methods_abstract] Expected non-empty name for an anonymous function.");
        if (!methods.own_abstract.contains(method)) declare_abstract_method(method, method_builder(method).build());
    }
    return {};
}

Option<Error> class_info::read_methods_delete(arguments items) {
    auto const read_one = [this](Class_Generic const& parent, Any const& item) -> Option<Error> {
        auto const function = I_Callable_Generic::cast(item);
        String const method = function ? name_of(function) : String::cast(item);
        if (!method) return error("[{}::methods_delete] Invalid entry.");
        if (method.isEmpty())
            return error(function ? "[{}::methods_delete] Expected non-anonymous function."
                                  : "[{}::methods_delete] Expected non-empty name.");
        methods.deleted.insert(method, parent);
        return {};
    };
    return read_by_parent(items, "[{}::methods_delete] Invalid 'methods_delete' entry.", read_one);
}

Option<Error> class_info::read_methods_inherit(arguments items) {
    auto const read_one = [this](Class_Generic const& parent, Any const& item) -> Option<Error> {
        auto const pair = named_pair(item);
        auto const model = I_Callable_Generic::cast(pair ? pair->second : item);
        String const method = !model ? item.asOr<String>() : pair ? pair->first : name_of(model);
        if (method.isEmpty()) return error("[{}::methods_inherit] Expected non-anonymous function.");

        I_Callable_Generic const* inherited = class_object(parent).find_method(method);
        if (!inherited)
            return error("[{}::methods_inherit] Method '{}' not found in parent class '{}'.", method,
                         class_object(parent).name());
        I_Callable_Generic const copy = copy_of(*inherited);
        if (auto* callable = copy.object_if<object_value_callable>(); callable && model)
            describe_like(*callable, model);
        declare_method(method, copy, parent, false);
        return {};
    };
    return read_by_parent(items, "[{}::methods_inherit] Invalid 'methods_inherit' entry.", read_one);
}

Option<Error> class_info::check_independent_methods() const {
    for (auto const& [method, function] : methods.own) {
        auto const* callable = function.object_if<object_value_callable>();
        if (callable && callable->is_method_pointer() && callable->is_independent())
            return error("[{}] Independent method must not be created from method pointer: {}.", method.name());
    }
    return {};
}

Option<Error> class_info::check_abstract_methods() const {
    for (auto const& [method, function] : methods.own)
        if (is_abstract_callable(function))
            return error("[{}] Unable to use abstract function '{}' as method.", method.name());
    return {};
}

}  // namespace quor::internal
