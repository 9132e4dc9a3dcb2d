#pragma once

#include <utility>
#include <vector>

#include "quor/core/container/object_value_table.h"

namespace quor::internal {

using value_pairs = std::vector<std::pair<Any, Any>>;

/// The object beneath every hash map. It does not test keys and values against its types; the `HashMap` handle does.
///
/// Each change tells the watchers the key concerned, after unlocking. One that returns `bool` answers false for a
/// frozen map, unless there is nothing to change.
class object_value_hash_map final : public object_value_table {
public:
    static constexpr object_kind kKind = object_kind::hash_map;
    using pointer = instance_ptr<object_value_hash_map>;

    static pointer create(content_type key_type = {}, content_type value_type = {});

    object_value_hash_map(content_type&& key_type, content_type&& value_type) noexcept
        : object_value_table(kKind), key_type_(std::move(key_type)), value_type_(std::move(value_type)) {}

    /// The Types of `I_Immutable` and `Any` when none were given.
    Type keys_type() const;
    Type values_type() const;
    content_type const& stored_keys_type() const noexcept { return key_type_; }
    content_type const& stored_values_type() const noexcept { return value_type_; }

    /// The Type of the `Tuple` of a key and a value.
    Type elements_type() const;

    /// The value, loaded if it is external; `fallback` when there is no such key.
    Any get(Any const& key, Any const& fallback = {}) const;

    /// Puts into the empty `value` what `get` returns, if no foreign code has to run for that, as for a key that is a
    /// number or a text. Otherwise, and when there is no such key, returns false.
    bool peek(Any const& key, Any& value) const;

    // Snapshots, in the order of insertion. Only `copy_and_load_pairs` loads; a failed load leaves its Error.
    value_vector values() const { return column(&value_table::entry::value); }
    value_pairs copy_pairs_unsafe(size_t limit = SIZE_MAX) const;
    value_pairs copy_and_load_pairs(size_t limit = SIZE_MAX) const;

    /// One new tuple of key and value for each entry.
    value_vector toList() const;

    /// A new map with the same types, or with others.
    pointer copy() const { return copy_as(key_type_, value_type_); }
    pointer copy_as(content_type key_type, content_type value_type) const;

    /// A copy with deep clones of the values, or an Error.
    Any deepcopy() const;

    bool set(Any const& key, Any const& value);

    // These two notify nobody. They are for filling a new map.

    /// `key` is not empty.
    void set_unsafe(Any key, Any value);

    /// False when the key is there already.
    bool insert_unsafe(Any const& key, Any const& value);

    /// The removed value; an empty handle when there is no such key or the map is frozen.
    Any remove(Any const& key);

    /// Sets all the entries, which another map has given, then tells the watchers of each that changed something.
    bool extend(value_table added);
    bool clear() { return clear_entries(MessageId::MAP_CLEARED); }

    /// Exchanges the entries; the types stay.
    bool swap(object_value_hash_map& other);

private:
    enum class outcome { unchanged, refused, stored };

    /// Holds the lock through `change` when it returns `stored`. `found` is then the entry that was there already, or
    /// null, and `previous` its former value.
    outcome store(container_change& change, hashed_key const& key, Any const& value, value_table::entry*& found,
                  Any& previous);

    Any load_value(Any const& stored_key, uint64_t hash, Any value) const;

    content_type const key_type_;
    content_type const value_type_;
};

}  // namespace quor::internal
