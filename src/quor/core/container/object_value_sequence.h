#pragma once

#include <cstdint>
#include <span>

#include "quor/core/container/container.h"
#include "quor/core/container/content_type.h"

namespace quor::internal {

/// What a list and a tuple share: items by position, guarded by the object's lock.
///
/// A negative index counts from the end. An index outside the items gives the Error "Index out of range: {}.".
/// An external item is loaded when it is read, and the value then takes its place.
class object_value_sequence : public object_value_container {
public:
    /// The list or tuple object that `value` holds, or null.
    static object_value_sequence* of(Any const& value) noexcept {
        bool const matches = value.is(object_kind::list) || value.is(object_kind::tuple);
        return matches ? &value.object<object_value_sequence>() : nullptr;
    }

    size_t length() const noexcept;
    bool is_empty() const noexcept { return length() == 0; }

    Any at(int64_t index) const;

    /// Leaves in `item` what `at` gives. False when that is the Error of a failed read, and not an item, which an Error
    /// may also be.
    bool read(int64_t index, Any& item) const;

    /// Leaves the item in `item`, which is empty. False if it would have to be loaded, or lies outside the items.
    bool peek(int64_t index, Any& item) const noexcept;

    /// `fallback` for an index outside the items, and for a failed load.
    Any at_or(int64_t index, Any const& fallback) const;

    /// The first position from `start` on, or the last one up to `start`, whose item equals `value`; else -1.
    int64_t index_of(Any const& value, int64_t start = 0) const;
    int64_t last_index_of(Any const& value, int64_t start = -1) const;

    /// A snapshot of the items as they are stored.
    value_vector copy_items_unsafe() const;

    /// A snapshot of the first items with external ones loaded. A failed load leaves its Error in that place.
    value_vector copy_and_load_items(int64_t limit = INT64_MAX) const;

    /// The caller holds the lock, or is alone with the object.
    virtual std::span<Any> items_unsafe() const noexcept = 0;

protected:
    using object_value_container::object_value_container;

    /// Replaces an item, unless it is `fast_equal` to `value`. Returns an Error or an empty handle.
    Any set_item(int64_t index, Any const& value, bool refuse_if_frozen);

    value_vector slice_items(int64_t start, int64_t end) const;

    /// Looks through the positions from `first` on, going by `step`, for an item that equals `value`.
    /// Returns its position, or -1, and leaves the stored item in `found`.
    int64_t search(Any const& value, container_change& access, int64_t first, int64_t step, Any& found) const;

private:
    Any load_item(size_t position, Any item) const;
};

}  // namespace quor::internal
