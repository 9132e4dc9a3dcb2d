#include "quor/builtins/members/member_search.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/error/Error.h"

namespace quor {

namespace {

using namespace internal;

Any error_not_found(meta_property_untyped name, Any const& object) {
    return Error("The property '{}' not found for '{}'."_string.arg(name.name(), quoted(object)));
}

Any error_read_only(meta_property_untyped name, Any const& object) {
    return Error("The property '{}' is read-only for '{}'."_string.arg(name.name(), quoted(object)));
}

Property own_property(Any const& holder, meta_property_untyped name) noexcept {
    return as_handle<Property>(holder.get()->dynamic_property(name));
}

/// What the class's `__property__` gives, empty if that is no property; nothing when there is no such method.
std::optional<Property> magic_property(Any const& holder, meta_property_untyped name) {
    auto const* hook = magic_method(holder, Any::$__property__);
    return hook ? std::optional(Property::cast((*hook)(holder, name.name()))) : std::nullopt;
}

/// The search of `property_of`. A property that the object or a magic method supplies goes to `use`; otherwise
/// `ask_class` gives the answer, or an empty handle to go on to the prototype.
template <class Use, class AskClass>
Any search_property(Any const& object, meta_property_untyped name, access form, Use const& use,
                    AskClass const& ask_class) {
    return search_members(object, form, [&](Any const& holder) -> std::optional<Any> {
        if (form == access::plain) {
            if (Property const own = own_property(holder, name)) return use(own);
            if (is_wrapped(holder)) return kGoOn;
            if (auto const magic = magic_property(holder, name)) return *magic ? use(*magic) : no_member();
        }
        if (Any answer = ask_class(*lookup_class(holder))) return answer;
        return kGoOn;
    });
}

Option<Property> find(Any const& object, meta_property_untyped name, access form) {
    return as_handle<Option<Property>>(search_property(
        object, name, form, [](Property const& property) -> Any { return property; },
        [&](object_value_class const& cls) -> Any { return cls.find_property(name); }));
}

// ---- Reading

Any or_none(Any value) noexcept { return value ? std::move(value) : Any::adopt(g_value_none); }

/// Empty only when the class has no such getter.
Any try_class_getter(object_value_class const& cls, Any const& receiver, meta_property_untyped name) {
    stored_function const getter = cls.find_property_getter(name);
    if (!getter) return {};
    bool const takes_nothing = getter.independent || getter.function.parameterCount() == 0;
    return or_none(takes_nothing ? getter.function() : getter.function(receiver));
}

Option<Result<Any>> try_read(Any const& object, meta_property_untyped name, access form) noexcept {
    return as_handle<Option<Result<Any>>>(catching([&] {
        return search_property(
            object, name, form, [&](Property const& property) { return or_none(property.getValue(object)); },
            [&](object_value_class const& cls) { return try_class_getter(cls, object, name); });
    }));
}

Any read_found(Any const& property, Any const& object, meta_property_untyped name, Any const& searched) {
    if (property) return borrowed<Property>(property.get())->getValue(object);
    return Error("A property '{}' not found in '{}'."_string.arg(name.name(), quoted(searched)));
}

std::optional<Any> read_from(Any const& holder, meta_property_untyped name, access form) {
    if (form == access::plain) {
        if (Any const* constant = holder.get()->constant(name)) return *constant;
        if (Property const own = own_property(holder, name)) return own.getValue(holder);
        if (is_wrapped(holder)) return kGoOn;
        if (auto const* hook = magic_method(holder, Any::$__propertyValue__)) return (*hook)(holder, name.name());
        if (auto const magic = magic_property(holder, name); magic && *magic) return magic->getValue(holder);
    }
    stored_function const getter = lookup_class(holder)->find_property_getter(name);
    if (!getter) return kGoOn;
    return getter.independent ? getter.function() : getter.function(holder);
}

Any read(Any const& object, meta_property_untyped name, access form) noexcept {
    return catching([&] {
        return search_members(
            object, form, [&](Any const& holder) { return read_from(holder, name, form); },
            [&](Any const& last) { return error_not_found(name, last); });
    });
}

// ---- Assigning

Any assign_through(Property const& property, Any const& holder, meta_property_untyped name, Any const& value) {
    auto const setter = as_handle<I_Callable_Generic>(property.setter());
    return setter ? Any(setter.callOn(holder, value)) : error_read_only(name, holder);
}

std::optional<Any> assign_in(Any const& holder, meta_property_untyped name, Any const& value, access form) {
    if (holder.get()->is_frozen()) return Error::frozen();

    if (form == access::plain) {
        if (Property const own = own_property(holder, name)) return assign_through(own, holder, name, value);
        if (is_wrapped(holder)) return kGoOn;
        if (auto const* hook = magic_method(holder, Any::$__setPropertyValue__))
            return (*hook)(holder, name.name(), value);
        if (auto const magic = magic_property(holder, name); magic && *magic)
            return assign_through(*magic, holder, name, value);
    }

    lookup_class const cls(holder);
    if (stored_function const setter = cls->find_property_setter(name))
        return setter.independent ? setter.function(value) : setter.function(holder, value);
    if (cls->find_property_getter(name)) return error_read_only(name, holder);
    return kGoOn;
}

}  // namespace

Option<Property> property_of(Any const& object, meta_property_untyped name) {
    return find(object, name, access::plain);
}

Option<Property> raw_property_of(Any const& object, meta_property_untyped name) {
    return find(object, name, access::raw);
}

Any Any::propertyValue(meta_property_untyped name) const { return read(*this, name, access::plain); }

Property Any::property(meta_property_untyped name) const { return as_handle<Property>(property_of(*this, name)); }

Result<Any> raw_property_value_of(Any const& object, meta_property_untyped name) noexcept {
    return read(object, name, access::raw);
}

Result<Any> property_value_of(Any const& object, meta_property_untyped name) noexcept {
    return catching([&] { return read_found(property_of(object, name), object, name, object); });
}

Result<Any> property_value_of(Class_Generic const& cls, Any const& object, meta_property_untyped name) noexcept {
    return catching([&] { return read_found(class_object(cls).find_property(name), object, name, cls); });
}

Option<Result<Any>> try_property_value_of(Any const& object, meta_property_untyped name) noexcept {
    return try_read(object, name, access::plain);
}

Option<Result<Any>> try_raw_property_value_of(Any const& object, meta_property_untyped name) noexcept {
    return try_read(object, name, access::raw);
}

Option<Result<Any>> try_property_value_of(Class_Generic const& cls, Any const& object,
                                          meta_property_untyped name) noexcept {
    return as_handle<Option<Result<Any>>>(catching([&] { return try_class_getter(class_object(cls), object, name); }));
}

Any Any::setPropertyValue(meta_property_untyped name, Any const& value) const {
    return set_property_value(*this, name, value);
}

Result<None> set_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept {
    return as_handle<Result<None>>(catching([&] {
        return search_members(
            object, access::plain, [&](Any const& holder) { return assign_in(holder, name, value, access::plain); },
            [&](Any const& last) { return error_not_found(name, last); });
    }));
}

Result<None> raw_set_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept {
    return as_handle<Result<None>>(catching([&]() -> Any {
        if (!object) return error_not_found(name, object);
        if (auto outcome = assign_in(object, name, value, access::raw)) return std::move(*outcome);

        // Only the object itself is treated raw.
        Any const prototype = object.get()->prototype();
        return prototype ? set_property_value(prototype, name, value) : error_not_found(name, object);
    }));
}

}  // namespace quor
