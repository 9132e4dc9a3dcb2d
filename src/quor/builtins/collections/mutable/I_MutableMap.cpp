/*
 * Carries out a change to a map according to what the handle holds. A hash map is changed
 * directly, after its keys and values are tested; a boxed container is changed through its box;
 * anything else is dispatched to the class's own method. `extend` has no branch for a box, so a
 * box is dispatched there too. Refusals by a frozen hash map become Errors through
 * `unless_frozen`, except in `remove`.
 */
#include "quor/builtins/collections/mutable/I_MutableMap.h"

#include <algorithm>

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/class/Class.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

Error error_invalid(Any const& map, char const* method, char const* part, Any const& refused) {
    return Error("[{}::{}] Invalid {}: {}."_string.arg(class_of(map).name(), method, part, quoted(refused)));
}

// The key is tested first, so a pair that is wrong in both parts is reported for its key.
Result<None> check_pair(Any const& map, char const* method, Any const& key, Any const& value) {
    auto const& table = map.object<object_value_hash_map>();
    if (!as_key(table.keys_type(), key)) return error_invalid(map, method, "key", key);
    if (!table.values_type().matches(value)) return error_invalid(map, method, "value", value);
    return {};
}

// Both routes finish their tests before the single call to `table.extend`, which is what makes the
// change all or nothing.
Result<None> extend_hash_map(Any const& map, I_Map_Generic const& other) {
    auto& table = map.object<object_value_hash_map>();
    if (auto const* source = other.object_if<object_value_hash_map>()) {
        // The copy that is tested is the very one that is moved in later, so extending a map with
        // itself does not read a table while it grows.
        value_table entries = source->copy_items();
        auto const is_unloaded = [](auto const& entry) { return entry.value.is(object_kind::external); };
        // One entry that is not loaded yet sends the whole map to the walk below, which reads the
        // pairs through a cursor.
        if (std::ranges::none_of(entries.places(), is_unloaded)) {
            // Types that cover each other spare the test of each pair. A table keyed by
            // `I_Immutable` needs no look at the source's key type, since a hash map has no other
            // keys: String keys and Integer keys fit it alike.
            bool const needs_no_test =
                is_covered(source->values_type(), table.values_type()) &&
                (table.keys_type() == I_Immutable::getType() || is_covered(source->keys_type(), table.keys_type()));
            for (auto const& [key, value, hash] : entries.places()) {
                // A place without a key is an empty slot. An Error among the values is tested even
                // when the types fit, because the declared value type does not vouch for it.
                if (!key || (needs_no_test && !is_error_result(value))) continue;
                if (Result<None> verdict = check_pair(map, "extend", key, value); verdict.isError()) return verdict;
            }
            return unless_frozen(table.extend(std::move(entries)));
        }
    }

    // The pairs collect in a separate map, so if the third is refused, the first two have not
    // touched the table.
    auto const gathered = object_value_hash_map::create();
    Result<None> const walk = gather_pairs(entries_of(other), *gathered, [&](Any const& key, Any const& value) {
        return check_pair(map, "extend", key, value);
    });
    if (walk.isError()) return walk;
    return unless_frozen(table.extend(gathered->copy_items()));
}

}  // namespace

Result<None> I_MutableMap_Generic::set(Any const& key, Any const& value) const {
    // Only a hash map is tested here; a box or an instance receives the pair as it is.
    if (is(object_kind::hash_map))
        if (Result<None> verdict = check_pair(*this, "set", key, value); verdict.isError()) return verdict;
    return setChecked(key, value);
}

Result<None> I_MutableMap_Generic::setChecked(Any const& key, Any const& value) const {
    if (auto* map = object_if<object_value_hash_map>()) {
        // Needed even after `set` has tested the key, because this method can be called directly
        // and the table takes nothing but an `I_Immutable` key.
        I_Immutable const immutable = I_Immutable::cast(key);
        if (!immutable) return error_invalid(*this, "set", "key", key);
        return catching([&] { return unless_frozen(map->set(immutable, value)); });
    }
    if (auto* box = object_if<object_value_boxed_base>()) return box->map_set(key, value);
    return dispatch_change($set, *this, key, value);
}

Result<Any> I_MutableMap_Generic::remove(Any const& key) const {
    if (auto* map = object_if<object_value_hash_map>()) {
        I_Immutable const immutable = I_Immutable::cast(key);
        // What is not immutable cannot be a key, so there is nothing to remove and the answer is
        // None, not an Error.
        return immutable ? map->remove(immutable) : Any();
    }
    if (auto* box = object_if<object_value_boxed_base>()) return box->map_remove(key);
    return $remove.dispatch(*this, key);
}

Result<None> I_MutableMap_Generic::clear() const {
    if (auto* map = object_if<object_value_hash_map>()) return unless_frozen(map->clear());
    if (auto* box = object_if<object_value_boxed_base>()) return box->clear();
    return dispatch_change($clear, *this);
}

Result<None> I_MutableMap_Generic::extend(I_Map<I_Immutable, Any> const& other) const {
    if (is(object_kind::hash_map)) return catching([&] { return extend_hash_map(*this, other); });
    return dispatch_change($extend, *this, other);
}

bool I_MutableMap_Generic::castInstance(I_MutableMap_Generic const& map, Type const& keys,
                                        Type const& values) noexcept {
    // Keys may be narrower than asked, but values must match exactly or be untyped, since a wider
    // value type would let a caller store what the map refuses. A map with Integer values does not
    // pass for one with `Any` values. If reading a type fails, the answer is false.
    auto const fits = [&]() -> Any {
        return map.keysType().conformsTo(keys) && is_interchangeable(map.valuesType(), values);
    };
    return catching(fits).isTrue();
}

bool I_MutableMap_Generic::is_mutable_map_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_mutable_container() && box->is_map();
}

}  // namespace quor
