#include "quor/core/container/object_value_sequence.h"

#include "quor/core/container/equality.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/object/object_value_external.h"

namespace quor::internal {

size_t object_value_sequence::length() const noexcept {
    spin_guard const guard(lock());
    return items_unsafe().size();
}

Any object_value_sequence::load_item(size_t position, Any item) const {
    return load_if_external(std::move(item), *this, [&] {
        std::span<Any> const items = items_unsafe();
        return position < items.size() ? &items[position] : nullptr;
    });
}

Any object_value_sequence::at(int64_t index) const {
    Any item;
    (void)read(index, item);
    return item;
}

bool object_value_sequence::read(int64_t index, Any& item) const {
    container_change access(*this);
    std::span<Any> const items = items_unsafe();
    index = normalise(index, items.size());
    if (!is_inside(index, items.size())) {
        item = access.refuse_index(index);
        return false;
    }
    Any stored = items[index];
    access.unlock();
    bool const is_external = stored.is(object_kind::external);
    item = is_external ? load_item(index, std::move(stored)) : std::move(stored);
    return !is_external || !is_error_result(item);
}

bool object_value_sequence::peek(int64_t index, Any& item) const noexcept {
    spin_guard const guard(lock());
    std::span<Any> const items = items_unsafe();
    if (!is_inside(index, items.size()) || items[index].is(object_kind::external)) return false;
    item = items[index];
    return true;
}

Any object_value_sequence::at_or(int64_t index, Any const& fallback) const {
    container_change access(*this);
    std::span<Any> const items = items_unsafe();
    index = normalise(index, items.size());
    if (!is_inside(index, items.size())) return fallback;
    Any item = items[index];
    access.unlock();
    if (!item.is(object_kind::external)) return item;
    item = load_item(index, std::move(item));
    return is_error_result(item) ? fallback : item;
}

int64_t object_value_sequence::search(Any const& value, container_change& access, int64_t first, int64_t step,
                                      Any& found) const {
    std::span<Any> const items = items_unsafe();
    int64_t position = first;
    for (; is_inside(position, items.size()); position += step) {
        std::optional<bool> const equal = safe_equal(items[position], value);
        if (!equal) break;
        if (*equal) return found = items[position], position;
    }
    if (!is_inside(position, items.size())) return -1;

    // The rest needs foreign code, which runs on a snapshot with the lock released.
    value_vector snapshot(items);
    access.unlock();
    for (; is_inside(position, snapshot.size()); position += step) {
        Any const& stored = snapshot[position];
        Any item = load_item(position, stored);
        bool const load_failed = stored.is(object_kind::external) && is_error_result(item);
        if (!load_failed && (item.get() == value.get() || compare_objects_value(item, value) == 0)) {
            found = std::move(item);
            break;
        }
    }
    int64_t const result = is_inside(position, snapshot.size()) ? position : -1;
    snapshot.clear();
    access.relock();
    return result;
}

int64_t object_value_sequence::index_of(Any const& value, int64_t start) const {
    Any found;
    container_change access(*this);
    return search(value, access, std::max<int64_t>(normalise(start, items_unsafe().size()), 0), 1, found);
}

int64_t object_value_sequence::last_index_of(Any const& value, int64_t start) const {
    Any found;
    container_change access(*this);
    size_t const length = items_unsafe().size();
    return search(value, access, std::min(normalise(start, length), static_cast<int64_t>(length) - 1), -1, found);
}

value_vector object_value_sequence::copy_items_unsafe() const { return slice_items(0, INT64_MAX); }

value_vector object_value_sequence::slice_items(int64_t start, int64_t end) const {
    spin_guard const guard(lock());
    return slice_of(items_unsafe(), start, end);
}

value_vector object_value_sequence::copy_and_load_items(int64_t limit) const {
    value_vector items = slice_items(0, limit);
    for (size_t i = 0; i < items.size(); ++i)
        if (items[i].is(object_kind::external)) items[i] = load_item(i, std::move(items[i]));
    return items;
}

Any object_value_sequence::set_item(int64_t index, Any const& value, bool refuse_if_frozen) {
    Any previous;
    container_change change(*this);
    int64_t const position = normalise(index, items_unsafe().size());
    if (!is_inside(position, items_unsafe().size())) return change.refuse_index(position);

    if (Any const& current = items_unsafe()[position]; is_fast_equal_safe(current, value)) {
        if (fast_equal(current, value)) return {};
    } else {
        Any compared = current;
        change.unlock();
        if (fast_equal(std::exchange(compared, Any()), value)) return {};
        change.relock();
        if (!is_inside(position, items_unsafe().size())) return change.refuse_index(position);
    }

    if (refuse_if_frozen && is_frozen()) return change.unlock(), Error::frozen();
    previous = std::exchange(items_unsafe()[position], value);
    change.announce_with(MessageId::SEQUENCE_UPDATED,
                         [&] { return object_value_list::create({position, previous, value}); });
    return {};
}

}  // namespace quor::internal
