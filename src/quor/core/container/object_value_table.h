#pragma once

#include <cstdint>

#include "quor/core/container/container.h"
#include "quor/core/container/content_type.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/container/value_table.h"

namespace quor::internal {

/// What a map and a set share: distinct keys, in the order of insertion, guarded by the object's lock.
///
/// Two keys are the same when `hash_of` agrees on them and they compare equal. The caller sees to it that a key is
/// immutable; an empty handle stands for None. A key's own `__hash__` and `__compare__` run with the lock released.
class object_value_table : public object_value_container {
public:
    size_t length() const noexcept;
    bool is_empty() const noexcept { return length() == 0; }
    bool contains(Any const& key) const;

    /// A snapshot of the first keys.
    value_vector keys(size_t limit = SIZE_MAX) const { return column(&value_table::entry::key, limit); }

    /// Whether a special key (see `value_table::is_special`) has ever been added.
    bool has_special_keys() const noexcept;

    /// The special keys that were added since `version`, or all of them if it is 0. Sets `version` to the present one.
    value_vector special_keys_since(uint64_t& version) const;

    /// A snapshot of the entries as they are stored.
    value_table copy_items() const;

    void reserve(size_t count);

    // These two give the previous entries, work even on a frozen container and notify nobody.
    value_table take_items_unsafe() noexcept { return replace_unsafe({}); }
    value_table replace_unsafe(value_table entries) noexcept;

protected:
    using object_value_container::object_value_container;

    /// A key ready for the table: not empty, and hashed.
    struct hashed_key {
        explicit hashed_key(Any const& value) : key(value ? value.get() : g_value_none), hash(key_hash(value)) {}
        explicit hashed_key(value_table::entry const& entry) noexcept : key(entry.key.get()), hash(entry.hash) {}

        borrowed<Any> key;
        uint64_t hash;
    };

    /// The entry with the same key, or null. `access` may have let go of the lock meanwhile, but holds it again.
    value_table::entry* locate(container_change& access, hashed_key const& key) const {
        table_.unshare();
        return locate_own(access, key);
    }

    /// As `locate`, but leaves shared keys shared, and finds nothing among them.
    value_table::entry* locate_own(container_change& access, hashed_key const& key) const;

    /// The key's value if it is found without running foreign code; otherwise null. The caller holds the lock.
    Any const* locate_value(hashed_key const& key) const;

    /// The entry whose key is this very object, or null. The caller holds the lock.
    value_table::entry* locate_object(void const* key, uint64_t hash) const;

    /// The caller holds the lock, or is alone with the object.
    value_table& entries_unsafe() const noexcept { return table_; }

    /// The caller holds the lock, and `locate` has just found no such key. `key` is not empty.
    void add(Any&& key, Any&& value, uint64_t hash) {
        table_.add(std::move(key), std::move(value), hash);
        ++version_;
    }

    /// Takes the entry out and announces it with `key` as the payload. The key of the result is empty if there is none.
    value_table::entry remove_entry(Any const& key, MessageId message);

    /// Empties the table. An empty one succeeds even when frozen.
    bool clear_entries(MessageId message);

    void swap_entries(object_value_table& other);

    value_vector column(Any value_table::entry::* member, size_t limit = SIZE_MAX) const;

    /// Sends `message` once for each key, after a change of several.
    void announce_each(MessageId message, value_vector const& keys) const;

private:
    value_table::entry* locate_with_foreign_code(container_change& access, hashed_key const& key) const;

    /// More than the entries that any table can have.
    static constexpr uint64_t kAllPlaces = uint64_t{1} << 32;

    mutable value_table table_;
    uint64_t version_ = 0;  // Grows with each new key, and by `kAllPlaces` when all may be new.
};

}  // namespace quor::internal
