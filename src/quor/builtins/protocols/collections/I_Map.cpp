/*
 * Implements the map operations on an untyped map handle. Each one looks for a hash map first and
 * reads it directly; other values are answered by their box or by the methods and properties of
 * their class. Keys are cast to I_Immutable before a hash map is consulted, so an unsuitable key
 * is simply absent and not an Error. The rest creates and fills hash maps and checks key and value
 * types for the typed handles.
 */
#include "quor/builtins/protocols/collections/I_Map.h"

#include "quor/builtins/protocols/collections/element_types.h"
#include "quor/builtins/protocols/collections/measuring.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/reflection.h"

namespace quor {

using namespace internal;

// The hash map has to be handled before the call to the base, because the base would look for a
// pair of key and value in it and not for a key.
Result<Boolean> I_Map_Generic::contains(Any const& key) const {
    if (auto const* map = object_if<object_value_hash_map>()) {
        I_Immutable const immutable = I_Immutable::cast(key);
        return immutable && map->contains(immutable);
    }
    return I_Iterable_Generic::contains(key);
}

Result<Any> I_Map_Generic::get(Any const& key, Any const& def) const {
    if (auto const* map = object_if<object_value_hash_map>()) {
        I_Immutable const immutable = I_Immutable::cast(key);
        // A key that is not immutable gives `def`, just like a key that is missing.
        return immutable ? map->get(immutable, def) : def;
    }
    // Exceptions from the box become an Error in the Result, in keeping with the other two ways
    // out.
    if (auto const* box = object_if<object_value_boxed_base>()) return catching([&] { return box->get(key, def); });
    return $get.dispatch(*this, key, def);
}

Result<Boolean> I_Map_Generic::isEmpty() const { return collection_is_empty(*this); }

Result<Integer> I_Map_Generic::length() const { return collection_length(*this); }

// The keys of a hash map are gathered in a new list, typed by the stored key type. Both branches
// are wrapped in Any to give the conditional one type, and the outer conversion makes a Result of
// either a list or the outcome of the property.
Result<I_Sequence<Any>> I_Map_Generic::keys() const {
    auto const* map = object_if<object_value_hash_map>();
    return as_handle<Result<I_Sequence<Any>>>(map ? Any(object_value_list::create(map->keys(), map->stored_keys_type()))
                                                  : Any($$keys(*this)));
}

Result<I_Sequence<Any>> I_Map_Generic::values() const {
    auto const* map = object_if<object_value_hash_map>();
    return as_handle<Result<I_Sequence<Any>>>(
        map ? Any(object_value_list::create(map->values(), map->stored_values_type())) : Any($$values(*this)));
}

Type I_Map_Generic::keysType() const {
    auto const* map = object_if<object_value_hash_map>();
    return map ? map->keys_type() : $$keysType(*this).unwrap();
}

Type I_Map_Generic::valuesType() const {
    auto const* map = object_if<object_value_hash_map>();
    return map ? map->values_type() : $$valuesType(*this).unwrap();
}

I_Map_Generic I_Map_Generic::createInstance(Type const& keys, Type const& values) {
    return as_handle<I_Map_Generic>(object_value_hash_map::create(keys, values));
}

// Works only on a handle that holds a hash map, such as one from createInstance().
void I_Map_Generic::setUnsafe(Any const& key, Any const& value) const {
    object<object_value_hash_map>().insert_unsafe(key, value);
}

Error I_Map_Generic::errorInvalidValue(I_Map_Generic const& map, Any const& value) {
    return Error("[{}::get] Returned invalid value: {}."_string.arg(class_of(map).name(), quoted(value)));
}

// A parameter of Any accepts everything without asking the map. For keys of Any and values of
// Integer, only valuesType() is called, so a map whose keysType() fails can still pass. Where a
// type is asked for and that throws, the map does not match.
bool I_Map_Generic::castInstance(I_Map_Generic const& map, Type const& keys, Type const& values) noexcept {
    try {
        return (keys.isAny() || map.keysType().conformsTo(keys)) &&
               (values.isAny() || map.valuesType().conformsTo(values));
    } catch (...) {
        return false;
    }
}

// The order of the arguments is that of the parameters in I_Map<K, V>: keys first, then values.
Class_Generic I_Map_Generic::genericInstance(Type const& keys, Type const& values) {
    return instantiate(definition, {keys, values});
}

bool I_Map_Generic::is_map_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_map();
}

}  // namespace quor
