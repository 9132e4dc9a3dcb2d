#include "quor/core/container/object_value_hash_set.h"

#include <deque>

#include "quor/builtins/lazy/outdating.h"
#include "quor/core/container/equality.h"
#include "quor/core/error/Error.h"
#include "quor/core/type/Type.h"

namespace quor::internal {

object_value_hash_set::pointer object_value_hash_set::create(content_type item_type, argument_span items) {
    pointer set = make_object<object_value_hash_set>(std::move(item_type));
    for (Any const& item : items) set->add_if_absent(item);
    return set;
}

Type object_value_hash_set::elements_type() const { return item_type_.get_or(&I_Immutable::getType); }

object_value_hash_set::pointer object_value_hash_set::copy() const {
    pointer result = create(item_type_);
    result->replace_unsafe(copy_items());
    return result;
}

Any object_value_hash_set::deepcopy() const {
    value_vector clones = to_list();
    if (Any error = deep_clone_items(*this, clones, "Unable to copy child value: {}.")) return error;
    for (Any const& clone : clones)
        if (auto const key = Result<I_Immutable>::from(clone); key.isError()) return key;
    return create(item_type_, clones);
}

Any object_value_hash_set::add_if_absent(Any const& item) {
    hashed_key const key(item);
    container_change access(*this);
    if (auto const* present = locate(access, key)) return present->key;
    add(Any(*key.key), Any(), key.hash);
    return {};
}

bool object_value_hash_set::insert(Any const& item) {
    if (is_error_result(item)) return false;
    hashed_key const key(item);
    container_change change(*this);
    if (locate(change, key)) return false;
    add(Any(*key.key), Any(), key.hash);
    change.announce(MessageId::SET_INSERTED, item);
    return true;
}

bool object_value_hash_set::remove(Any const& item) {
    return static_cast<bool>(remove_entry(item, MessageId::SET_REMOVED).key);
}

bool object_value_hash_set::extend(argument_span items) {
    if (is_frozen()) return false;
    value_vector incoming = has_listeners() ? create({}, items)->to_list() : value_vector(items);
    std::deque<hashed_key> keys;
    for (Any const& item : incoming) keys.emplace_back(item);

    value_vector present;
    present.resize(incoming.size());
    container_change access(*this);
    size_t i = 0;
    try {
        for (; i < incoming.size(); ++i) {
            if (auto const* found = locate(access, keys[i])) {
                present[i] = found->key;
            } else {
                add(Any(*keys[i].key), Any(), keys[i].hash);
            }
        }
    } catch (...) {
        access.hold();
        // All or nothing. `incoming` keeps what is taken out, so that nothing is released under the lock.
        while (i-- > 0)
            if (auto* added = present[i] ? nullptr : locate_object(keys[i].key->get(), keys[i].hash))
                entries_unsafe().remove(*added);
        access.unlock();
        outdate_dependents(*this);  // Others may have read the set meanwhile.
        throw;
    }
    access.unlock();
    if (!has_listeners()) return true;

    // Filtered in place, because the set has changed already and a new list might not get its memory.
    Any* reported = incoming.begin();
    for (i = 0; i < incoming.size(); ++i)
        if (!present[i] || !fast_equal(present[i], incoming[i])) incoming[i].swap(*reported++);
    incoming.erase(reported, incoming.end());
    announce_each(MessageId::SET_INSERTED, incoming);
    return true;
}

void object_value_hash_set::replace(argument_span items) { swap_entries(*create({}, items)); }

}  // namespace quor::internal
