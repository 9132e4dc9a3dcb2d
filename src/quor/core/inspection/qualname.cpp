#include "quor/core/inspection/qualname.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/module/modules.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/string_builder.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/part_naming.h"

namespace quor {
namespace {

using internal::object_value_class;
using internal::recursion_guard;
using internal::recursive_operation;

String qualified_class_name(object_value_class const& cls);

/// The name of a declaring module or class; empty for anything else.
String context_name(Any const& context) {
    if (auto const* cls = context.object_if<object_value_class>()) return qualified_class_name(*cls);
    Module const module = Module::cast(context);
    return module ? module.name() : String();
}

String joined(String const& context, String const& name) {
    return context.isEmpty() ? name : string_builder(context, u'.', name).build();
}

String name_with_arguments(object_value_class const& instantiation) {
    string_builder text(instantiation.generic_class()->name(), u'<');
    for (Type const& argument : instantiation.type_arguments()) {
        if (&argument != instantiation.type_arguments().begin()) text.append_literal(u", ");
        text.append(qualname(argument));
    }
    return text.append(u'>').build();
}

/// Scripts can make classes declare each other in a ring. The name ends before the first repeat.
String qualified_class_name(object_value_class const& cls) {
    recursion_guard const guard(recursive_operation::reflection, &cls, &Class_Generic::definition);
    if (guard.refused()) return {};

    object_value_class const* const generic = cls.generic_class();
    Any context = cls.declaring_context();
    if (!context && generic) context = Module::cast(generic->declaring_context());
    return joined(context_name(context), generic ? name_with_arguments(cls) : cls.name());
}

String name_of(Any const& value) {
    I_HasName const named = I_HasName::cast(value);
    return named ? named.name() : String();
}

std::optional<Any> property_value(Any const& object, String const& name) {
    Option<Property> const property = property_of(object, internal::sought_property(name));
    return property ? std::optional(property.unwrap().getValue(object)) : std::nullopt;
}

std::optional<Any> member_of_module(Module const& module, String const& name) {
    if (Any cls = module.findClass(name)) return cls;
    if (Any function = module.findCallable(name)) return function;
    return property_value(module, name);
}

std::optional<Any> member_of_value(Any const& value, String const& name) {
    if (auto found = property_value(value, name)) return found;
    if (auto const cls = Class_Generic::cast(value)) {
        for (Any const& child : internal::class_object(cls).children())
            if (child.object<object_value_class>().name() == name) return child;
    }
    return std::nullopt;
}

/// The Type comes first: one that can be called, like `Lazy`, would otherwise give way to its prototype.
String qualname_of(Union<Type, I_Callable_Generic> const& value) {
    Type const type = Type::cast(value);
    return type ? qualname(type) : qualname(I_Callable_Generic::cast(value));
}

void define_functions(internal::module_builder& m) {
    m.function<&qualname_of>("qualname", "obj")
        .doc("Returns qualified name of a callable, class or type (with parent module's name if any).");
    m.function<&resolve_qualname>("resolve_qualname", "path")
        .doc("Resolves a qualified name path to a value (module, class, function, or property).");
}

internal::module_registration const registration("quor", define_functions);

}  // namespace

String qualname(I_Callable_Generic const& callable) {
    if (auto const cls = Class_Generic::cast(callable)) return qualified_class_name(internal::class_object(cls));
    String const name = name_of(callable);
    return name.isEmpty() ? name : joined(context_name(callable.declaringContext()), name);
}

String qualname(Type const& type) {
    if (type.isAny()) return "quor.Any"_string;
    if (type.isUntyped()) return "quor.Untyped"_string;
    if (internal::type_parts_unsafe(type).empty()) return "quor.Void"_string;

    recursion_guard const guard(recursive_operation::reflection);
    if (guard.refused()) return "..."_string;
    return internal::join_parts(type, {.of_class = qualified_class_name, .of_type = qualname});
}

Result<Any> resolve_qualname(String const& path) {
    if (path.isEmpty()) return Error("Path cannot be empty."_string);

    internal::value_vector const segments = internal::raw_list_value(path.split(u'.'))->copy_items_unsafe();
    Any current = find_module(String::cast(segments.front()));
    if (!current) return Error("Module '{}' not found."_string.arg(internal::quoted(segments.front())));

    for (Any const& segment : std::span(segments).subspan(1)) {
        String const name = String::cast(segment);
        Module const module = Module::cast(current);
        std::optional<Any> next = module ? member_of_module(module, name) : member_of_value(current, name);
        if (!next && module) return Error("'{}' not found in module '{}'."_string.arg(name, module.name()));
        if (!next) return Error("Cannot resolve '{}' in path '{}'."_string.arg(name, internal::quoted(path)));
        current = std::move(*next);
    }
    return current;
}

}  // namespace quor
