/*
 * Implements the built-in map as a handle over an `object_value_hash_map`. Each method first
 * fetches that object with `table`; without one, readers give empty results and most changes go to
 * the base class, which answers with an Error. Typed changes pass through `set`, which tests the
 * types, to `setChecked`, which does not.
 */
#include "quor/builtins/collections/HashMap.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

/// The map's object; null for a handle that holds none.
object_value_hash_map* table(HashMap_Generic const& map) noexcept { return map.object_if<object_value_hash_map>(); }

// Adds the pairs of `other` without testing types. Either branch finishes reading the source
// before the target changes, so a map can be extended with itself.
Result<None> extend_unchecked(object_value_hash_map& map, I_Map_Generic const& other) {
    if (auto const* source = other.object_if<object_value_hash_map>())
        return unless_frozen(map.extend(source->copy_items()));

    // Any other kind of map is gathered into a temporary one first, so an Error halfway through
    // the walk leaves the target untouched.
    auto const gathered = object_value_hash_map::create();
    Result<None> const walk =
        gather_pairs(entries_of(other), *gathered, [](Any const&, Any const&) { return Result<None>(); });
    return walk.isError() ? walk : unless_frozen(map.extend(gathered->copy_items()));
}

}  // namespace

Any internal::new_hash_map(type_getter keys, type_getter values) { return object_value_hash_map::create(keys, values); }

HashMap_Generic HashMap_Generic::clone() const {
    auto const* map = table(*this);
    // An empty handle clones to another empty handle, whereas `toHashMapChecked` makes a new map
    // for it.
    return as_handle<HashMap_Generic>(map ? Any(map->copy()) : Any());
}

Result<HashMap_Generic> HashMap_Generic::deepClone() const {
    auto const* map = table(*this);
    return as_handle<Result<HashMap_Generic>>(map ? map->deepcopy() : Any());
}

I_Map_Generic HashMap_Generic::toHashMapChecked(Type const& keyType, Type const& valueType) const {
    auto const* map = table(*this);
    return map ? as_handle<I_Map_Generic>(map->copy_as(keyType, valueType)) : createInstance(keyType, valueType);
}

bool HashMap_Generic::contains(I_Immutable const& key) const {
    auto const* map = table(*this);
    return map && map->contains(key);
}

bool HashMap_Generic::isEmpty() const noexcept { return length() == 0; }

int64_t HashMap_Generic::length() const noexcept {
    auto const* map = table(*this);
    return map ? static_cast<int64_t>(map->length()) : 0;
}

I_Sequence<I_Immutable> HashMap_Generic::keys() const {
    return as_handle<I_Sequence<I_Immutable>>(*this ? Any(I_Map_Generic::keys()) : Any(List<I_Immutable>()));
}

I_Sequence<Any> HashMap_Generic::values() const {
    return as_handle<I_Sequence<Any>>(*this ? Any(I_Map_Generic::values()) : Any(List<Any>()));
}

std::vector<std::pair<I_Immutable, Any>> HashMap_Generic::copyPairs() const {
    std::vector<std::pair<I_Immutable, Any>> pairs;
    // The loop runs over a fresh copy, so moving keys and values out of it leaves the map intact.
    if (auto const* map = table(*this))
        for (auto& [key, value] : map->copy_and_load_pairs())
            pairs.emplace_back(as_handle<I_Immutable>(std::move(key)), std::move(value));
    return pairs;
}

Result<None> HashMap_Generic::clear() const { return I_MutableMap_Generic::clear(); }

Any HashMap_Generic::remove(I_Immutable const& key) const {
    if (auto* map = table(*this)) return map->remove(key);
    return I_MutableMap_Generic::remove(key);
}

Result<None> HashMap_Generic::set(I_Immutable const& key, Any const& value) const {
    // The key is tested before the value, so when both are wrong the Error names the key. An empty
    // handle skips the tests and gets its Error from `setChecked`.
    if (auto const* map = table(*this)) {
        if (!map->keys_type().matches(key)) return Error("An invalid key: {}."_string.arg(quoted(key)));
        if (!map->values_type().matches(value)) return Error("An invalid value: {}."_string.arg(quoted(value)));
    }
    return setChecked(key, value);
}

Result<None> HashMap_Generic::setChecked(I_Immutable const& key, Any const& value) const {
    auto* map = table(*this);
    if (!map) return I_MutableMap_Generic::setChecked(key, value);
    return catching([&] { return unless_frozen(map->set(key, value)); });
}

Result<None> HashMap_Generic::extendChecked(I_Map<I_Immutable, Any> const& other) const {
    auto* map = table(*this);
    if (!map) return I_MutableMap_Generic::extend(other);
    return catching([&] { return extend_unchecked(*map, other); });
}

Result<None> HashMap_Generic::swapChecked(HashMap_Generic const& other) const {
    auto* const ours = table(*this);
    auto* const theirs = table(other);
    // The Error names the handle that lacks a map, and this one if both do.
    if (!ours || !theirs) return helpers::error_method_not_found("swap", ours ? other : *this);
    // Our own frozen state is tested first, so `swap` is not even tried on a frozen map.
    return unless_frozen(!ours->is_frozen() && ours->swap(*theirs));
}

void HashMap_Generic::replaceUnsafe(std::initializer_list<std::pair<I_Immutable, Any>> pairs) const {
    // There is no null test, so the handle must hold a map. The old items are taken out and
    // dropped before the new pairs go in.
    table(*this)->take_items_unsafe();
    for (auto const& [key, value] : pairs) setUnsafe(key, value);
}

// Compares for equality, not for a match: a map of `Integer` values is no instance for `Any`. An
// empty handle is an instance of no types.
bool HashMap_Generic::castInstance(HashMap_Generic const& map, Type const& keys, Type const& values) {
    auto const* object = table(map);
    return object && object->keys_type() == keys && object->values_type() == values;
}

}  // namespace quor
