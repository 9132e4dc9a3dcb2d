#include "quor/builtins/collections/List.h"

#include <stdexcept>

#include "quor/builtins/collections/mutable/gathering.h"
#include "quor/builtins/collections/mutable/list_editor.h"
#include "quor/core/class/Class.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

using namespace internal;

constexpr list_refusals kRefusals{.name = list_refusals::naming::element_type,
                                  .append = "[List<{}>::append] Invalid item: {}.",
                                  .append_at = "[List<{}>::appendAt] Invalid item: {}.",
                                  .set = "[List<{}>::set] Invalid item: {}."};

list_editor edit(Any const& list) noexcept { return {list.object<object_value_list>(), list, kRefusals}; }

Result<None> extend_list(object_value_list& list, I_Iterable_Generic const& items) {
    Result<List_Generic> const source = as_list(items);
    if (source.isError()) return source.error();
    auto const raw = raw_list_value(source);
    if (!raw) return Error("[List::extend] Invalid argument: {}."_string.arg(quoted(items)));
    if (!raw->elements_type().isUntyped()) return unless_frozen(list.extend(raw->copy_items_unsafe()));

    value_vector untested = raw->copy_and_load_items();
    Type const element = list.elements_type();
    for (Any const& item : untested)
        if (!element.matches(item)) return Error("[List::extend] Invalid item: {}."_string.arg(quoted(item)));
    return unless_frozen(list.extend(std::move(untested)));
}

List_Generic slice_by_name(List_Generic const& list, int64_t start, Any const& stop) {
    return List_Generic::$sliced(list, start, stop).as<List_Generic>().unwrap();
}

}  // namespace

List_Generic internal::new_list(type_getter element) {
    return as_handle<List_Generic>(object_value_list::create({}, element));
}

List_Generic::List_Generic() : generic_handle(unchecked, object_value_list::create()) {}

List_Generic::List_Generic(std::span<Any const> items)
    : generic_handle(unchecked, object_value_list::create(value_vector(items))) {}

Result<List_Generic> List_Generic::clone() const {
    if (auto const* list = object_if<object_value_list>()) return as_handle<List_Generic>(list->copy());
    return Result<List_Generic>::from(I_Cloneable::$clone.dispatch(*this));
}

Result<List_Generic> List_Generic::deepClone() const {
    if (auto const* list = object_if<object_value_list>()) return as_handle<Result<List_Generic>>(list->deepcopy());
    return Result<List_Generic>::from(I_Cloneable::$deepClone.dispatch(*this));
}

Result<None> List_Generic::append(Any const& item) const {
    return is(object_kind::list) ? edit(*this).append(item) : dispatch_change($append, *this, item);
}

Result<None> List_Generic::appendAt(int64_t index, Any const& item) const {
    return is(object_kind::list) ? edit(*this).append_at(index, item) : dispatch_change($appendAt, *this, index, item);
}

Result<None> List_Generic::set(int64_t index, Any const& item) const {
    return is(object_kind::list) ? edit(*this).set(index, item) : dispatch_change($set, *this, index, item);
}

Result<None> List_Generic::swapItemsAt(int64_t index1, int64_t index2) const {
    if (is(object_kind::list)) return edit(*this).swap_items_at(index1, index2);
    return dispatch_change($swapItemsAt, *this, index1, index2);
}

Result<Integer> List_Generic::removeAll(Any const& item) const {
    return is(object_kind::list) ? edit(*this).remove_all(item) : $removeAll.dispatch(*this, item);
}

Result<Integer> List_Generic::removeIf(I_Callable<Boolean> const& predicate) const {
    return is(object_kind::list) ? edit(*this).remove_if(predicate) : $removeIf.dispatch(*this, predicate);
}

Result<Boolean> List_Generic::removeOne(Any const& item) const {
    return is(object_kind::list) ? edit(*this).remove_one(item) : $removeOne.dispatch(*this, item);
}

Result<None> List_Generic::extendChecked(I_Iterable_Generic const& items) const {
    if (auto* list = object_if<object_value_list>()) return catching([&] { return extend_list(*list, items); });
    return $extend(*this, items);
}

Result<None> List_Generic::swapChecked(Any const& other) const {
    auto* const ours = object_if<object_value_list>();
    auto* const theirs = other.object_if<object_value_list>();
    return ours && theirs ? unless_frozen(ours->swap(*theirs)) : $swap(*this, other);
}

bool List_Generic::contains(Any const& item) const {
    if (auto const* list = object_if<object_value_list>()) return list->index_of(item) != -1;
    return $contains.dispatch(*this, item).evaluate().isTrue();
}

int64_t List_Generic::indexOf(Any const& item, int64_t start) const {
    if (auto const* list = object_if<object_value_list>()) return list->index_of(item, start);
    return $indexOf.dispatch(*this, item, start).unwrapOr(-1).value();
}

int64_t List_Generic::lastIndexOf(Any const& item, int64_t start) const {
    if (auto const* list = object_if<object_value_list>()) return list->last_index_of(item, start);
    return $lastIndexOf.dispatch(*this, item, start).unwrapOr(-1).value();
}

bool List_Generic::isEmpty() const {
    if (auto const* list = object_if<object_value_list>()) return list->is_empty();
    return $$__isEmpty__.dispatch(*this).evaluate().isTrue();
}

int64_t List_Generic::length() const {
    if (auto const* list = object_if<object_value_list>()) return static_cast<int64_t>(list->length());
    return $$__len__.dispatch(*this).unwrapOr(0).value();
}

List_Generic List_Generic::sliced(int64_t start) const {
    return is(object_kind::list) ? sliced(start, INT64_MAX) : slice_by_name(*this, start, Any());
}

List_Generic List_Generic::sliced(int64_t start, int64_t stop) const {
    if (auto const* list = object_if<object_value_list>()) return as_handle<List_Generic>(list->sliced(start, stop));
    return slice_by_name(*this, start, stop);
}

void List_Generic::reserve(int64_t count) const {
    if (auto const raw = raw_list_value(*this); raw && count > 0) raw->reserve(static_cast<size_t>(count));
}

std::vector<Any> List_Generic::copyItems() const {
    auto const raw = raw_list_value(*this);
    value_vector items = raw ? raw->copy_and_load_items() : value_vector();
    return {std::move_iterator(items.begin()), std::move_iterator(items.end())};
}

List_Generic List_Generic::rawListUnsafe() const {
    if (Any raw = raw_list_value(*this)) return as_handle<List_Generic>(std::move(raw));
    throw std::logic_error("[{}::rawList] Unable to get a raw list."_string.arg(class_of(*this).name()).c_str());
}

bool List_Generic::castInstance(List_Generic const& list, Type const& element) noexcept {
    return catching([&]() -> Any { return list.elementsType() == element; }).isTrue();
}

}  // namespace quor
