#pragma once

#include "quor/core/container/object_value_sequence.h"

namespace quor::internal {

/// The object beneath every tuple and variadic-argument pack: a fixed number of items, in one allocation.
/// It is fixed in shape only: `set` and `swap` work even when it is frozen.
class object_value_tuple final : public object_value_sequence {
public:
    static constexpr object_kind kKind = object_kind::tuple;
    using pointer = instance_ptr<object_value_tuple>;

    static pointer create(value_vector items = {}, content_type element_type = {});

    /// A tuple that is an `Ellipsis` too.
    static pointer create_ellipsis(value_vector items, content_type element_type);

    /// For `make_object_with_tail` only.
    object_value_tuple(std::span<Any> items, content_type&& element_type, bool is_ellipsis) noexcept;
    constexpr explicit object_value_tuple(lifetime life) noexcept : object_value_sequence(kKind, life) {}
    ~object_value_tuple() override;

    bool is_ellipsis() const noexcept { return is_ellipsis_; }

    /// The type given at creation; else the union of the items' classes at the first request, or `Untyped`.
    Type elements_type() const;

    // New tuples without an element type. The bounds of a slice are clamped.
    pointer copy() const { return sliced(0); }
    pointer sliced(int64_t start, int64_t end = INT64_MAX) const { return create(slice_items(start, end)); }

    /// A tuple of deep clones, or an Error.
    Any deepcopy() const;

    // Each gives an Error or an empty handle.
    Any set(int64_t index, Any const& item) { return set_item(index, item, false); }
    Any swap(object_value_tuple& other);

    /// Leaves the slots empty and notifies nobody.
    value_vector take_items_unsafe();

    std::span<Any> items_unsafe() const noexcept override { return {tail_of<Any>(this), count_}; }

private:
    bool const is_ellipsis_ = false;
    size_t const count_ = 0;
    content_type const element_type_;
    mutable Any derived_type_;  // Guarded by the lock.
};

/// The shared static empty tuple.
extern object_value* const g_value_tuple_empty;

}  // namespace quor::internal
