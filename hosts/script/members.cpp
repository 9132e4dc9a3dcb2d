#include "hosts/script/members.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/methods.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/Property.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/reflection.h"
#include "quor/documents/json/json_storage.h"

namespace kestrimor::script {
namespace {

/// A name that a script asks for. As that may be any text, it is not interned.
struct MemberName {
    explicit MemberName(String const& name) : property(name), method(name) {}

    internal::sought_property const property;
    internal::sought_method const method;
};

bool takes_instance(I_Callable_Generic const& getter) {
    return !getter.isIndependent() && getter.parameterCount() != 0;
}

/// Plain lookup on a class sees only what every class has, not what this one defines. A property of the instances
/// gives its getter, which takes the instance as a method does.
std::optional<Any> class_member(Class_Generic const& cls, MemberName const& name) {
    if (auto const method = cls.definedMethod(name.method)) return method;
    auto const property = cls.definedProperty(name.property);
    if (!property) return std::nullopt;
    I_Callable_Generic const getter = property.unwrap().getter();
    return takes_instance(getter) ? Any(getter) : property.unwrap().getValue(cls);
}

std::optional<Any> class_member_or_magic(Class_Generic const& cls, MemberName const& name) {
    auto found = class_member(cls, name);
    return found ? found : class_member(cls, MemberName(magic_name(meta_method_untyped(name.method).view())));
}

/// The setter of a property that belongs to the class itself and not to its instances; else an empty handle.
I_Callable_Generic class_setter(Class_Generic const& cls, MemberName const& name) {
    auto const property = cls.definedProperty(name.property);
    bool const is_own = property && !takes_instance(property.unwrap().getter());
    return internal::as_handle<I_Callable_Generic>(is_own ? Any(property.unwrap().setter()) : Any());
}

/// A member of a lazy value or a weak reference itself. Plain lookup sees only those of what stands behind it.
std::optional<Any> find_raw_member(Any const& object, MemberName const& name) {
    if (auto const value = try_raw_property_value_of(object, name.property)) return value;
    if (auto const method = raw_method_of(object, name.method)) return method.unwrap().bindInstance(object);
    return std::nullopt;
}

std::optional<Any> find_member(Any const& object, MemberName const& name) {
    if (object.is(internal::object_kind::computed)) {
        auto found = find_raw_member(object, name);
        return found ? found : find_member(evaluated(object), name);
    }
    if (property_of(object, name.property)) return object.propertyValue(name.property);
    if (auto const method = object.boundMethod(name.method)) return method;
    if (auto const cls = Class_Generic::cast(object))
        if (auto found = class_member_or_magic(cls, name)) return found;

    // A class may answer for properties that it does not declare.
    if (method_of(object, Any::$__propertyValue__)) {
        Any const value = object.propertyValue(name.property);
        if (!internal::is_error_result(value)) return value;
    }
    return object.is(internal::object_kind::weak_ref) ? find_raw_member(object, name) : std::nullopt;
}

template <class Member>
void add_names(std::set<std::string>& names, HashMap<String, Member> const& members) {
    for (auto const& [name, member] : members.copyPairs())
        if (std::string text = String::cast(name).toStdString(); text[0] != '_' && text[0] != '@') names.insert(text);
}

/// What the property tells whose getter this is; empty for any other function.
String documentation_of_property(CppCallable_Generic const& getter) {
    auto const cls = Class_Generic::cast(getter.declaringContext());
    if (!cls) return {};
    for (auto const& [name, property] : cls.definedProperties().copyPairs())
        if (Property::cast(property).getter().get() == getter.get()) return Property::cast(property).doc();
    return {};
}

void add_names_of_instances(std::set<std::string>& names, Class_Generic const& cls) {
    add_names(names, cls.definedMethods());
    add_names(names, cls.definedProperties());
}

}  // namespace

Any checked(Any value) {
    if (internal::is_error_result(value)) throw internal::as_handle<Error>(std::move(value));
    return value;
}

Any evaluated(Any const& value) {
    return value.is(internal::object_kind::computed) ? checked(internal::unwrap(value)) : value;
}

std::string magic_name(std::string_view name) { return name == "length" ? "__len__" : "__" + std::string(name) + "__"; }

std::optional<Any> member(Any const& object, std::string_view name) {
    auto found = find_member(object, MemberName(name));
    if (found) checked(*found);
    return found;
}

bool has_member(Any const& object, std::string_view name) { return find_member(object, MemberName(name)).has_value(); }

std::optional<Any> lazy_member(Any const& lazy, std::string_view name) {
    auto found = find_raw_member(lazy, MemberName(name));
    if (found) checked(*found);
    return found;
}

bool has_setter(Any const& object, std::string_view name) {
    auto const property = property_of(object, MemberName(name).property);
    return property && !is_none(property.unwrap().setter());
}

void set_member(Any const& object, std::string_view name, Any const& value) {
    MemberName const key(name);
    if (auto const cls = Class_Generic::cast(object); cls && !property_of(cls, key.property))
        if (auto const setter = class_setter(cls, key)) {
            checked(setter.callOn(cls, value));
            return;
        }
    checked(set_property_value(object, key.property, value));
}

std::set<std::string> member_names(Any const& object) {
    std::set<std::string> names;
    if (object.is(internal::object_kind::class_)) add_names_of_instances(names, Class_Generic::cast(object));
    for (internal::prototype_walk link(object, internal::prototype_walk::unwrapping::none); link; link.next()) {
        add_names_of_instances(names, raw_class_of(*link));
        add_names(names, raw_own_methods_of(*link));
        add_names(names, raw_own_properties_of(*link));
    }
    return names;
}

String documentation_of(Any const& object) {
    auto const documented = I_HasDoc::cast(object);
    if (!documented) return raw_class_of(object).doc();
    String const own = documented.doc();
    auto const function = CppCallable_Generic::cast(object);
    return own.isEmpty() && function ? documentation_of_property(function) : own;
}

Any frozen_copy(Any const& content) {
    if (auto const array = JsonArray::cast(content)) {
        for (Any const& item : internal::json_items(array)) frozen_copy(item);
    } else if (auto const object = JsonObject::cast(content)) {
        for (auto const& [key, value] : internal::json_members(object)) frozen_copy(value);
    } else {
        return content;
    }
    return freeze(content);
}

Any item_of(Any const& object, Any const& key) {
    if (key.is(internal::object_kind::computed)) return item_of(object, evaluated(key));
    bool const is_index = key.is(internal::object_kind::integer);
    if (is_index)
        if (auto const sequence = I_Sequence_Generic::cast(object))
            return checked(sequence.at(Integer::cast(key).value()));
    if (auto const map = I_Map_Generic::cast(object)) return checked(map.get(key));

    // A class needs only the method to be indexed.
    bool const has_positions = is_index && method_of(object, I_Sequence_Generic::$at);
    if (!has_positions && !method_of(object, I_Map_Generic::$get))
        throw BadArgument("{} has no item {}."_string.arg(raw_class_of(object).name(), internal::short_display(key)));
    return checked((has_positions ? I_Sequence_Generic::$at : I_Map_Generic::$get)(object, key));
}

}  // namespace kestrimor::script
