#pragma once

#include <utility>

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/class/Property.h"
#include "quor/core/handle/member_calls.h"

// The properties of any value. A plain form asks, in this order, the object's own table, the value that it stands for
// or the magic methods of its class, its class, and its prototype. A raw form leaves out the stand-ins and the magic
// methods and, unless it is about own properties, the object's own table too.

namespace quor {

// ---- Own properties

Option<Property> own_property_of(Any const& object, meta_property_untyped name);
Option<Property> raw_own_property_of(Any const& object, meta_property_untyped name);

/// A snapshot of them all.
HashMap<String, Property> own_properties_of(Any const& object);
HashMap<String, Property> raw_own_properties_of(Any const& object);

/// Adds or replaces an own property and tells the watchers. Its getter takes at most one parameter, its setter two.
Result<None> insert_property(Any const& object, meta_property_untyped name, Property const& property) noexcept;
Result<None> raw_insert_property(Any const& object, meta_property_untyped name, Property const& property) noexcept;
Result<None> insert_property(Any const& object, std::pair<String, Property> const& named) noexcept;
Result<None> raw_insert_property(Any const& object, std::pair<String, Property> const& named) noexcept;

/// Each inserts a new read-only property that gives `value`, or None, and returns it.
Result<Property> insert_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept;
Result<Property> raw_insert_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept;
Result<Property> insert_property(Any const& object, meta_property_untyped name) noexcept;
Result<Property> raw_insert_property(Any const& object, meta_property_untyped name) noexcept;

/// Whether the object's table changed, as it also does on the first removal of a name that it never had.
Result<Boolean> remove_property(Any const& object, meta_property_untyped name) noexcept;
bool raw_remove_property(Any const& object, meta_property_untyped name) noexcept;

// ---- Any property

Option<Property> property_of(Any const& object, meta_property_untyped name);
Option<Property> raw_property_of(Any const& object, meta_property_untyped name);

/// The value of what `property_of` finds. Unlike `Any::propertyValue`, it does not ask `__propertyValue__`.
Result<Any> property_value_of(Any const& object, meta_property_untyped name) noexcept;
Result<Any> raw_property_value_of(Any const& object, meta_property_untyped name) noexcept;

/// An empty handle when there is no such property; a property without a value gives the None object.
/// A getter found on a prototype is called with `object`, not with the prototype.
Option<Result<Any>> try_property_value_of(Any const& object, meta_property_untyped name) noexcept;
Option<Result<Any>> try_raw_property_value_of(Any const& object, meta_property_untyped name) noexcept;

/// These two read, for `object`, the property that the class defines or inherits.
Result<Any> property_value_of(Class_Generic const& cls, Any const& object, meta_property_untyped name) noexcept;
Option<Result<Any>> try_property_value_of(Class_Generic const& cls, Any const& object,
                                          meta_property_untyped name) noexcept;

/// Calls the setter, whose business it is to tell the watchers. A frozen object is refused.
Result<None> set_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept;
Result<None> raw_set_property_value(Any const& object, meta_property_untyped name, Any const& value) noexcept;

namespace internal {

template <class T>
Option<Result<T>> typed_property_value(Any value) {
    return as_handle<Option<Result<T>>>(value ? Any(Result<T>::from(std::move(value))) : Any());
}

}  // namespace internal

template <class T>
Option<Result<T>> try_property_value_of(Any const& object, meta_property<T> const& key) {
    return internal::typed_property_value<T>(try_property_value_of(object, meta_property_untyped(key)));
}

template <class T>
Option<Result<T>> try_raw_property_value_of(Any const& object, meta_property<T> const& key) {
    return internal::typed_property_value<T>(try_raw_property_value_of(object, meta_property_untyped(key)));
}

}  // namespace quor
