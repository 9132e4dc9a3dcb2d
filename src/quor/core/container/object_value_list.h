#pragma once

#include "quor/core/container/object_value_sequence.h"

namespace quor::internal {

/// The object beneath every list. It does not test items against its element type; the `List` handle does.
///
/// Each change tells the watchers, after unlocking. One that returns `bool` answers false for a frozen list; one that
/// returns `Any` gives an Error for a failure.
class object_value_list final : public object_value_sequence {
public:
    static constexpr object_kind kKind = object_kind::list;
    using pointer = instance_ptr<object_value_list>;

    static pointer create(value_vector items = {}, content_type element_type = {});

    object_value_list(value_vector&& items, content_type&& element_type) noexcept
        : object_value_sequence(kKind), element_type_(std::move(element_type)), items_(std::move(items)) {}

    /// The Type of `Any` when none was given.
    Type elements_type() const;
    content_type const& stored_elements_type() const noexcept { return element_type_; }

    // New lists with the same element type. The bounds of a slice are clamped.
    pointer copy() const { return sliced(0); }
    pointer sliced(int64_t start, int64_t end = INT64_MAX) const;

    /// A list of deep clones, or an Error.
    Any deepcopy() const;

    bool append(Any item);

    /// Inserts before `index`, which is clamped.
    bool append_at(int64_t index, Any item);

    /// Nothing to add, and nothing to remove, succeed even on a frozen list.
    bool extend(value_vector&& items);
    bool clear();
    bool shrink(size_t length);

    bool reverse();

    /// Exchanges the items; the element types stay.
    bool swap(object_value_list& other);

    /// Puts `items` in place of up to `count` from `index` on, which is clamped. Returns what was there.
    value_vector splice(int64_t index, size_t count, value_vector&& items);

    /// Puts `after`, which has the objects of `before` in another order, in their place. False, and no change, if the
    /// list no longer begins with `before`.
    bool rearrange(value_vector const& before, value_vector&& after);

    Any set(int64_t index, Any const& item) { return set_item(index, item, true); }
    Any swap_items_at(int64_t first, int64_t second);

    /// Removes up to `count` items from `index` on.
    Any remove_at(int64_t index, size_t count);

    /// Removes the items for which the predicate gives TRUE and returns how many. After an Error nothing is removed.
    Any remove_if(I_Callable_Generic const& predicate);

    // For these five, `splice` and `rearrange` the caller tests whether the list is frozen.
    Any pop(int64_t index);
    value_vector pop_at(int64_t index, size_t count);
    bool remove_one(Any const& value);
    int64_t remove_all(Any const& value);

    /// Removes the first item that is this very object.
    bool remove_raw(Any const& value);

    void reserve(size_t count);

    // These test nothing and notify nobody.
    value_vector take_items_unsafe() noexcept;
    value_vector take_and_load_items_unsafe();
    value_vector replace_unsafe(value_vector items) noexcept;

    /// For a list that nobody else can see yet.
    value_vector& storage_unsafe() noexcept { return items_; }
    std::span<Any> items_unsafe() const noexcept override { return items_; }

private:
    /// Moves up to `count` items from a valid position into `removed`, and announces it.
    void remove_range(container_change& change, size_t position, size_t count, value_vector& removed);

    /// Removes the first item that is stored as this very object.
    bool remove_stored(Any const& stored);

    /// Removes the items whose objects are among `doomed`, and returns how many.
    int64_t remove_objects(value_vector doomed);

    content_type const element_type_;
    mutable value_vector items_;
};

/// The list object that holds the value's items: the value itself, or the `_items` of an instance; else empty.
object_value_list::pointer raw_list_value(Any const& value);

}  // namespace quor::internal
