#include <unordered_set>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/type_part.h"

namespace quor {
namespace {

using internal::as_handle;
using internal::class_object;
using internal::object_value_class;

template <class T>
List<T> list_of(auto const& items) {
    return as_handle<List<T>>(internal::object_value_list::create({items.begin(), items.end()}, &T::getType));
}

template <class Member>
HashMap<String, Member> map_of(auto const& table) {
    HashMap<String, Member> map;
    for (auto const& [name, member] : table) map.setUnsafe(name.name(), member.value);
    return map;
}

template <class T>
Option<T> copy_or_none(T const* member) {
    return member ? *member : Option<T>();
}

Option<Class_Generic> class_or_none(object_value_class const* cls) {
    return cls ? cls->handle() : Option<Class_Generic>();
}

/// The first class that `has_member` when each class is asked after its parents. It keeps a stack of its own, and
/// asks a class only once, because scripts decide how deep and how tangled an ancestry is.
Option<Class_Generic> origin_class(object_value_class const& start, auto const& has_member) {
    struct visit {
        object_value_class const* cls;
        size_t next_parent = 0;
    };
    std::unordered_set<object_value_class const*> seen{&start};
    for (std::vector<visit> path{{&start}}; !path.empty();) {
        auto& [cls, next_parent] = path.back();
        if (internal::class_list const& parents = cls->parents(); next_parent < parents.size()) {
            object_value_class const* const parent = &class_object(parents[next_parent++]);
            if (seen.insert(parent).second) path.push_back({parent});
        } else if (has_member(*cls)) {
            return cls->handle();
        } else {
            path.pop_back();
        }
    }
    return {};
}

}  // namespace

List<Class_Generic> Class_Generic::ancestors() const { return list_of<Class_Generic>(class_object(*this).ancestors()); }

List<Class_Generic> Class_Generic::parentClasses() const {
    return list_of<Class_Generic>(class_object(*this).parents());
}

I_Sequence<Class_Generic> Class_Generic::childClasses() const {
    return as_handle<I_Sequence<Class_Generic>>(
        internal::object_value_list::create(class_object(*this).children(), Type(*this)));
}

bool Class_Generic::isAncestor(Class_Generic const& other) const {
    return other && class_object(*this).is_or_derives_from(class_object(other));
}

bool Class_Generic::isAbstract() const { return class_object(*this).is_abstract(); }

bool Class_Generic::isFinalized() const { return class_object(*this).is_finalized(); }

Option<Field> Class_Generic::definedField(meta_field_untyped name) const {
    int32_t const slot = class_object(*this).find_field(name);
    return slot < 0 ? Option<Field>() : internal::describe_field(class_object(*this), slot);
}

Option<I_Callable_Generic> Class_Generic::definedMethod(meta_method_untyped name) const {
    return copy_or_none(class_object(*this).find_method(name));
}

Option<Property> Class_Generic::definedProperty(meta_property_untyped name) const {
    return class_object(*this).table_owner().find_property(name);
}

Option<I_Callable_Generic> Class_Generic::definedAbstractMethod(meta_method_untyped name) const {
    return copy_or_none(class_object(*this).find_abstract_method(name));
}

Option<Property> Class_Generic::definedAbstractProperty(meta_property_untyped name) const {
    return copy_or_none(class_object(*this).find_abstract_property(name));
}

HashMap<String, Field> Class_Generic::definedFields() const {
    object_value_class const& cls = class_object(*this);
    HashMap<String, Field> fields;
    for (auto const& [name, slot] : cls.members().field_indices)
        fields.setUnsafe(name.name(), internal::describe_field(cls, slot));
    return fields;
}

HashMap<String, I_Callable_Generic> Class_Generic::definedMethods() const {
    return map_of<I_Callable_Generic>(class_object(*this).members().methods);
}

HashMap<String, Property> Class_Generic::definedProperties() const {
    return map_of<Property>(class_object(*this).properties());
}

HashMap<String, I_Callable_Generic> Class_Generic::definedAbstractMethods() const {
    return map_of<I_Callable_Generic>(class_object(*this).members().abstract_methods);
}

HashMap<String, Property> Class_Generic::definedAbstractProperties() const {
    return map_of<Property>(class_object(*this).members().abstract_properties);
}

Option<Class_Generic> Class_Generic::definingClassOfField(meta_field_untyped name) const {
    return class_or_none(class_object(*this).defining_class_of_field(name));
}

Option<Class_Generic> Class_Generic::definingClassOfMethod(meta_method_untyped name) const {
    return class_or_none(class_object(*this).defining_class_of_method(name));
}

Option<Class_Generic> Class_Generic::definingClassOfProperty(meta_property_untyped name) const {
    return class_or_none(class_object(*this).defining_class_of_property(name));
}

Option<Class_Generic> Class_Generic::originClassOfField(meta_field_untyped name) const {
    return origin_class(class_object(*this),
                        [name](object_value_class const& cls) { return cls.find_field(name) >= 0; });
}

Option<Class_Generic> Class_Generic::originClassOfMethod(meta_method_untyped name) const {
    return origin_class(class_object(*this), [name](object_value_class const& cls) {
        return cls.find_method(name) || cls.find_abstract_method(name);
    });
}

Option<Class_Generic> Class_Generic::originClassOfProperty(meta_property_untyped name) const {
    return origin_class(class_object(*this), [name](object_value_class const& cls) {
        return cls.find_property(name) || cls.find_abstract_property(name);
    });
}

Option<Generic_Generic> Class_Generic::genericDefinition() const {
    return as_handle<Option<Generic_Generic>>(class_or_none(class_object(*this).generic_class()));
}

List<Type> Class_Generic::parameters() const { return list_of<Type>(class_object(*this).type_arguments()); }

Result<List<Type>> Class_Generic::parametersOf(Generic_Generic const& generic) const noexcept {
    return internal::catching([&]() -> Result<List<Type>> {
        object_value_class const& cls = class_object(*this);
        if (auto const* instantiation = internal::find_instantiation(cls, &class_object(generic)))
            return list_of<Type>(instantiation->type_arguments());
        return Error("[{}] Unable to find the generic in ancestors list: {}."_string.arg(cls.name(), generic.name()));
    });
}

Option<Any> Class_Generic::annotationValue(String const& name) const {
    return class_object(*this).annotation_value(name);
}

bool Class_Generic::hasAnnotation(String const& name) const { return class_object(*this).has_annotation(name); }

void Class_Generic::removeAnnotation(String const& name) const { class_object(*this).own_annotations().remove(name); }

void Class_Generic::setAnnotation(String const& name, Any const& value) const {
    if (!name.isEmpty()) class_object(*this).own_annotations().set(name, value);
}

HashMap<String, Any> Class_Generic::annotations() const { return class_object(*this).annotations(); }

List<Type> Generic_Generic::parameterDefaults() const {
    return list_of<Type>(class_object(*this).members().parameter_defaults);
}

}  // namespace quor
