/*
 * Collects the declarations of a class and turns them into a definition. The chained calls only
 * record: general entries go into a vector in call order, members into linked lists with the
 * newest first. define() then creates a class_info, passes it the description, then the members,
 * and finally gives it to define_class(). Failures travel as returned Errors up to define();
 * build() wraps them in a Result, while fill() throws them. The member lists are reversed on the
 * way, so a builder serves for one definition.
 */
#include "quor/core/class/builders/class_builder.h"

#include <cstring>

#include "quor/core/class/definition/class_info.h"
#include "quor/core/class/definition/defclass.h"
#include "quor/core/class/definition/definition_reader.h"
#include "quor/core/class/object_value_class.h"

namespace quor::internal {
namespace {

using entry = DefClassEntries;

// A null literal leaves the method without an explicit signature. The literal operator is called
// by hand because the text arrives as a pointer, and strlen supplies the length it needs.
method_builder& with_signature(method_builder& method, char const* literal) {
    return literal ? method.signature(operator""_string(literal, std::strlen(literal))) : method;
}

template <class Name>
value_vector deletion(entry kind, Class_Generic const& parent, std::initializer_list<Name> names) {
    // The layout is the kind, the parent and then the names, so deleting two methods gives a list
    // of four items.
    value_vector items{kind, parent};
    for (Name const& name : names) items.push_back(name.name());
    return items;
}

template <class Builder>
std::forward_list<Builder> const& oldest_first(std::forward_list<Builder>& builders) noexcept {
    // Reverses in place by relinking nodes, so references to the builders stay valid. A second
    // call on the same list would put the newest first again.
    builders.reverse();
    return builders;
}

}  // namespace

class_builder::class_builder(String name) : leading_item_(std::move(name)) {}

class_builder::class_builder(Class_Generic const& extended) : leading_item_(extended) {}

class_builder::~class_builder() = default;

// The leading item is either the class to extend or the name of a new one, and its kind decides
// where the name comes from.
String class_builder::name() const {
    auto const* extended = leading_item_.object_if<object_value_class>();
    return extended ? extended->name() : leading_item_.asOr<String>();
}

// Entries are read back in the order of these calls. The parameter hides the alias `entry` inside
// this function.
class_builder& class_builder::raw_entry(std::initializer_list<Any> entry) {
    entries_.emplace_back(entry);
    return *this;
}

class_builder& class_builder::unchecked() {
    // Only define() reads the flag, so the call may stand anywhere in the chain.
    unchecked_ = true;
    return *this;
}

class_builder& class_builder::abstract() { return raw_entry({entry::abstract}); }
class_builder& class_builder::finalized() { return raw_entry({entry::finalized}); }
class_builder& class_builder::parent_module(text module) { return raw_entry({entry::parent_module, module.string()}); }
// Each call adds an entry of its own, so extends<A, B>() records two, with A first.
class_builder& class_builder::extends(Class_Generic const& parent) { return raw_entry({entry::extends, parent}); }
class_builder& class_builder::default_parameter(Type const& type) {
    return raw_entry({entry::default_parameters, type});
}
class_builder& class_builder::enums(Class_Generic const& enumeration) { return raw_entry({entry::enums, enumeration}); }

class_builder& class_builder::enums_expose(Class_Generic const& enumeration) {
    return raw_entry({entry::enums_expose, enumeration});
}

class_builder& class_builder::validator(I_Callable_Generic const& function) {
    return raw_entry({entry::validator, function});
}
class_builder& class_builder::post_init(I_Callable_Generic const& function) {
    return raw_entry({entry::post_init, function});
}
class_builder& class_builder::watcher(I_Callable_Generic const& function) {
    return raw_entry({entry::watcher, function});
}

class_builder& class_builder::type_factory(I_Callable_Generic const& function) {
    return raw_entry({entry::type_factory, function});
}

// These pairs are kept apart from `entries_`, and declare_description() passes them on before it
// reads any entry.
class_builder& class_builder::instantiates(Class_Generic const& parent, Option<I_Callable_Generic> const& arguments) {
    // No entry, whose reader would test the result type of `arguments`, and so define `List` too early.
    generic_parents_.emplace_back(parent, arguments);
    return *this;
}

class_builder& class_builder::methods_delete(Class_Generic const& parent, std::initializer_list<method_name> names) {
    entries_.push_back(deletion(entry::methods_delete, parent, names));
    return *this;
}

class_builder& class_builder::properties_delete(Class_Generic const& parent,
                                                std::initializer_list<property_name> names) {
    entries_.push_back(deletion(entry::properties_delete, parent, names));
    return *this;
}

// A forward_list never moves its nodes, so the returned reference survives later declarations. A
// vector would invalidate it when it grows.
field_builder& class_builder::field(field_reference const& key) { return fields_.emplace_front(key); }
field_builder& class_builder::field(char const* name) { return fields_.emplace_front(String(name)); }

method_builder& class_builder::method(method_name const& name) { return methods_.emplace_front(name); }

method_builder& class_builder::method(method_name const& name, I_Callable_Generic function, char const* signature) {
    return with_signature(method(name).func(std::move(function)), signature);
}

method_builder& class_builder::method(method_name const& name, closure_record const& function, char const* signature) {
    return method(name, closure_imp(function, nullptr), signature);
}

// Stores the address of the type getter instead of calling it, so declaring the method does not
// yet require the result class.
method_builder& class_builder::abstract_method(method_name const& name, type_getter result, char const* signature) {
    method_builder& method = abstract_methods_.emplace_front(name);
    method.result_ = result;
    return with_signature(method, signature);
}

property_builder& class_builder::property(property_name const& name) { return properties_.emplace_front(name); }

property_builder& class_builder::property(property_name const& name, closure_record const& getter,
                                          closure_record const* setter) {
    property_builder& declared = property(name).getter(closure_imp(getter, nullptr));
    // A null setter record leaves the property without a setter.
    return setter ? declared.setter(closure_imp(*setter, nullptr)) : declared;
}

property_builder& class_builder::abstract_property(property_name const& name, type_getter type) {
    property_builder& declared = abstract_properties_.emplace_front(name);
    declared.type_ = type;
    return declared;
}

// Stops at the first failure, which may leave `definition` partly filled; define() then drops it.
Option<Error> class_builder::declare_description(class_info& definition) const {
    // The leading item comes first, before anything is added to the definition.
    if (Option<Error> failure = read_leading_item(definition, leading_item_)) return failure;
    definition.annotations = annotations_;
    definition.examples = examples_;
    definition.importance = importance_;
    if (doc_) definition.members.doc = doc_.unwrap();
    for (auto const& [parent, arguments] : generic_parents_) definition.declare_generic_parent({parent, arguments});
    for (value_vector const& items : entries_)
        if (Option<Error> failure = read_entry(definition, items)) return failure;
    return {};
}

Option<Error> class_builder::declare_members(class_info& definition) {
    // A forward_list has no size(), so the length is found by walking it. Abstract methods are not
    // part of this count.
    definition.methods.reserve(std::ranges::distance(methods_));
    definition.properties.reserve(std::ranges::distance(properties_));
    // Declares the members in the order they were written: c.fields(a, b, c) is stored as c, b, a
    // and turned back here. Overloads of one name likewise arrive in source order.
    for (method_builder const& method : oldest_first(methods_))
        definition.declare_method(method.name_, method.build(), method.overridden_parent_, method.final_);
    for (method_builder const& method : oldest_first(abstract_methods_))
        definition.declare_abstract_method(method.name_, method.build());
    for (property_builder const& property : oldest_first(properties_))
        definition.declare_property(property.name_, property.build(), property.overridden_parent_);
    for (property_builder const& property : oldest_first(abstract_properties_))
        definition.properties.declare_abstract(property.name_, property.build());
    for (field_builder const& field : oldest_first(fields_)) {
        // Persistence is expressed by the kind of entry, since field_builder::build() does not
        // write it into the Field.
        entry const kind = field.persistent_ ? entry::fields_persistent : entry::fields;
        if (Option<Error> failure = definition.declare_field(kind, field.name_, field.build(), field.holds_items_))
            return failure;
    }
    return {};
}

Any class_builder::define(object_value_class* shell) {
    // The guard needs a name: an unnamed temporary would be destroyed at the end of this statement
    // instead of lasting until the class is made.
    definition_guard const guard;
    bool const is_extension = leading_item_.is(object_kind::class_);
    // Only a new class can become a generic through its name; when extending, the name is not
    // examined for parameters.
    class_info definition(is_extension, !is_extension && declares_parameters(name()), unchecked_);
    if (Option<Error> failure = declare_description(definition)) return failure;
    if (Option<Error> failure = declare_members(definition)) return failure;
    return define_class(definition, shell);
}

Result<Class_Generic> class_builder::build() {
    // Exceptions thrown while defining are caught as well, so the caller finds either kind of
    // failure in the Result. The null shell asks for a class that has no native object waiting.
    return as_handle<Result<Class_Generic>>(catching([this] { return define(nullptr); }));
}

Class_Generic class_builder::unwrap() { return build().unwrap(); }

Class_Generic class_builder::fill(object_value_class& shell) {
    // There is no catching() here, so exceptions pass straight through and a returned Error is
    // thrown by unwrap().
    return as_handle<Result<Class_Generic>>(define(&shell)).unwrap();
}

}  // namespace quor::internal
