#include "quor/core/container/object_value_hash_map.h"

#include <algorithm>

#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/lazy/outdating.h"
#include "quor/core/class/Class.h"
#include "quor/core/container/equality.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/object/object_value_external.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

object_value_hash_map::pointer object_value_hash_map::create(content_type key_type, content_type value_type) {
    return make_object<object_value_hash_map>(std::move(key_type), std::move(value_type));
}

Type object_value_hash_map::keys_type() const { return key_type_.get_or(&I_Immutable::getType); }

Type object_value_hash_map::values_type() const { return value_type_.get_or(&Any::getType); }

Type object_value_hash_map::elements_type() const {
    return Type(Result<Class_Generic>::from(Tuple_Generic::getClass()(keys_type(), values_type())).unwrap());
}

Any object_value_hash_map::load_value(Any const& stored_key, uint64_t hash, Any value) const {
    return load_if_external(std::move(value), *this, [&] {
        value_table::entry* const found = locate_object(stored_key.get(), hash);
        return found ? &found->value : nullptr;
    });
}

Any object_value_hash_map::get(Any const& key, Any const& fallback) const {
    hashed_key const wanted(key);
    container_change access(*this);
    value_table::entry const* found = locate_own(access, wanted);
    if (!found && entries_unsafe().shares_keys()) {
        Any const* const value = locate_value(wanted);
        if (value && !value->is(object_kind::external)) return *value;
        found = locate(access, wanted);
    }
    if (!found) return fallback;
    if (!found->value.is(object_kind::external)) return found->value;
    value_table::entry const unloaded = *found;
    access.unlock();
    return load_value(unloaded.key, unloaded.hash, unloaded.value);
}

bool object_value_hash_map::peek(Any const& key, Any& value) const {
    hashed_key const wanted(key);
    spin_guard const guard(lock());
    Any const* const found = locate_value(wanted);
    if (!found || found->is(object_kind::external)) return false;
    value = *found;
    return true;
}

value_pairs object_value_hash_map::copy_pairs_unsafe(size_t limit) const {
    value_pairs pairs;
    spin_guard const guard(lock());
    pairs.reserve(std::min(limit, entries_unsafe().size()));
    entries_unsafe().visit_each([&](Any const& key, Any const& value) {
        if (pairs.size() == limit) return false;
        pairs.emplace_back(key, value);
        return true;
    });
    return pairs;
}

value_pairs object_value_hash_map::copy_and_load_pairs(size_t limit) const {
    value_pairs pairs = copy_pairs_unsafe(limit);
    for (auto& [key, value] : pairs)
        if (value.is(object_kind::external)) value = load_value(key, hashed_key(key).hash, value);
    return pairs;
}

value_vector object_value_hash_map::toList() const {
    value_vector tuples;
    for (auto const& [key, value] : copy_pairs_unsafe()) tuples.push_back(object_value_tuple::create({key, value}));
    return tuples;
}

object_value_hash_map::pointer object_value_hash_map::copy_as(content_type key_type, content_type value_type) const {
    pointer result = create(std::move(key_type), std::move(value_type));
    result->replace_unsafe(copy_items());
    return result;
}

Any object_value_hash_map::deepcopy() const {
    pointer const result = copy();
    value_vector clones = result->values();
    if (Any error = deep_clone_items(*this, clones, "Unable to copy child value: {}.")) return error;

    Any* clone = clones.begin();
    for (auto& place : result->entries_unsafe().places())
        if (place.key) place.value.swap(*clone++);
    return result;
}

object_value_hash_map::outcome object_value_hash_map::store(container_change& change, hashed_key const& key,
                                                            Any const& value, value_table::entry*& found,
                                                            Any& previous) {
    found = locate(change, key);
    if (found && is_fast_equal_safe(found->value, value)) {
        if (fast_equal(found->value, value)) return outcome::unchanged;
    } else if (found) {
        previous = found->value;
        change.unlock();
        bool const is_equal = fast_equal(std::exchange(previous, Any()), value);
        change.relock();
        if (is_equal) return outcome::unchanged;
        found = locate(change, key);
    }

    if (is_frozen()) return outcome::refused;
    if (found) {
        previous = std::exchange(found->value, value);
    } else {
        add(Any(*key.key), Any(value), key.hash);
    }
    return outcome::stored;
}

[[gnu::flatten]] bool object_value_hash_map::set(Any const& key, Any const& value) {
    hashed_key const hashed(key);
    value_table::entry* found;
    Any previous;
    container_change change(*this);
    outcome const result = store(change, hashed, value, found, previous);
    if (result == outcome::stored) change.announce(MessageId::MAP_INSERTED, key);
    return result != outcome::refused;
}

bool object_value_hash_map::insert_unsafe(Any const& key, Any const& value) {
    hashed_key const hashed(key);
    container_change access(*this);
    if (locate(access, hashed)) return false;
    add(Any(*hashed.key), Any(value), hashed.hash);
    return true;
}

void object_value_hash_map::set_unsafe(Any key, Any value) {
    hashed_key const hashed(key);
    container_change access(*this);
    if (value_table::entry* const found = locate(access, hashed)) return found->value.swap(value);
    add(std::move(key), std::move(value), hashed.hash);
}

Any object_value_hash_map::remove(Any const& key) {
    return is_frozen() ? Any() : remove_entry(key, MessageId::MAP_REMOVED).value;
}

bool object_value_hash_map::extend(value_table added) {
    if (is_frozen()) return false;
    value_vector changed_keys;
    std::vector<value_table::entry> previous;  // The changed entries as they were; a new one has no key here.
    changed_keys.reserve(added.size());
    previous.reserve(added.size());
    bool refused = false;  // Another thread, or a key's comparison, may freeze the map meanwhile.
    container_change change(*this);
    try {
        entries_unsafe().reserve(entries_unsafe().size() + added.size());
        for (value_table::entry const& next : added.places()) {
            if (!next.key) continue;
            value_table::entry* found;
            Any previous_value;
            outcome const result = store(change, hashed_key(next), next.value, found, previous_value);
            refused = result == outcome::refused;
            if (refused) break;
            if (result == outcome::unchanged) continue;
            changed_keys.push_back(next.key);
            previous.emplace_back(found ? found->key : Any(), std::move(previous_value), next.hash);
        }
    } catch (...) {
        change.hold();
        // All or nothing, also when a key's comparison fails.
        for (size_t i = previous.size(); i-- > 0;) {
            value_table::entry& old = previous[i];
            value_table::entry* const place = locate_object((old.key ? old.key : changed_keys[i]).get(), old.hash);
            if (place && old.key)
                place->value.swap(old.value);
            else if (place)
                old = entries_unsafe().remove(*place);
        }
        change.unlock();
        outdate_dependents(*this);  // Others may have read the map meanwhile.
        throw;
    }
    change.unlock();

    announce_each(MessageId::MAP_INSERTED, changed_keys);
    return !refused;
}

bool object_value_hash_map::swap(object_value_hash_map& other) {
    if (this != &other && (is_frozen() || other.is_frozen())) return false;
    swap_entries(other);
    return true;
}

}  // namespace quor::internal
