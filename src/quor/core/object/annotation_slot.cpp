/*
 * Gives access to annotations in a slot that may hold nothing, a waiting list of examples, or a
 * map. The slot's lock is held just to copy or exchange the handle; maps are built, read and
 * changed outside it, through handles that keep them alive. Reading, setting and removing all go
 * through `stored_map`, which first turns waiting examples into a map.
 */
#include "quor/core/object/annotation_slot.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/object/example_list.h"
#include "quor/core/text/String.h"

namespace quor::internal {
namespace {

using map_ptr = object_value_hash_map::pointer;

map_ptr new_annotation_map() { return object_value_hash_map::create(&String::getType, &Any::getType); }

Any stored_value(spin_lock& lock, Any const& slot) {
    spin_guard const guard(lock);
    return slot;
}

/// Examples that wait in the slot become its map.
map_ptr stored_map(spin_lock& lock, Any& slot) {
    Any const stored = stored_value(lock, slot);
    example_list const* const examples = example_list::held_by(stored);
    if (!examples) return as_handle<map_ptr>(stored.is(object_kind::hash_map) ? stored : Any());

    map_ptr const map = new_annotation_map();
    map->insert_unsafe(examples_annotation(), examples->to_map());
    // The new map goes in only if the slot still holds these examples, so a value stored meanwhile
    // is kept. `stored` keeps them alive, so their address cannot be reused. The call below then
    // reads whichever won.
    if (spin_guard const guard(lock); slot.get() == examples) slot = map;
    return stored_map(lock, slot);
}

}  // namespace

Any annotation_slot::value(String const& name) const {
    map_ptr const map = stored_map(lock_, map_);
    if (!map) return {};
    Any value = map->get(name);
    return value || !map->contains(name) ? value : Any::adopt(g_value_none);
}

bool annotation_slot::contains(String const& name) const {
    map_ptr const map = stored_map(lock_, map_);
    return map && map->contains(name);
}

HashMap<String, Any> annotation_slot::copy() const {
    map_ptr const result = new_annotation_map();
    if (map_ptr const map = stored_map(lock_, map_)) result->extend(map->copy_items());
    return as_handle<HashMap<String, Any>>(result);
}

bool annotation_slot::set(String const& name, Any value) const {
    map_ptr map = stored_map(lock_, map_);
    if (!map) {
        // Allocated before locking. If another thread has stored a map by now, that one is used
        // and the spare dropped.
        Any spare = new_annotation_map();
        spin_guard const guard(lock_);
        if (!map_.is(object_kind::hash_map)) map_.swap(spare);
        map = as_handle<map_ptr>(map_);
    }
    return map->set(name, value);
}

bool annotation_slot::remove(String const& name) const {
    map_ptr const map = stored_map(lock_, map_);
    if (!map || map->is_frozen() || !map->contains(name)) return false;
    map->remove(name);
    return true;
}

void annotation_slot::set_examples(Any const& examples) const {
    // The guard lives as long as this `if`, so the lock is free again when `set` takes it.
    if (spin_guard const guard(lock_); !map_) {
        map_ = examples;
        return;
    }
    set(examples_annotation(), examples.object<example_list>().to_map());
}

void annotation_slot::replace(Any map) const noexcept {
    spin_guard const guard(lock_);
    // The old map ends up in the parameter, which is destroyed after the guard, so its release
    // happens outside the lock.
    map_.swap(map);
}

void annotation_slot::copy_from(annotation_slot const& other) const {
    // The two locks are never held together. If the other slot has no map, this one keeps what it
    // has.
    if (map_ptr const map = stored_map(other.lock_, other.map_)) replace(map->copy());
}

}  // namespace quor::internal
