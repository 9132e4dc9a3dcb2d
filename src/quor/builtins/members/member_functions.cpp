// The functions of module `quor` through which scripts reach the members of any object.

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/fields.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/objects/identity.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/objects/prototypes.h"
#include "quor/builtins/objects/watching.h"
#include "quor/core/class/Property.h"
#include "quor/core/module/module_builder.h"

namespace quor {

namespace internal {

/// Scripts give a member's name as a String.
template <member_kind Kind>
struct native_traits<member_name<Kind>> {
    using handle = String;
    static sought_name<Kind> from(String const& name) { return sought_name<Kind>(name); }
};

}  // namespace internal

namespace {

using namespace internal;

/// The script functions whose native forms are members of `Any`, overloaded, or shaped otherwise.
struct Members_Impl {
    static Any field_value_of(Any const& object, meta_field_untyped field) { return object.fieldValue(field); }

    static Result<None> set_field_value(Any const& object, meta_field_untyped field, Any const& value) {
        return as_handle<Result<None>>(object.setFieldValue(field, value));
    }

    static Result<Any> call_method(Any const& object, meta_method_untyped name, Ellipsis<Any> const& arguments) {
        return quor::call_method(object, name, arguments.items());
    }

    static Result<None> insert_property(Any const& object, meta_property_untyped name, Property const& property) {
        return quor::insert_property(object, name, property);
    }

    static Any try_property_value_of(Any const& object, meta_property_untyped name) {
        return quor::try_property_value_of(object, name);
    }

    static Any try_raw_property_value_of(Any const& object, meta_property_untyped name) {
        return quor::try_raw_property_value_of(object, name);
    }

    static Any property_value_of(Any const& object, meta_property_untyped name) { return object.propertyValue(name); }
};

void define_field_functions(module_builder& m) {
    m.function<&Members_Impl::field_value_of>("field_value_of", "obj, field")
        .doc("Returns field's value from object, uses magic methods.");
    m.function<&raw_field_value_of>("raw_field_value_of", "obj, field")
        .doc("Returns field's value from object, doesn't use magic methods.");
    m.function<&raw_set_field_value>("raw_set_field_value", "obj, field, value")
        .doc("Sets new value for a field in the object, doesn't use magic methods.");
    m.function<&Members_Impl::set_field_value>("set_field_value", "obj, field, value")
        .doc("Sets new value for a field in the object.");
}

void define_method_functions(module_builder& m) {
    m.function<&own_method_of>("own_method_of", "obj, name").doc("Returns dynamic method of an object, if any.");
    m.function<&own_methods_of>("own_methods_of", "obj").doc("Returns dynamic methods of an object.");
    m.function<&insert_method>("insert_method", "obj, name, func").doc("Inserts/overrides method.");
    m.function<&Members_Impl::call_method>("call_method", "obj, name, args...").doc("Invokes a method of an object.");
    m.function<&method_of>("method_of", "obj, name").doc("Returns a method of an object.");
    m.function<&raw_method_of>("raw_method_of", "obj, name")
        .doc("Returns method of an object, doesn't use magic methods.");
}

void define_property_functions(module_builder& m) {
    m.function<&own_properties_of>("own_properties_of", "obj").doc("Returns dynamic properties of an object.");
    m.function<&own_property_of>("dynamic_property_of", "obj, name")
        .doc("Returns dynamic property of an object, if any.");
    m.function<&Members_Impl::insert_property>("insert_property", "obj, name, property")
        .doc("Inserts/overrides property.");
    m.function<&insert_property_value>("insert_property_value", "obj, name, value")
        .doc("Inserts/overrides property with a value.");
    m.function<&property_of>("property_of", "obj, name").doc("Returns property of an object.");
    m.function<&Members_Impl::try_property_value_of>("try_property_value_of", "obj, name")
        .doc("Returns value of a property, if the property exists.");
    m.function<&Members_Impl::property_value_of>("property_value_of", "obj, name").doc("Returns value of a property.");
    m.function<&raw_property_of>("raw_property_of", "obj, name")
        .doc("Returns property of an object, doesn't use magic methods.");
    m.function<&Members_Impl::try_raw_property_value_of>("try_raw_property_value_of", "obj, name")
        .doc("Returns raw value of a property, if the property exists.");
    m.function<&raw_property_value_of>("raw_property_value_of", "obj, name").doc("Returns raw value of a property.");
    m.function<&raw_set_property_value>("raw_set_property_value", "obj, name, value")
        .doc("Changes value of a property, doesn't use magic methods.");
    m.function<&remove_property>("remove_property", "obj, name").doc("Removes dynamic property from an object.");
    m.function<&set_property_value>("set_property_value", "obj, name, value").doc("Changes value of a property.");
}

void define_watching_functions(module_builder& m) {
    m.function<&notify>("notify", "obj, id, value").defaults(Any()).doc("Sends notification to object's watchers.");
    m.function<&watch>("watch", "target, handler")
        .doc("Adds handler to receive notifications from an object.")
        .example_cpp(R"(watch( get_logger(), closure( []{ std::puts( "A message has been logged!" ); } ) );)")
        .example_js("quor.watch( quor.get_logger(), (id, value) => console.log(id) )")
        .example_py("quor.watch( quor.get_logger(), lambda id, value : print( id, value ) )");
    m.function<&unwatch>("unwatch", "target, handler").doc("Removes handler to receive notifications from an object.");
    m.function<&subscribe>("subscribe", "target, handler")
        .doc("Helper function to auto add and remove watcher handler.");
}

void define_object_functions(module_builder& m) {
    m.function<&is_same>("is_same", "obj, other").doc("Returns TRUE if references pointing to the same object.");
    m.function<&raw_is_same>("raw_is_same", "obj, other")
        .doc("Returns TRUE if references pointing to the same object, doesn't use magic methods.");
    m.function<&prototype_of>("prototype_of", "obj").doc("Returns prototype of an object.");
    m.function<&raw_prototype_of>("raw_prototype_of", "obj")
        .doc("Returns prototype of an object, ignores magic methods.");
    m.function<&raw_set_prototype_of>("raw_set_prototype_of", "obj, proto")
        .doc("Sets prototype of an object, ignores magic methods.");
    m.function<&set_prototype_of>("set_prototype_of", "obj, proto").doc("Sets prototype of an object.");
    m.function<&freeze_impl>("freeze", "obj").doc("Freezes an object, makes it immutable and thread-safe.");
}

void define_functions(module_builder& m) {
    define_field_functions(m);
    define_method_functions(m);
    define_property_functions(m);
    define_watching_functions(m);
    define_object_functions(m);
}

module_registration const registration("quor", define_functions);

}  // namespace

}  // namespace quor
