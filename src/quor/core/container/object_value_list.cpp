#include "quor/core/container/object_value_list.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "quor/builtins/collections/List.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/equality.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/object/object_value_external.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/type/Type.h"

namespace quor::internal {
namespace {

/// Ends the search for an item whose comparison keeps replacing it.
constexpr int kMaxSearches = 1000;

/// Keeps, of each distinct object among `items`, the first that `is_wanted`.
template <class Test>
value_vector select_distinct(value_vector const& items, Test const& is_wanted) {
    std::unordered_set<object_value const*> seen;
    value_vector selected;
    for (Any const& item : items)
        if (seen.insert(item.get()).second && is_wanted(item)) selected.push_back(item);
    return selected;
}

value_vector all_loaded(value_vector items) {
    for (Any& item : items) item = loaded(std::move(item));
    return items;
}

}  // namespace

object_value_list::pointer object_value_list::create(value_vector items, content_type element_type) {
    return make_object<object_value_list>(std::move(items), std::move(element_type));
}

Type object_value_list::elements_type() const { return element_type_.get_or(&Any::getType); }

object_value_list::pointer object_value_list::sliced(int64_t start, int64_t end) const {
    return create(slice_items(start, end), element_type_);
}

Any object_value_list::deepcopy() const {
    value_vector items = copy_items_unsafe();
    if (Any error = deep_clone_items(*this, items, "Unable to copy child element: {}.")) return error;
    return create(std::move(items), element_type_);
}

bool object_value_list::append(Any item) {
    if (is_frozen()) [[unlikely]]
        return false;
    // `append_at` also makes room, so that the usual way calls nothing.
    if (spin_guard const guard(lock()); !has_listeners() && items_.size() != items_.capacity()) [[likely]] {
        items_.push_back(std::move(item));
        return true;
    }
    return append_at(INT64_MAX, std::move(item));
}

bool object_value_list::append_at(int64_t index, Any item) {
    if (is_frozen()) return false;
    container_change change(*this);
    size_t const position = clamp_index(index, items_.size());
    items_.insert(items_.begin() + position, item);
    change.announce_with(MessageId::SEQUENCE_INSERTED, [&] { return create({position, item}); });
    return true;
}

bool object_value_list::extend(value_vector&& items) {
    if (items.size() <= 1) return items.empty() || append(std::move(items.front()));
    if (is_frozen()) return false;
    container_change change(*this);
    items_.reserve_more(items.size());
    for (Any& item : items) items_.push_back(has_listeners() ? item : std::move(item));
    change.announce_with(MessageId::SEQUENCE_EXTENDED, [&] { return create(std::move(items)); });
    return true;
}

bool object_value_list::clear() {
    value_vector removed;
    container_change change(*this);
    if (items_.empty()) return true;
    if (is_frozen()) return false;
    removed.swap(items_);
    change.announce(MessageId::SEQUENCE_CLEARED);
    return true;
}

bool object_value_list::shrink(size_t length) {
    value_vector removed;
    container_change change(*this);
    if (items_.size() <= length) return true;
    if (is_frozen()) return false;
    remove_range(change, length, SIZE_MAX, removed);
    return true;
}

bool object_value_list::reverse() {
    if (is_frozen()) return false;
    container_change change(*this);
    std::ranges::reverse(items_);
    change.announce(MessageId::RESET);
    return true;
}

bool object_value_list::swap(object_value_list& other) {
    if (this != &other && (is_frozen() || other.is_frozen())) return false;
    swap_with(other, [&] { items_.swap(other.items_); });
    return true;
}

value_vector object_value_list::splice(int64_t index, size_t count, value_vector&& items) {
    value_vector removed;
    container_change change(*this);
    size_t const position = clamp_index(index, items_.size());
    count = std::min(count, items_.size() - position);
    if (items.empty()) {
        if (count > 0) remove_range(change, position, count, removed);
        return removed;
    }

    removed.reserve(count);
    items_.reserve_more(items.size());
    std::move(items_.begin() + position, items_.begin() + position + count, std::back_inserter(removed));
    items_.erase(items_.begin() + position, items_.begin() + position + count);
    size_t const tail = items_.size() - position;
    for (Any& item : items) items_.push_back(std::move(item));
    std::rotate(items_.begin() + position, items_.begin() + position + tail, items_.end());
    change.announce(MessageId::RESET);
    return removed;
}

bool object_value_list::rearrange(value_vector const& before, value_vector&& after) {
    container_change change(*this);
    if (items_.size() < before.size()) return false;
    if (!std::ranges::equal(before, std::span(items_.begin(), before.size()), {}, &Any::get, &Any::get)) return false;
    std::ranges::swap_ranges(after, items_);
    change.announce(MessageId::RESET);
    return true;
}

Any object_value_list::swap_items_at(int64_t first, int64_t second) {
    container_change change(*this);
    first = normalise(first, items_.size());
    second = normalise(second, items_.size());
    for (int64_t const index : {first, second})
        if (!is_inside(index, items_.size())) return change.refuse_index(index);
    if (first == second) return {};
    if (is_frozen()) return change.unlock(), Error::frozen();
    items_[first].swap(items_[second]);
    change.announce(MessageId::RESET);
    return {};
}

void object_value_list::remove_range(container_change& change, size_t position, size_t count, value_vector& removed) {
    count = std::min(count, items_.size() - position);
    Any* const first = items_.begin() + position;
    removed.reserve(count);
    std::move(first, first + count, std::back_inserter(removed));
    items_.erase(first, first + count);
    change.announce_with(MessageId::SEQUENCE_REMOVED, [&] { return create({position, count}); });
}

Any object_value_list::remove_at(int64_t index, size_t count) {
    if (is_frozen()) return Error::frozen();
    value_vector removed;
    container_change change(*this);
    index = normalise(index, items_.size());
    if (!is_inside(index, items_.size())) return change.refuse_index(index);
    remove_range(change, index, count, removed);
    return {};
}

Any object_value_list::pop(int64_t index) {
    value_vector removed;
    container_change change(*this);
    index = normalise(index, items_.size());
    if (!is_inside(index, items_.size())) return change.refuse_index(index);
    remove_range(change, index, 1, removed);
    return loaded(std::move(removed.front()));
}

value_vector object_value_list::pop_at(int64_t index, size_t count) {
    value_vector removed;
    container_change change(*this);
    index = normalise(index, items_.size());
    if (!is_inside(index, items_.size())) return {};
    remove_range(change, index, count, removed);
    return all_loaded(std::move(removed));
}

bool object_value_list::remove_one(Any const& value) {
    // An object that can change goes itself, before others that equal it for now.
    if (can_differ_later(value) && remove_stored(value)) return true;
    for (int round = 0; round < kMaxSearches; ++round) {
        Any found;
        value_vector removed;
        container_change change(*this);
        int64_t position = search(value, change, 0, 1, found);
        if (position < 0) return false;

        // The list may have changed during the comparison: the item may have moved, or be gone.
        if (!is_inside(position, items_.size()) || items_[position].get() != found.get())
            position = std::ranges::find(items_, found.get(), &Any::get) - items_.begin();
        if (is_inside(position, items_.size())) {
            remove_range(change, position, 1, removed);
            return true;
        }
    }
    return false;
}

bool object_value_list::remove_stored(Any const& stored) {
    value_vector removed;
    container_change change(*this);
    Any const* const entry = std::ranges::find(items_, stored.get(), &Any::get);
    if (entry == items_.end()) return false;
    remove_range(change, entry - items_.begin(), 1, removed);
    return true;
}

bool object_value_list::remove_raw(Any const& value) {
    value_vector const snapshot = copy_items_unsafe();
    for (Any const& stored : snapshot) {
        auto const* external = stored.object_if<object_value_external>();
        if ((external ? external->loaded() : stored).get() == value.get() && remove_stored(stored)) return true;
    }
    return false;
}

int64_t object_value_list::remove_objects(value_vector doomed) {
    std::ranges::sort(doomed, {}, &Any::get);

    // `doomed` holds every removed object, so nothing is released for the last time under the lock.
    container_change change(*this);
    auto const removed = std::ranges::remove_if(
        items_, [&](Any const& item) { return std::ranges::binary_search(doomed, item.get(), {}, &Any::get); });
    auto const count = static_cast<int64_t>(removed.size());
    items_.erase(removed.begin(), removed.end());
    if (count > 0) change.announce(MessageId::RESET);
    return count;
}

int64_t object_value_list::remove_all(Any const& value) {
    value_vector doomed = select_distinct(copy_and_load_items(), [&](Any const& item) {
        return item.get() != value.get() && compare_objects_value(item, value) == 0;
    });
    doomed.push_back(value);
    return remove_objects(std::move(doomed));
}

Any object_value_list::remove_if(I_Callable_Generic const& predicate) {
    if (is_frozen()) return Error::frozen();
    Any answer;
    value_vector doomed = select_distinct(copy_and_load_items(), [&](Any const& item) {
        if (!is_error_result(answer)) answer = predicate(item);
        return answer.isTrue();
    });
    return is_error_result(answer) ? answer : Any(remove_objects(std::move(doomed)));
}

void object_value_list::reserve(size_t count) {
    if (is_frozen()) return;  // It may be read without a lock.
    spin_guard const guard(lock());
    items_.reserve(count);
}

value_vector object_value_list::take_items_unsafe() noexcept { return replace_unsafe({}); }

value_vector object_value_list::take_and_load_items_unsafe() { return all_loaded(take_items_unsafe()); }

value_vector object_value_list::replace_unsafe(value_vector items) noexcept {
    spin_guard const guard(lock());
    items_.swap(items);
    return items;
}

object_value_list::pointer raw_list_value(Any const& value) {
    Any items = value;
    if (auto const* instance = value.object_if<object_value_instance>()) {
        class_members const& members = instance->class_value().members();
        bool const is_direct = members.items_slot >= 0 && !members.intercepts_fields;
        items = is_direct ? instance->stored_field(members.items_slot) : value.fieldValue(List_Generic::$_items);
    }
    return as_handle<object_value_list::pointer>(items.is(object_kind::list) ? std::move(items) : Any());
}

}  // namespace quor::internal
