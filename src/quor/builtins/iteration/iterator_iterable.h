#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "quor/core/handle/Any.h"

// The adapters behind native loops over runtime collections.

namespace quor::internal {

/// Keeps an item that matches `type`, else replaces it by its coercion.
/// False, with the item unchanged, when it cannot be coerced.
bool iterator_item_validate_convert(Any& item, Type const& type);

/// Takes the items of an iterator or a sequence one by one, each checked against, or coerced to, an element type.
/// Only running out of items is a normal end. Any other Error, and an item that cannot be coerced, is its `failure`.
/// But an Error that a built-in list or tuple holds is an item:
///
///     item_cursor items = iterable.cursor(type);
///     while (items.next()) use(items.item());
///     if (items.failure()) return items.failure();
class item_cursor {
public:
    /// A cursor at its end.
    item_cursor() noexcept = default;
    item_cursor(Type const& element_type, Any iterator);
    /// Reads the first `count` positions, each when it is reached. Of a list it reads a copy, all of it.
    item_cursor(Type const& element_type, Any sequence, int64_t count);

    /// Goes to the next item. Once false, it stays false.
    bool next();
    Any const& item() const noexcept { return item_; }
    /// The Error that has ended the walk, else an empty handle.
    Any const& failure() const noexcept { return failure_; }

    bool operator==(item_cursor const& other) const noexcept {
        return source_.get() == other.source_.get() && (!source_ || position_ == other.position_);
    }

private:
    static constexpr int64_t kNoCount = -1;

    bool finish(Any failure) noexcept;

    Any source_;        // Empty at the end.
    Any element_type_;  // Empty when any item will do.
    Any item_;
    Any failure_;
    int64_t count_ = kNoCount;  // An iterator has none.
    int64_t position_ = 0;
};

/// A cursor as the iterator of a range-for loop. It stands on the first item from the start, and throws the cursor's
/// failure, so that a loop never takes cut data for the whole. The default one is the end.
class iterator_iterable {
public:
    using value_type = Any;
    using difference_type = std::ptrdiff_t;

    iterator_iterable() noexcept = default;
    explicit iterator_iterable(item_cursor cursor) : cursor_(std::move(cursor)) { ++*this; }
    iterator_iterable(Type const& element_type, Any iterator)
        : iterator_iterable(item_cursor(element_type, std::move(iterator))) {}

    Any const& operator*() const noexcept { return cursor_.item(); }
    iterator_iterable& operator++();
    void operator++(int) { ++*this; }
    bool operator==(iterator_iterable const&) const noexcept = default;

private:
    item_cursor cursor_;
};

/// The same over the first `count` positions of a sequence.
class iterator_sequence : public iterator_iterable {
public:
    iterator_sequence() noexcept = default;
    iterator_sequence(Type const& element_type, Any sequence, int64_t count)
        : iterator_iterable(item_cursor(element_type, std::move(sequence), count)) {}
};

/// Hands out the items of an adapter, whose element type is T's, as Ts.
template <class T>
class iterator_typed : public iterator_iterable {
public:
    using value_type = T;

    iterator_typed() noexcept = default;
    explicit iterator_typed(iterator_iterable untyped) noexcept : iterator_iterable(std::move(untyped)) {}

    // A cast, because a Type also accepts an item that is lazy, or that is a T through its prototype.
    T operator*() const { return T::cast(iterator_iterable::operator*()); }
    iterator_typed& operator++() { return iterator_iterable::operator++(), *this; }
    void operator++(int) { ++*this; }
};

template <class T>
class iterator_sequence_typed : public iterator_typed<T> {
public:
    iterator_sequence_typed() noexcept = default;
    iterator_sequence_typed(Any sequence, int64_t count)
        : iterator_typed<T>(iterator_sequence(T::getType(), std::move(sequence), count)) {}

    iterator_sequence_typed& operator++() { return iterator_iterable::operator++(), *this; }
    void operator++(int) { ++*this; }
};

}  // namespace quor::internal
