#include "quor/builtins/members/properties.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/Property.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/lookup.h"
#include "quor/core/module/modules.h"
#include "quor/core/type/Type.h"

namespace quor {

using namespace internal;

namespace {

Option<Type> type_from_property_value(Any const& value) {
    if (Type type = Type::cast(value)) return type;
    if (Class_Generic const cls = Class_Generic::cast(value)) return Type(cls);
    return {};
}

/// A missing property is no failure here, so no Error is made for it.
Option<Type> type_held_by(Any const& owner, String const& name) {
    Option<Property> const property = owner ? property_of(owner, sought_property(name)) : Option<Property>();
    return property ? type_from_property_value(property.unwrap().getValue(owner)) : Option<Type>();
}

}  // namespace

Option<Type> find_type(String const& name) {
    dotted_name const split(name.trimmed());
    if (!split.path.isEmpty()) {
        Any owner = find_module(split.path);
        if (!owner) owner = find_class(split.path);
        if (owner)
            if (Option<Type> type = type_from_property_value(owner.propertyValue(sought_property(split.name))))
                return type;
    }
    if (Option<Type> type = type_held_by(find_module("quor"_string), split.name)) return type;
    return split.name.contains(u'<') ? Option<Type>() : type_from_property_value(find_class(split.name));
}

}  // namespace quor
