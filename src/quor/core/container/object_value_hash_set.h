#pragma once

#include "quor/core/container/object_value_table.h"

namespace quor::internal {

/// The object beneath every hash set. It does not test items against its type; the `HashSet` handle does.
/// Each change tells the watchers, after unlocking. Only `extend` and `clear` test whether the set is frozen.
class object_value_hash_set final : public object_value_table {
public:
    static constexpr object_kind kKind = object_kind::hash_set;
    using pointer = instance_ptr<object_value_hash_set>;

    static pointer create(content_type item_type = {}, argument_span items = {});

    explicit object_value_hash_set(content_type&& item_type) noexcept
        : object_value_table(kKind), item_type_(std::move(item_type)) {}

    /// The Type of `I_Immutable` when none was given.
    Type elements_type() const;

    /// A snapshot, in the order of insertion.
    value_vector to_list(size_t limit = SIZE_MAX) const { return keys(limit); }

    /// A new set with the same type.
    pointer copy() const;

    /// The same with deep clones of the items, or an Error.
    Any deepcopy() const;

    /// False when the item is there already, or is an Error.
    bool insert(Any const& item);
    bool remove(Any const& item);

    /// Adds the items, then tells the watchers of each distinct one that was not plainly there before.
    bool extend(argument_span items);
    bool clear() { return clear_entries(MessageId::SET_CLEARED); }

    /// These two send RESET. The types stay.
    void replace(argument_span items);
    void swap(object_value_hash_set& other) { swap_entries(other); }

private:
    /// Adds the item without notifying. Returns the item that was there already, or an empty handle.
    Any add_if_absent(Any const& item);

    content_type const item_type_;
};

}  // namespace quor::internal
