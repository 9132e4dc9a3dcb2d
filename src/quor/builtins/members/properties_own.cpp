#include "quor/builtins/members/own_members.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/notification.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/error/Error.h"

namespace quor {

namespace {

using namespace internal;

constexpr own_members<Property, meta_property_untyped> kOwnProperties{
    .stored = &object_value::dynamic_property,
    .all_stored = &object_value::dynamic_properties,
    .erase = &object_value::remove_property,
    .announce = property_changed,
    .find_hook = Any::$__ownProperty__,
    .list_hook = Any::$__ownProperties__,
    .remove_hook = Any::$__removeProperty__,
};

Result<None> check_accessors(Property const& property, String const& name) {
    I_Callable_Generic const getter = property.getter();
    if (getter && getter.parameterCount() > 1) return Error("Too many parameters in getter of '{}'."_string.arg(name));

    if (auto const setter = property.setter()) {
        int32_t const count = setter.unwrap().parameterCount();
        if (count >= 0 && count != 2) return Error("Expected two parameters in setter of '{}'."_string.arg(name));
    }
    return {};
}

Result<None> insert(Any const& object, meta_property_untyped name, Property const& property, access form) {
    Any const subject = subject_of(object, form);
    if (subject.is(object_kind::none))
        return Error("Unable to insert property '{}' to a 'None' value."_string.arg(name.name()));
    if (auto const* hook = magic_method(subject, Any::$__insertProperty__, form))
        return as_handle<Result<None>>((*hook)(subject, name.name(), property));

    if (name.view().empty())
        return Error("Unable to insert an anonymous property to '{}'."_string.arg(quoted(subject)));
    if (Result<None> checked = check_accessors(property, name.name()); checked.isError()) return checked;
    if (!subject.get()->insert_property_unsafe(name, property)) return Error::frozen();

    property_changed(subject, name);
    return {};
}

Result<Property> insert_constant(Any const& object, meta_property_untyped name, Any const& value,
                                 access form) noexcept {
    return catching([&]() -> Result<Property> {
        Property const property(make_constant_callable(value), String());
        Result<None> const inserted = insert(object, name, property, form).evaluate();
        if (inserted.isError()) return inserted.error();
        return property;
    });
}

}  // namespace

Option<Property> own_property_of(Any const& object, meta_property_untyped name) {
    return kOwnProperties.find(object, name, access::plain);
}

Option<Property> raw_own_property_of(Any const& object, meta_property_untyped name) {
    return kOwnProperties.find(object, name, access::raw);
}

HashMap<String, Property> own_properties_of(Any const& object) { return kOwnProperties.list(object, access::plain); }

HashMap<String, Property> raw_own_properties_of(Any const& object) { return kOwnProperties.list(object, access::raw); }

Result<None> insert_property(Any const& object, meta_property_untyped name, Property const& property) noexcept {
    return catching([&] { return insert(object, name, property, access::plain); });
}

Result<None> raw_insert_property(Any const& object, meta_property_untyped name, Property const& property) noexcept {
    return catching([&] { return insert(object, name, property, access::raw); });
}

Result<None> insert_property(Any const& object, std::pair<String, Property> const& named) noexcept {
    return catching([&] { return insert(object, named.first, named.second, access::plain); });
}

Result<None> raw_insert_property(Any const& object, std::pair<String, Property> const& named) noexcept {
    return catching([&] { return insert(object, named.first, named.second, access::raw); });
}

Result<Property> insert_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept {
    return insert_constant(object, name, value, access::plain);
}

Result<Property> raw_insert_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept {
    return insert_constant(object, name, value, access::raw);
}

Result<Property> insert_property(Any const& object, meta_property_untyped name) noexcept {
    return insert_property_value(object, name, Any());
}

Result<Property> raw_insert_property(Any const& object, meta_property_untyped name) noexcept {
    return raw_insert_property_value(object, name, Any());
}

Result<Boolean> remove_property(Any const& object, meta_property_untyped name) noexcept {
    return catching([&] { return kOwnProperties.remove(object, name, access::plain); });
}

bool raw_remove_property(Any const& object, meta_property_untyped name) noexcept {
    return catching([&] { return kOwnProperties.remove(object, name, access::raw); }).isTrue();
}

}  // namespace quor
