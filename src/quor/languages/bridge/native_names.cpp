#include "quor/languages/bridge/native_names.h"

#include "quor/builtins/members/properties.h"
#include "quor/core/class/Property.h"

namespace quor::internal {

Option<String> native_names::of(Any const& named) const {
    return named ? named.get()->dynamic_property_value(property_).as<String>() : Option<String>();
}

Option<String> native_names::of_type(Type const& type) const {
    Option<String> const own = of(type);
    return own ? own : of(type.toClass());
}

void native_names::assign(Any const& named, String const& name) const {
    static_cast<void>(insert_property_value(named, property_, name));
}

void native_names::assign(std::initializer_list<entry> entries) const {
    for (auto const& [named, name] : entries) assign(named, name);
}

}  // namespace quor::internal
